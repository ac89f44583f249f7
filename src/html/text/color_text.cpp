#include "html/text/color_text.h"

std::u16string ByteToHex(uint8_t byte) {
  constexpr std::u16string_view kDigits = u"0123456789ABCDEF";
  return {kDigits[byte >> 4], kDigits[byte & 15]};
}

std::u16string ColorToHex(NativeQuad color) {
  return ByteToHex(color.red) + ByteToHex(color.green) + ByteToHex(color.blue);
}

std::u16string MakeColorText(NativeQuad color) { return u'#' + ColorToHex(color); }

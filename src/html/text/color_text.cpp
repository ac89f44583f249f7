#include "html/text/color_text.h"

#include "foundation/text/hex_digits.h"

std::u16string ByteToHex(uint8_t byte) {
  std::u16string digits;
  AppendHexByte(digits, byte);
  return digits;
}

std::u16string ColorToHex(NativeQuad color) {
  return ByteToHex(color.red) + ByteToHex(color.green) + ByteToHex(color.blue);
}

std::u16string MakeColorText(NativeQuad color) { return u'#' + ColorToHex(color); }

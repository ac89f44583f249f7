#include "html/text/color_text.h"

#include <string_view>

std::u16string MakeColorText(NativeQuad color) {
  constexpr std::u16string_view kDigits = u"0123456789ABCDEF";
  std::u16string text = u"#";
  for (uint8_t channel : {color.red, color.green, color.blue}) text += {kDigits[channel >> 4], kDigits[channel & 15]};
  return text;
}

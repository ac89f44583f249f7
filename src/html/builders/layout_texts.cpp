#include "html/builders/layout_texts.h"

#include "foundation/text/native_text.h"

namespace Vireo {

std::u16string PercentText(int32_t percent) { return NativeToWString(std::to_string(percent) + "%"); }

std::u16string PixelText(int32_t pixels) { return NativeToWString(std::to_string(pixels) + "px"); }

std::u16string_view GetAlignmentText(ESliceHorzAlign alignment) {
  switch (alignment) {
    case ESliceHorzAlign::kLeft:
      return u"left";
    case ESliceHorzAlign::kCenter:
      return u"center";
    case ESliceHorzAlign::kRight:
      return u"right";
    default:
      return {};
  }
}

std::u16string_view GetAlignmentText(ESliceVertAlign alignment) {
  switch (alignment) {
    case ESliceVertAlign::kTop:
      return u"top";
    case ESliceVertAlign::kMiddle:
      return u"middle";
    case ESliceVertAlign::kBottom:
      return u"bottom";
    case ESliceVertAlign::kBaseline:
      return u"baseline";
    default:
      return {};
  }
}

}  // namespace Vireo

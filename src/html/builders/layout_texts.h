#pragma once

#include <cstdint>
#include <string>

#include "webdoc/slices/slice.h"

namespace Vireo {

std::u16string PercentText(int32_t percent);  // "80%"
std::u16string PixelText(int32_t pixels);     // "80px"

// How a slice's content lies in it: "left", "middle". Nothing for the default.
std::u16string_view GetAlignmentText(ESliceHorzAlign alignment);
std::u16string_view GetAlignmentText(ESliceVertAlign alignment);

// Without this style an image stands on a line of text, which leaves some pixels below it where the page has a document
// type. Ours may be pasted into such a page, or into one whose images have margins or frames.
inline constexpr char16_t kBlockStyle[] = u"display:block;margin:0;padding:0;border:0";

}  // namespace Vireo

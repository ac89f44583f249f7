#pragma once

#include <cstdint>
#include <string>

#include "webdoc/slices/slice.h"

namespace Vireo {

// "80%"
std::u16string PercentText(int32_t percent);

// How a slice's content lies in it: "left", "middle". Nothing for the default.
std::u16string_view GetAlignmentText(ESliceHorzAlign alignment);
std::u16string_view GetAlignmentText(ESliceVertAlign alignment);

// The style of images. Others stand on a line of text, which leaves some pixels below them in a page with a document
// type, and the page may be pasted into one.
inline constexpr char16_t kBlockStyle[] = u"display:block";

}  // namespace Vireo

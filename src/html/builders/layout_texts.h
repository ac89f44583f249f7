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

// Without this style an image stands on a line of text, which leaves some pixels below it where the page has a document
// type. Ours may be pasted into such a page.
inline constexpr char16_t kBlockStyle[] = u"display:block";

}  // namespace Vireo

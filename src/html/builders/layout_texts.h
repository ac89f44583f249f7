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

}  // namespace Vireo

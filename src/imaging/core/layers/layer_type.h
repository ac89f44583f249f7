#pragma once

#include <cstdint>

// The numbers are those of layer records.
enum class LayerType : int32_t {
  kRGB = 0,
  kCMYK = 1,
  kLab = 2,
  kGray = 3,
  kIndexed = 4,
  kAdjustment = 7,
  kPixels = 9,  // stands for the first four where extensions are made; no layer answers it as its type
  kFill = 10,
  kSectionDivider = 11,
};

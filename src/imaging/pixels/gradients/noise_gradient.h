// Ramps of colour noise: each channel is a sum of sine waves, ever shorter and weaker, drawn from the seed.
#pragma once

#include <cstdint>

#include "imaging/pixels/gradients/gradient.h"

namespace Tamarind {

// All channels see the same waves, so their ramps belong to one run of colours. See Gradient::GetRamp().
GradientRamp BuildNoiseRamp(const GradientNoise& noise, bool reverse, int channel, const ColorSpace* space);

int CountNoiseOctaves(int32_t roughness);  // how many waves a sum has

// Works by repeated squaring, every product rounded to a float.
float FloatPower(float base, int32_t exponent);

}  // namespace Tamarind

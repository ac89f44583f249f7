#pragma once

#include <cstdint>

#include "imaging/pixels/gradients/gradient.h"

// The gradient on the way from one (t = 0) to the other (t = 1), stop by stop. Noise can't be mixed: with it on either
// side the result is `from`.
Tamarind::Gradient TweenGradient(const Tamarind::Gradient& from, const Tamarind::Gradient& to, double t);

// Add so many stops where they don't change the look. A gradient with fewer than two is first completed with white or
// opaque ones at its ends.
void InsertColorStops(Tamarind::Gradient& gradient, int32_t added);
void InsertTransparencyStops(Tamarind::Gradient& gradient, int32_t added);

// Gradients inside the descriptors of fill layers and effects.
#pragma once

#include "foundation/values/value.h"
#include "imaging/pixels/gradients/gradient.h"

namespace Tamarind {

// Holds either the stops or the noise settings, mostly in whole percent, and never the smoothness.
Value MakeGradientDescriptor(const Gradient& gradient);

// Numbers are limited to their ranges. An incomplete stop or a value of the wrong type fails an assertion.
Gradient ReadGradientDescriptor(const Value& value);

}  // namespace Tamarind

#pragma once

#include "imaging/geometry/pass_program.h"
#include "imaging/geometry/resample_kernel.h"
#include "imaging/pixels/scaling/line_bands.h"

// Runs a program over the source, and answers what comes to lie in `bounds`, at least where there is anything. What no
// line reaches is `fill`. More than 30,000 pixels between two passes, or a result of more than a million, fail.
// Progress goes to the current scope.
MixedChannels RunDistortPasses(const PassProgram& program, MixedChannels source, const VRect& bounds,
                               Interpolation interpolation, Background background, uint8_t fill);

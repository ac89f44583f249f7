#pragma once

#include "imaging/geometry/pass_program.h"
#include "imaging/geometry/resample_kernel.h"
#include "imaging/pixels/scaling/line_bands.h"

// Runs a program over a rectangle of the source. What no line reaches in the plan's area gets `fill`. A plane between
// two passes of more than 30,000 pixels, or a result of more than a million, fails before anything is written. Progress
// goes to the current scope.
void RunDistortPasses(const PassProgram& program, const CountedBlockRef& source, const VRect& source_rect,
                      PixelPlane& destination, Interpolation interpolation, Background background, uint8_t fill);

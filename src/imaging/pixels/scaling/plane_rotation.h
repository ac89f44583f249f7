// Mirrors and turns planes. Progress goes to the current scope.
#pragma once

#include <optional>

#include "imaging/geometry/quarter_turns.h"
#include "imaging/geometry/resample_kernel.h"
#include "imaging/pixels/scaling/line_bands.h"

// Moves pixels without changing any. Both rectangles must lie in their planes, and their sizes must agree.
void CopyQuarterTurned(const PixelPlane& source, PixelPlane& destination, const VRect& source_rect, const VRect& target,
                       Orientation orientation);

// Turns the whole source into a destination of its `RotatedSize`. `inset` says how far the turned source's bounds lie
// from the destination's top and left; without it they lie there to within a pixel.
void RotatePlane(const PixelPlane& source, PixelPlane& destination, int32_t angle, Interpolation interpolation,
                 Background background, std::optional<FloatPoint> inset = {});

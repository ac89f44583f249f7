// Mirrors and turns channels. Progress goes to the current scope.
#pragma once

#include <optional>

#include "imaging/geometry/quarter_turns.h"
#include "imaging/geometry/resample_kernel.h"
#include "imaging/pixels/scaling/line_bands.h"

// Brings all pixels to `target` without changing any; its size must be that of the turned source.
MixedChannels CopyQuarterTurned(const MixedChannels& source, const VRect& target, Orientation orientation);

// Turns the whole source into a `target` of its `RotatedSize`. `inset` says how far the turned source's bounds lie from
// the target's top and left; without it they lie there to within a pixel.
MixedChannels RotatePlane(const MixedChannels& source, const VRect& target, int32_t angle, Interpolation interpolation,
                          Background background, std::optional<FloatPoint> inset = {});

// Lays each row (or column) of a rectangle onto a segment of its own in the same row of another one. Two such passes
// make a rotation or a distortion. Progress goes to the current scope.
#pragma once

#include "imaging/geometry/perspective_map.h"
#include "imaging/geometry/resample_kernel.h"
#include "imaging/pixels/scaling/line_bands.h"

// The intervals give a value at the edge before the first line and at the edge behind the last.
struct Segments {
  VRect source;
  VRect target;     // with as many lines
  Interval start;   // in pixels from the target's edge
  Interval length;  // below 0 the line is reversed
};

// With `pre_reduce`, lines that shrink much are first averaged in boxes.
MixedChannels ShearLinesPass(bool horizontal, const MixedChannels& source, const Segments& segments,
                             Interpolation interpolation, Background background, bool pre_reduce);

// These take lengths as multiples of the source's, and use no boxes.
MixedChannels ShearRows(const MixedChannels& source, const VRect& source_rect, const VRect& target, Interval start,
                        Interval scale, Interpolation interpolation, Background background);
MixedChannels ShearColumns(const MixedChannels& source, const VRect& source_rect, const VRect& target, Interval start,
                           Interval scale, Interpolation interpolation, Background background);

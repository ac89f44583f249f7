// Scales channels with the editor's own kernels, one axis after the other. Progress goes to the current scope.
#pragma once

#include "imaging/geometry/float_rect.h"
#include "imaging/geometry/resize_table.h"
#include "imaging/pixels/scaling/line_bands.h"

struct ScaleRects {
  VRect source;
  VRect target;
  FloatRect mapped = FloatRect::From(target);  // where exactly the source comes to
  VRect area = target;                         // the part of the target that is asked for; it must lie inside
};

// An axis that keeps its number of pixels is only moved; if both do, only what the source has comes back. An axis of
// more than a million fails for want of memory.
MixedChannels ScalePlaneRect(const MixedChannels& source, const ScaleRects& rects, Interpolation interpolation,
                             Background background);

// One axis by its table. Line i of `area` is made from line i + `line_offset` of the source.
MixedChannels ScaleLinesPass(bool horizontal, const MixedChannels& source, const VRect& area, int64_t line_offset,
                             const ResizeTable& table, Background background);

#pragma once

#include <cstdint>

#include "foundation/regions/grect.h"
#include "imaging/geometry/float_matrix.h"

enum class ScaleRounding { kDown, kUp, kNearest, kPixelCenter };  // the last is the pixel that the centre falls into

// `value` scaled from `source_size` to `target_size`, exact for all 32-bit values and limited to them. Halves are
// rounded up, also below 0. A source without size leaves 0 and nothing else in reach.
int32_t ScaleCoordinate(int32_t value, int32_t source_size, int32_t target_size, ScaleRounding rounding);

// Takes coordinates from one rectangle to another, as scaling a picture does.
struct RectMapping {
  GRect source;
  GRect target;

  GRect MapRect(const GRect& rect) const;  // every pixel that is touched
  FloatMatrix GetMatrix() const;           // without rounding
};

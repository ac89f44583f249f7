// Blends colours, pixels and planes into rectangles. `rect` gives the size and, for dissolve, the place in the picture;
// addresses are those of its first sample, row bytes and steps signed distances in bytes. Modes that don't apply leave
// the destination as it is.
#pragma once

#include <cstddef>
#include <cstdint>

#include "foundation/regions/grect.h"
#include "foundation/values/native_quad.h"
#include "imaging/suites/blend_mode.h"

struct ConstBytePlane {
  const uint8_t* samples = nullptr;
  ptrdiff_t row_bytes = 0;
  ptrdiff_t step = 1;  // 4 for one channel of pixels
};

struct BytePlane {
  uint8_t* samples = nullptr;
  ptrdiff_t row_bytes = 0;
  ptrdiff_t step = 1;
};

// One colour over pixels. A mask replaces the colour's own alpha; null samples stand for no mask. With `preserve_alpha`
// pixels keep their alpha, and transparent ones aren't painted.
void BlendRectDispatch(const GRect& rect, NativeQuad color, const ConstBytePlane& mask, NativeQuad* pixels,
                       ptrdiff_t row_bytes, BlendMode mode, bool preserve_alpha);

void BlendImageRectDispatch(const GRect& rect, const NativeQuad* source, ptrdiff_t source_row_bytes, NativeQuad* pixels,
                            ptrdiff_t row_bytes, BlendMode mode, bool preserve_alpha);

// One plane into another under a mask.
void BlendPlaneDispatch(const GRect& rect, const ConstBytePlane& source, const BytePlane& destination,
                        const ConstBytePlane& mask, BlendMode mode);
void BlendPlaneValueDispatch(const GRect& rect, uint8_t value, const ConstBytePlane& mask, const BytePlane& destination,
                             BlendMode mode);

// Paints gradients into planes of bytes or 16-bit samples.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "foundation/regions/grect.h"

namespace MemorySuite {

// How a pixel finds its place on the ramp.
enum class GradientShape {
  kLinear,     // along the line from start to end
  kRadial,     // by its distance from the start
  kAngle,      // clockwise round the start, from the direction of the end; the ramp's last entry isn't used
  kReflected,  // along the line, to both sides of the start
  kDiamond,    // on squares round the start, with a corner at the end
};

// The points count from the first sample, and may lie outside. The ramp's 4097 entries run to 65280, in 256ths of an
// 8-bit level. Dithering moves the shared noise position.
template <GradientShape kShape, class Sample>
void PaintGradient(Sample* destination, int32_t start_y, int32_t start_x, int32_t end_y, int32_t end_x, int32_t rows,
                   int32_t columns, ptrdiff_t row_bytes, const uint16_t ramp[4097], bool dither);

struct GradientPlane {
  uint8_t* samples;
  const uint16_t* ramp;
};

// The same for planes that hold `area` of a picture, in whose coordinates the points are given. The dither depends on
// the place alone, so pieces fit together and may be painted side by side.
void PaintGradientArea(GradientShape shape, std::span<const GradientPlane> planes, ptrdiff_t row_bytes,
                       const GRect& area, GPoint start, GPoint end, bool dither);

}  // namespace MemorySuite

/*
 * Computes the shapes a selection needs: edge strength of image planes, antialiased ellipses, and
 * enlarged views of a plane as samples or as bits. The edge loop takes the strongest result of its
 * planes, and the ellipse is worked out as a circle in scaled integers from distances prepared for
 * each column and row. Both enlargements build one line and copy it for the rows that repeat it.
 * No state is shared between calls.
 */
#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <vector>

#include "imaging/suites/bit_rows.h"
#include "imaging/suites/row_loops.h"
#include "imaging/suites/sample_depth.h"
#include "imaging/suites/selection/selection_suite.h"
#include "imaging/suites/table_hypotenuse.h"

namespace SelectionSuite {
namespace {

// Weighs the nearest row and column double, as a Sobel filter does, and does not scale the sum
// back: a vertical edge with a step of 64 gives 4 * 64 = 256, which is already clamped in 8 bits.
// Reads one sample beyond `at` on every side.
template <class Sample>
Sample EdgeAt(const Sample* above, const Sample* at, const Sample* below) {
  const int32_t across = std::abs(2 * (at[1] - at[-1]) + (above[1] - above[-1]) + (below[1] - below[-1]));
  const int32_t down = std::abs(2 * (below[0] - above[0]) + (below[-1] - above[-1]) + (below[1] - above[1]));
  if constexpr (sizeof(Sample) == 1) {
    return Clamp8(static_cast<int>(TableHypotenuse(across, down)));
  } else {
    // The squares of 16-bit gradients don't fit 32 bits, so they are summed as doubles.
    const double length = std::sqrt(double(across) * across + double(down) * down);
    return SampleDepth<Sample>::Clamp(static_cast<int32_t>(length));
  }
}

template <class Sample, size_t kPlanes>
void EdgeMagnitude(const std::array<const Sample*, kPlanes>& planes, Sample* destination, int32_t rows, int32_t columns,
                   ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes) {
  // The maximum below builds on what the destination holds, so it starts at zero. The sources need
  // a readable border of one sample and must not overlap the destination.
  MemorySuite::FillRect(destination, rows, columns, destination_row_bytes, 0);
  for (const Sample* plane : planes) {
    const PlaneRows source{plane, source_row_bytes};
    for (ptrdiff_t row = 0; row < rows; ++row) {
      Sample* edges = PlaneRows{destination, destination_row_bytes}.Row(row);
      for (ptrdiff_t i = 0; i < columns; ++i) {
        edges[i] = std::max(edges[i], EdgeAt(source.Row(row - 1) + i, source.Row(row) + i, source.Row(row + 1) + i));
      }
    }
  }
}

// The ellipse becomes a circle of this radius.
constexpr int64_t kRadius = 32768;

// The squared distances from the centre of the two edges of a pixel, along one axis.
struct Reach {
  int64_t inner;
  int64_t outer;
};

// Maps the pixel's edges to a scale where the ellipse ends at `kRadius`. For size 4 and position 0
// the edges lie at -32768 and -16384, so `inner` is 16384 squared and `outer` 32768 squared.
Reach ReachOf(int64_t position, int64_t size) {
  const auto squared = [size](int64_t edge) {
    // Far pixels are held at this distance, so that squares and their sums fit 64 bits; they are
    // outside in any case.
    constexpr int64_t kFarOutside = 8 * kRadius;
    const int64_t distance = std::min(std::abs((2 * edge - size) * kRadius / size), kFarOutside);
    return distance * distance;
  };
  const int64_t first = squared(position), second = squared(position + 1);
  return {std::min(first, second), std::max(first, second)};
}

uint8_t EllipseCoverage(int64_t inner, int64_t outer) {
  constexpr int64_t kRim = kRadius * kRadius;
  if (outer <= kRim) return 255;
  if (inner >= kRim) return 0;
  // Past the two tests the rim lies strictly between `inner` and `outer`, so `whole` is above
  // zero. The share is rounded up: with the rim halfway between them, 127.5 becomes 128.
  int64_t inside = kRim - inner, whole = outer - inner;
  for (; whole >= 65536; whole >>= 1) inside >>= 1;
  return static_cast<uint8_t>((inside * 255 + whole - 1) / whole);
}

}  // namespace

EdgeLoop<uint8_t, 1>& EdgeMagnitude1x8 = EdgeMagnitude<uint8_t, 1>;
EdgeLoop<uint8_t, 3>& EdgeMagnitude3x8 = EdgeMagnitude<uint8_t, 3>;
EdgeLoop<uint16_t, 1>& EdgeMagnitude1x16 = EdgeMagnitude<uint16_t, 1>;
EdgeLoop<uint16_t, 3>& EdgeMagnitude3x16 = EdgeMagnitude<uint16_t, 3>;

void EllipseMask8(uint8_t* plane, int32_t rows, int32_t columns, ptrdiff_t row_bytes, int32_t height, int32_t width,
                  int32_t row_offset, int32_t column_offset) {
  // Also keeps `ReachOf` from dividing by zero.
  if (height < 1 || width < 1) return MemorySuite::FillRect(plane, rows, columns, row_bytes, 0);
  std::vector<Reach> across;
  for (int64_t i = 0; i < columns; ++i) across.push_back(ReachOf(column_offset + i, width));
  for (ptrdiff_t row = 0; row < rows; ++row) {
    const Reach down = ReachOf(row_offset + row, height);
    std::ranges::transform(across, plane + row * row_bytes, [down](const Reach& reach) {
      return EllipseCoverage(reach.inner + down.inner, reach.outer + down.outer);
    });
  }
}

void ZoomPlane8(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns, int32_t row_phase,
                int32_t column_phase, ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, int32_t factor) {
  if (factor < 1 || columns < 1) return;
  for (ptrdiff_t row = 0; row < rows; ++row) {
    uint8_t* to = destination + row * destination_row_bytes;
    // Rows showing the same source row copy the one above. Row 0 has none above it and is always
    // built, even when the phase starts inside a source row.
    if (row > 0 && (row + row_phase) % factor != 0) {
      std::copy_n(to - destination_row_bytes, columns, to);
      continue;
    }
    const uint8_t* from = source + (row + row_phase) / factor * source_row_bytes;
    // The phase cuts the first sample short. With factor 4, phase 1 and 6 columns, the first
    // sample fills columns 0 to 2 and the second 3 to 5.
    for (ptrdiff_t start = -ptrdiff_t{column_phase}; start < columns; start += factor) {
      std::fill(to + std::max<ptrdiff_t>(start, 0), to + std::clamp<ptrdiff_t>(start + factor, 0, columns), *from++);
    }
  }
}

void ThresholdToBitsZoomed8(const uint8_t* source, uint8_t* bits, int32_t rows, int32_t columns, int32_t bit_offset,
                            ptrdiff_t source_step, ptrdiff_t source_row_bytes, ptrdiff_t bit_row_bytes,
                            uint8_t threshold, bool invert, int32_t factor) {
  if (factor < 1 || columns < 1) return;
  const uint8_t flip = invert ? 255 : 0;
  // Whole bytes, counted from the start of the line and including the offset: factor 3, 5 columns
  // and offset 2 take 17 bits, so 3 bytes.
  const ptrdiff_t used_bytes = (ptrdiff_t{factor} * columns + bit_offset + 7) / 8;
  for (ptrdiff_t row = 0; row < rows; ++row) {
    uint8_t* line = bits + row * factor * bit_row_bytes;
    for (ptrdiff_t i = 0; i < columns; ++i) {
      // Bits are only ever cleared here. A sample that reaches the threshold leaves its bits as
      // the caller set them.
      if ((source[row * source_row_bytes + i * source_step] ^ flip) >= threshold) continue;
      for (ptrdiff_t bit = 0; bit < factor; ++bit) PutBit(line, bit_offset + i * factor + bit, false);
    }
    // The copies also take over the bits around the zoomed span in the first and last byte of the
    // line.
    for (ptrdiff_t copy = 1; copy < factor; ++copy) std::copy_n(line, used_bytes, line + copy * bit_row_bytes);
  }
}

}  // namespace SelectionSuite

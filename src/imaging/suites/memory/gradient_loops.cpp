/*
 * Finds for each pixel an index into a ramp of 4097 levels, and rounds or dithers the level to a
 * sample. MakeShape works out once what depends on the two points, and returns a function from a
 * pixel's way to its index. PaintArea and PaintGradient both run on it: the first fills several
 * planes with noise that depends on the place, the second a single plane with noise read in
 * sequence from a shared position.
 */
#include "imaging/suites/memory/gradient_loops.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstdlib>

#include "imaging/suites/instantiate.h"
#include "imaging/suites/noise/noise_ring.h"
#include "imaging/suites/row_loops.h"
#include "imaging/suites/shared_tables.h"

namespace MemorySuite {
namespace {

constexpr int32_t kRampEnd = 4096;

// Each shape is made from the way from start to end, and answers the ramp's index for a way from the start.
struct Way {
  int64_t x;
  int64_t y;
};

// Wide enough for points that lie as far apart as coordinates can.
using Product = __int128;

Product Dot(Way a, Way b) { return Product{a.x} * b.x + Product{a.y} * b.y; }
Product Magnitude(Product value) { return value < 0 ? -value : value; }

// 4096 * projection / squared length, with both cut down until the divisor has 16 bits.
class RampScale {
 public:
  explicit RampScale(Way direction) : length_(Dot(direction, direction)) {
    // The shift is the number of bits above the lowest 16: a length of 1 << 20 is shifted by 5 to
    // 32768. The dividend then stays below 1 << 28 and fits 32 bits.
    shift_ = int(std::bit_width(uint64_t(length_ >> 16)));
    divisor_ = uint32_t(length_ >> shift_);
  }

  int32_t operator()(Product projection) const {
    // Also catches a length of 0, when both points are the same, before it could be divided by.
    if (projection >= length_) return kRampEnd;
    const auto dividend = uint32_t(projection << 12 >> shift_);
    return std::min(int32_t((dividend + divisor_ / 2) / divisor_), kRampEnd);
  }

 private:
  Product length_;
  int shift_;
  uint32_t divisor_;
};

// An angle in 4096ths of a turn from the x axis towards the y axis, -2048 to 2048.
class PointAngle {
 public:
  int32_t operator()(Way way) const {
    const int64_t x = std::abs(way.x), y = std::abs(way.y);
    // The start itself has no direction, and its slope would divide by 0.
    if (x == 0 && y == 0) return 0;
    // The table covers only slopes from 0 to 1; steeper ways are measured from the y axis, and the
    // signs then mirror the result into the other quarters. (0, -5) gives 1024 - 0, then -1024.
    int32_t angle = y > x ? 1024 - OfSlope(x, y) : OfSlope(y, x);
    if (way.x < 0) angle = 2048 - angle;
    return way.y < 0 ? -angle : angle;
  }

 private:
  using Table = std::array<int16_t, 513>;

  static const Table& GetArcTangents() {
    static const Table table = [] {
      Table angles;
      for (size_t i = 0; i < angles.size(); ++i) angles[i] = int16_t(651 * std::atan(double(i) / 512) + 0.5);
      return angles;
    }();
    return table;
  }

  // Needs rise <= run and run > 0, so that the rounded index stays within 0 to 512.
  int32_t OfSlope(int64_t rise, int64_t run) const { return arc_tangents_[size_t((rise * 512 + run / 2) / run)]; }

  const Table& arc_tangents_ = GetArcTangents();
};

template <GradientShape kShape>
auto MakeShape(Way end) {
  if constexpr (kShape == GradientShape::kLinear) {
    return [end, scale = RampScale(end)](Way way) { return Dot(way, end) <= 0 ? 0 : scale(Dot(way, end)); };
  } else if constexpr (kShape == GradientShape::kReflected) {
    return [end, scale = RampScale(end)](Way way) { return scale(Magnitude(Dot(way, end))); };
  } else if constexpr (kShape == GradientShape::kDiamond) {
    // Half the end turned by an eighth of a turn: the way to the middle of an edge of the square.
    // For an end of (100, 0) it is (50, -50) with a squared length of 5000. The way (50, 0)
    // projects to 2500 on it and on its perpendicular, which gives index 2048.
    const Way side{(end.x + end.y + 1) >> 1, (end.y - end.x + 1) >> 1};
    return [side, scale = RampScale(side)](Way way) {
      return scale(std::max(Magnitude(Dot(way, side)), Magnitude(Dot(way, {-side.y, side.x}))));
    };
  } else if constexpr (kShape == GradientShape::kRadial) {
    const auto squared = [](Way way) { return double(way.x) * double(way.x) + double(way.y) * double(way.y); };
    // The radius is kept squared, and so is the 4096 in the factor, so one root gives 4096 *
    // distance / radius. The maximum avoids a division by 0 when the points are the same.
    return [squared, radius = squared(end), factor = kRampEnd * kRampEnd / std::max(squared(end), 1.0)](Way way) {
      return squared(way) > radius ? kRampEnd : int32_t(std::sqrt(squared(way) * factor));
    };
  } else {
    const PointAngle angle;
    // The mask wraps negative differences round the turn: -1024 becomes 3072.
    return [angle, zero = angle(end)](Way way) { return (angle(way) - zero) & (kRampEnd - 1); };
  }
}

// Without dither the noise is 128, which rounds to nearest.
template <class Sample>
Sample LevelToSample(uint32_t level, uint32_t noise) {
  // 16-bit samples run to 32768. The highest level times 32768 is 2139095040 and still fits 32
  // bits with the noise added; a noise of 128 adds 128 * 255 = 32640, just half of the divisor.
  return Sample(sizeof(Sample) == 1 ? (level + noise) >> 8 : (level * 32768 + noise * 255) / 65280);
}

template <GradientShape kShape>
void PaintArea(std::span<const GradientPlane> planes, ptrdiff_t row_bytes, const GRect& area, GPoint start, GPoint end,
               bool dither) {
  const auto index_at = MakeShape<kShape>({int64_t{end.x} - start.x, int64_t{end.y} - start.y});
  for (int64_t y = area.top; y < area.bottom; ++y) {
    ptrdiff_t offset = (y - area.top) * row_bytes;
    // Index and noise are found once for a pixel and shared by its planes, which must therefore
    // have the same row bytes and begin at the area's top left.
    for (int64_t x = area.left; x < area.right; ++x, ++offset) {
      const int32_t index = index_at({x - start.x, y - start.y});
      const uint32_t noise = dither ? NoiseAt(uint32_t(x), uint32_t(y)) : 128;
      for (const GradientPlane& plane : planes)
        plane.samples[offset] = LevelToSample<uint8_t>(plane.ramp[index], noise);
    }
  }
}

}  // namespace

void PaintGradientArea(GradientShape shape, std::span<const GradientPlane> planes, ptrdiff_t row_bytes,
                       const GRect& area, GPoint start, GPoint end, bool dither) {
  using enum GradientShape;
  // Indexed by the shape, so the order must stay that of the enumerators in GradientShape.
  constexpr std::array kPainters{PaintArea<kLinear>, PaintArea<kRadial>, PaintArea<kAngle>, PaintArea<kReflected>,
                                 PaintArea<kDiamond>};
  kPainters[size_t(shape)](planes, row_bytes, area, start, end, dither);
}

template <GradientShape kShape, class Sample>
void PaintGradient(Sample* destination, int32_t start_y, int32_t start_x, int32_t end_y, int32_t end_x, int32_t rows,
                   int32_t columns, ptrdiff_t row_bytes, const uint16_t ramp[4097], bool dither) {
  if (rows < 1 || columns < 1) return;
  const auto index_at = MakeShape<kShape>({int64_t{end_x} - start_x, int64_t{end_y} - start_y});
  const auto paint_row = [=](int64_t y, const auto& noise_at) {
    Sample* samples = PlaneRows{destination, row_bytes}.Row(y);
    for (int64_t x = 0; x < columns; ++x) {
      samples[x] = LevelToSample<Sample>(ramp[index_at({x - start_x, y - start_y})], noise_at(size_t(x)));
    }
  };

  if (!dither) {
    for (int64_t y = 0; y < rows; ++y) paint_row(y, [](size_t) { return 128u; });
    return;
  }
  // Created only for dithering, so painting without it leaves the shared position alone.
  NoiseReader noise;
  for (int64_t y = 0; y < rows; ++y) {
    // The lambda holds a copy of the reader, so it has to be made anew for each row after the
    // reader has advanced.
    paint_row(y, [noise](size_t x) { return noise[x]; });
    noise.Advance(size_t(columns));
    noise.WrapBeyondEnd();
  }
  noise.Store();
}

// The template's body is known only in this file, so a shape or sample type needs an instance here
// before others can link to it.
#define INSTANTIATE(shape)                              \
  INSTANTIATE_PROCEDURE(PaintGradient<shape, uint8_t>); \
  INSTANTIATE_PROCEDURE(PaintGradient<shape, uint16_t>)
INSTANTIATE(GradientShape::kLinear);
INSTANTIATE(GradientShape::kRadial);
INSTANTIATE(GradientShape::kAngle);
INSTANTIATE(GradientShape::kReflected);
INSTANTIATE(GradientShape::kDiamond);
#undef INSTANTIATE

}  // namespace MemorySuite

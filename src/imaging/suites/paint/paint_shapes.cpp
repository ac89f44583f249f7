/*
 * Draws soft-edged ellipses into planes and rescales whole 8-bit tips. For each sample the
 * renderer finds its depth inside the rim, and only those within the soft edge go on to a falloff,
 * linear or read from a table built once. At 8 bits the table's levels are rounded by noise, whose
 * position is stored at the end so that the next call carries on from there. Rescaling runs one
 * line routine down the columns, then along the rows.
 */
#include <cmath>
#include <cstdlib>

#include "imaging/suites/paint/paint_suite.h"
#include "imaging/suites/paint/tip_store.h"
#include "imaging/suites/sample_depth.h"
#include "imaging/suites/table_hypotenuse.h"

namespace PaintSuite {
namespace {

constexpr uint32_t kRim = 65536;

// A Gaussian, bent a little to pass through the levels that brushes are made for, and to end next to 0.
std::array<uint16_t, 1024> MakeFalloff() {
  constexpr struct {
    int index, level;
  } kFixed[] = {{0, 65280},   {8, 65255},  {64, 63709}, {128, 59221}, {256, 44214},
                {512, 13737}, {768, 1958}, {1016, 32},  {1023, 4}};
  const auto gaussian = [](int i) { return 65280 * std::exp(-(i / 410.1) * (i / 410.1)); };
  std::array<uint16_t, 1024> falloff;
  for (size_t part = 1; part < std::size(kFixed); ++part) {
    const auto from = kFixed[part - 1], to = kFixed[part];
    for (int i = from.index; i <= to.index; ++i) {
      // The Gaussian's error at both ends of a part is spread linearly between them, so the curve
      // meets each fixed level: index 512 gives 13737. Neighbouring parts write their shared index
      // twice, with the same value.
      const double bend = std::lerp(from.level - gaussian(from.index), to.level - gaussian(to.index),
                                    double(i - from.index) / (to.index - from.index));
      falloff[i] = static_cast<uint16_t>(std::lround(gaussian(i) + bend));
    }
  }
  return falloff;
}

// 0 at and beyond the rim, rising over the soft edge to `kRim`.
uint32_t DepthInside(const TipShape& shape, int64_t row, int64_t column) {
  if (shape.radius_x < 1 || shape.radius_y < 1) return 0;
  // With a phase of 42 the centre is 10 samples in: row 10 gives 160 + 4 * (2 - 42) = 0.
  const int64_t y = 16 * row + 4 * (2 - int64_t{shape.row_phase});
  const int64_t x = 16 * column + 4 * (2 - int64_t{shape.column_phase});
  const int64_t a = std::abs(x * shape.cosine - y * shape.sine) / shape.radius_x;
  const int64_t b = std::abs(y * shape.cosine + x * shape.sine) / shape.radius_y;
  if (a >= kRim || b >= kRim) return 0;
  const uint32_t distance = TableHypotenuse(static_cast<uint32_t>(a), static_cast<uint32_t>(b));
  if (distance >= kRim) return 0;
  // A feather of 0 takes the first branch, so nothing is divided by 0. Otherwise the depth is
  // below the feather, and its product with 65536 fits 32 bits. A feather of 32768 and a distance
  // of 49152 give 16384 * 65536 / 32768 = 32768.
  return kRim - distance >= shape.feather ? kRim : (kRim - distance) * kRim / shape.feather;
}

template <class Sample>
Sample EdgeCoverage(TipFalloff falloff, uint32_t inside, NoiseReader& noise) {
  if (falloff == TipFalloff::kLinear) return sizeof(Sample) == 1 ? (255 * inside - 1) >> 16 : inside >> 1;
  if (falloff != TipFalloff::kBell) return 0;
  // `inside` must be at least 1, or the index would be 1024, past the table; `RenderTip` settles 0
  // beforehand. Halfway, 32768 finds entry 512, 13737, which the noise turns into 53 or 54 at 8
  // bits.
  const uint32_t bell = GetTipFalloff()[(kRim - inside) >> 6];
  if (sizeof(Sample) != 1) return static_cast<Sample>(Div255R(bell * 128));
  const auto dithered = static_cast<Sample>((bell + noise.Next()) >> 8);
  noise.WrapAtEnd();
  return dithered;
}

template <class Sample>
void RenderTip(Sample* plane, int32_t rows, int32_t columns, ptrdiff_t row_bytes, const TipShape& shape) {
  NoiseReader noise;
  for (ptrdiff_t row = 0; row < rows; ++row) {
    Sample* samples = PlaneRows{plane, row_bytes}.Row(row);
    for (ptrdiff_t i = 0; i < columns; ++i) {
      const uint32_t inside = DepthInside(shape, row, i);
      if (inside == 0 || inside == kRim) {
        samples[i] = inside == 0 ? 0 : SampleDepth<Sample>::kFull;
      } else {
        samples[i] = EdgeCoverage<Sample>(shape.falloff, inside, noise);
      }
    }
  }
  noise.Store();
}

// Scales one line of bytes; beyond its ends there is nothing. Positions have 16 bits of fraction.
void ResampleLine(PlaneRows<uint8_t> source, PlaneRows<uint8_t> destination, int32_t count, int64_t phase,
                  int32_t scale) {
  constexpr int64_t kQuarter = 1024;  // of a sample, at 12 bits of fraction
  const int64_t step = ((255 << 16) + scale / 2) / scale;
  // The start is chosen so that the centre maps to itself. At phase 2 and scale 128 it is 0 and
  // the step is 130560, so sample 1 mixes source samples 1 and 2 with weights 1 and 254.
  int64_t position = 16 * (((2 - phase) * 255 * kQuarter + scale / 2) / scale + (phase - 2) * kQuarter);
  const auto at = [&](int64_t i) -> uint8_t { return i >= 0 && i < count ? *source.Row(i) : 0; };
  for (ptrdiff_t i = 0; i < count; ++i, position += step) {
    const auto fraction = static_cast<uint8_t>(position >> 8);
    *destination.Row(i) = Mul8(at(position >> 16), 255 - fraction) + Mul8(at((position >> 16) + 1), fraction);
  }
}

}  // namespace

RenderLoop<uint8_t>& PaintRenderTip8 = RenderTip;
RenderLoop<uint16_t>& PaintRenderTip16 = RenderTip;

const std::array<uint16_t, 1024>& GetTipFalloff() {
  static const auto falloff = MakeFalloff();
  return falloff;
}

void PaintResampleTip8(int32_t source_tip, int32_t destination_tip, int32_t scratch_tip, int32_t row_phase,
                       int32_t column_phase, int32_t scale) {
  if (scale < 1) return PaintFillTip(destination_tip, 0);
  const auto column = [](int32_t tip, int32_t i) { return RowsOf<uint8_t>(tip, {.column = i}); };
  const auto row = [](int32_t tip, int32_t i) { return PlaneRows{RowsOf<uint8_t>(tip).Row(i), 1}; };
  // The scratch tip must differ from the other two, because a line reads its source while it
  // writes. The destination may be the source, which is read in full before the second pass.
  for (int32_t i = 0; i < store.width; ++i) {
    ResampleLine(column(source_tip, i), column(scratch_tip, i), store.height, row_phase, scale);
  }
  for (int32_t i = 0; i < store.height; ++i) {
    ResampleLine(row(scratch_tip, i), row(destination_tip, i), store.width, column_phase, scale);
  }
}

}  // namespace PaintSuite

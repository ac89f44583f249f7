/*
 * Shifts hue, saturation and lightness through tables that are indexed by a pixel's hue. For RGB,
 * Adjust splits a colour into hue, chroma and the sum of its extremes, changes these and has
 * ColorOf put them together again. For Lab, AdjustLab does the same on the a and b axes. The
 * arithmetic comes from a Hues type, chosen by sample depth, or from ExactByteHues for the two
 * functions whose names end in Exact. The public functions add the curve, the loops and, for RGB,
 * a mask.
 */
#include <algorithm>
#include <array>
#include <cstdlib>

#include "imaging/suites/conversion/adjustment_kernels.h"
#include "imaging/suites/conversion/planar_pixels.h"
#include "imaging/suites/instantiate.h"
#include "imaging/suites/row_loops.h"
#include "imaging/suites/sample_depth.h"

namespace ConversionSuite {
namespace {

// A full circle at 16 bits. Tables have an entry for every 16 steps, and one more at the end for
// interpolation: 24576 / 16 + 1 = 1537.
constexpr int32_t kDeepCircle = 24576;

// Rounds what is positive; what is negative comes out up to 1.5 too large.
struct RoughDivision {
  static int32_t Divide(int32_t n, int32_t d) { return (n + d / 2) / d; }
};

// How hues are counted and tables read at each depth. Bytes shift where 16 bits divide towards zero.
template <class Sample>
struct Hues;

template <>
struct Hues<uint8_t> : RoughDivision {
  // An RGB circle has 6 * 255 = 1530 steps at this depth and a Lab circle 4 * 256 = 1024, so the
  // tables of the two differ in length.
  static constexpr int32_t kSextant = 255;
  static constexpr int32_t kQuadrant = 256;

  static int32_t Read(const int16_t* table, int32_t hue) { return table[hue]; }
  static int32_t Turn(const uint16_t* table, int32_t hue, int32_t last) { return std::min<int32_t>(table[hue], last); }
  static int32_t Position(int32_t part, int32_t chroma) { return Quotient8(uint8_t(part), uint8_t(chroma)); }
  static int32_t Rise(int32_t position, int32_t chroma) { return (position * chroma + 127) >> 8; }
  // 8192 stands for the whole chroma here, and 256 for an unchanged one in Saturate.
  static int32_t Lift(int32_t amount, int32_t chroma) { return (amount * chroma + 4096) >> 13; }
  static int32_t Saturate(int32_t factor, int32_t chroma) { return (factor * chroma + 127) >> 8; }
  // Moves `l` towards white or black by its share of 255: an amount of 255 gives 255, and -255
  // gives 0.
  static int32_t Lighten(int32_t l, int32_t amount) {
    return ((255 - std::abs(amount)) * l + 127) / 255 + std::max(amount, 0);
  }
};

// Hides two functions of the base. As they are static, they take effect just where the code calls
// them through `H`.
struct ExactByteHues : Hues<uint8_t> {
  static int32_t Rise(int32_t position, int32_t chroma) { return Mul8(uint8_t(position), uint8_t(chroma)); }
  // Rounds halves away from zero on both sides: -3 by 2 gives (-3 - 1) / 2 = -2, where
  // RoughDivision gives -1.
  static int32_t Divide(int32_t n, int32_t d) { return (n + (n < 0 ? -d : d) / 2) / d; }
};

template <>
struct Hues<uint16_t> : RoughDivision {
  static constexpr int32_t kSextant = kDeepCircle / 6;
  static constexpr int32_t kQuadrant = kDeepCircle / 4;

  // Interpolates between two entries by the low four bits of the hue.
  static int32_t Read(const int16_t* table, int32_t hue) {
    const int16_t* entry = table + (hue >> 4);
    return entry[0] + (((entry[1] - entry[0]) * (hue & 15) + 8) >> 4);
  }
  static int32_t Turn(const uint16_t* table, int32_t hue, int32_t) {
    const uint16_t* entry = table + (hue >> 4);
    int32_t difference = entry[1] - entry[0];
    // Two neighbours more than three quarters of a circle apart are taken to lie on both sides of
    // red, and the short way is used. From 24000 to 500 the difference of -23500 becomes 1076, and
    // halfway the hue is 24538.
    if (std::abs(difference) > kDeepCircle * 3 / 4)
      difference += difference > 0 ? -kDeepCircle : kDeepCircle;  // through red
    // The two added circles keep the dividend positive, since % would give a negative hue for a
    // negative one.
    return (entry[0] + ((difference * (hue & 15) + 8) >> 4) + 2 * kDeepCircle) % kDeepCircle;
  }
  static int32_t Position(int32_t part, int32_t chroma) { return (part * kSextant + chroma / 2) / chroma; }
  static int32_t Rise(int32_t position, int32_t chroma) { return (position * chroma + kSextant / 2) / kSextant; }
  static int32_t Lift(int32_t amount, int32_t chroma) { return (amount * chroma + 4096) / 8192; }
  static int32_t Saturate(int32_t factor, int32_t chroma) { return int32_t((int64_t{factor} * chroma + 128) / 256); }
  // Amounts run to 8192, a quarter of full scale, hence the factor 4: an amount of 4096 takes
  // 16384 to 8192 + 16384 = 24576, halfway to white.
  static int32_t Lighten(int32_t l, int32_t amount) {
    return ((8192 - std::abs(amount)) * l + 4096) / 8192 + 4 * std::max(amount, 0);
  }
};

using Color = std::array<int32_t, 3>;

// Red lies at 0, green at 2 and blue at 4 sextants; the middle sample says how far the hue is from
// the nearest of them. For 16-bit samples of 20000, 10000 and 5000 that is (5000 * 4096 + 7500) /
// 15000 = 1365.
template <class Sample>
int32_t HueOf(const Color& color, int32_t min, int32_t chroma) {
  constexpr int32_t kSextant = Hues<Sample>::kSextant;
  // A grey has no hue, and its chroma can't be a divisor.
  if (chroma == 0) return 0;
  const auto [r, g, b] = color;
  const auto position = [=](int32_t sample) { return Hues<Sample>::Position(sample - min, chroma); };
  if (g >= b) return r < b ? 2 * kSextant + position(b) : r < g ? 2 * kSextant - position(r) : position(g);
  if (r < b) return r < g ? 4 * kSextant - position(g) : 4 * kSextant + position(r);
  // The position can round to 0, and the remainder then turns a full circle into 0.
  return (6 * kSextant - position(b)) % (6 * kSextant);
}

// `sum` is that of the largest and the smallest sample.
template <class Sample, class H>
Color ColorOf(int32_t hue, int32_t sum, int32_t chroma) {
  constexpr int32_t kSextant = H::kSextant, kWhite = 2 * SampleDepth<Sample>::kFull;
  sum = std::clamp(sum, 0, kWhite);
  // Limits the chroma to what fits around the sum, so that `low` isn't below 0 nor `high` above
  // full scale. A byte sum of 400 leaves 510 - 400 = 110, hence 145 and 255.
  chroma = std::clamp(chroma, 0, std::min(sum, kWhite - sum));
  // A byte hue may be the full 1530, which counts as the end of the last sextant and gives red
  // again.
  const int32_t sextant = std::min(hue / kSextant, 5), within = hue - sextant * kSextant;
  const int32_t low = (sum - chroma) / 2, high = low + chroma;
  // The middle sample rises in even sextants and falls in odd ones.
  const int32_t mid = low + H::Rise(sextant % 2 == 0 ? within : kSextant - within, chroma);
  const Color by_sextant[] = {{high, mid, low}, {mid, high, low}, {low, high, mid},
                              {low, mid, high}, {mid, low, high}, {high, low, mid}};
  return by_sextant[sextant];
}

// `lightnesses` may be null, the other two tables may not. The lift goes into the sum and is taken
// off the chroma, so a full lift of 8192 turns a colour into the grey of its largest sample: 200,
// 100, 50 has the sum 250 and the chroma 150, and becomes a sum of 400 without chroma, or 200
// three times. Greys stay as they are.
template <class Sample, class H = Hues<Sample>>
Color Adjust(const Color& color, const HueTables& tables) {
  const auto [min, max] = std::minmax({color[0], color[1], color[2]});
  const int32_t hue = HueOf<Sample>(color, min, max - min);
  const int32_t lift = tables.lightnesses ? H::Lift(H::Read(tables.lightnesses, hue), max - min) : 0;
  const int32_t chroma = H::Saturate(H::Read(tables.saturations, hue), max - min - std::abs(lift));
  return ColorOf<Sample, H>(H::Turn(tables.hues, hue, 6 * H::kSextant), max + min + lift, chroma);
}

template <class Sample, class Mask>
Sample MixByMask(Sample old, int32_t adjusted, Mask mask) {
  // Full weight skips the mixing, and so its rounding.
  if (mask >= SampleDepth<Mask>::kFull) return Sample(adjusted);
  if (sizeof(Sample) == sizeof(Mask)) return SampleDepth<Sample>::Mix(old, Sample(adjusted), mask);
  // For 16-bit samples under a byte mask: from 1000 to 2000 at a weight of 51 gives 1000 + 51127 /
  // 255 = 1200.
  return Sample(old + ((adjusted - old) * mask + 127) / 255);
}

// Lab's hue runs along the sides of a square, whose half side is the chroma.
template <class Sample, class H = Hues<Sample>>
void AdjustLab(Sample& l, Sample& a, Sample& b, const HueTables& tables) {
  using Depth = SampleDepth<Sample>;
  constexpr int32_t kQuadrant = H::kQuadrant, kHalf = kQuadrant / 2, kCenter = Depth::kHalf;
  const int32_t x = Depth::Clamp(a) - kCenter, y = Depth::Clamp(b) - kCenter;
  int32_t chroma = std::max(std::abs(x), std::abs(y));
  // Neutral colours leave here, before the chroma becomes a divisor; the lightness table doesn't
  // touch them.
  if (chroma == 0) return;

  // Side 0 has the largest b, 1 the smallest a, 2 the smallest b and 3 the largest a. At a corner,
  // b decides.
  int32_t quadrant = std::abs(y) == chroma ? (y > 0 ? 0 : 2) : (x > 0 ? 3 : 1);
  int32_t along = std::array{x, y, -x, -y}[size_t(quadrant)];
  // `along` falls from `chroma` to -`chroma` along a side, so the hue grows from the side's start
  // to its end. A byte pixel with x = 100 and y = 0 is in the middle of side 3, at 768 + 128 =
  // 896.
  const int32_t hue = quadrant * kQuadrant + kHalf - H::Divide(along * kHalf, chroma);
  // Rounding can bring the hue to a full circle, one past the last index.
  const int32_t index = std::min(hue, 4 * kQuadrant - 1);
  // Lightness and saturation are read at the old hue, before it is turned.
  if (tables.lightnesses) l = Depth::Clamp(H::Lighten(Depth::Clamp(l), H::Read(tables.lightnesses, index)));
  if (tables.saturations) chroma = std::clamp(H::Saturate(H::Read(tables.saturations, index), chroma), 0, kCenter);

  const int32_t turned = H::Turn(tables.hues, index, 4 * kQuadrant - 1);
  quadrant = turned / kQuadrant;
  // On these two sides the chroma is added to the centre, where the room is kFull - kCenter.
  if (quadrant == 0 || quadrant == 3) chroma = std::min(chroma, Depth::kFull - kCenter);
  along = H::Divide((kHalf - turned % kQuadrant) * chroma, kHalf);
  a = Depth::Clamp(kCenter + std::array{along, -chroma, -along, chroma}[size_t(quadrant)]);
  b = Depth::Clamp(kCenter + std::array{chroma, along, -chroma, -along}[size_t(quadrant)]);
}

}  // namespace

// Works in place. The mask may be null, which means full weight throughout.
template <class Sample, class Mask>
void HueSaturation(Sample* red, Sample* green, Sample* blue, const Mask* mask, const uint16_t* hues,
                   const int16_t* saturations, const Sample* curve, const int16_t* lightnesses, int32_t rows,
                   int32_t columns, ptrdiff_t row_bytes, ptrdiff_t mask_row_bytes) {
  const auto through_curve = [curve](Sample x) -> int32_t { return SampleDepth<Sample>::Clamp(ReadCurve(curve, x)); };
  for (ptrdiff_t row = 0; row < rows; ++row) {
    Sample* const planes[] = {PlaneRows{red, row_bytes}.Row(row), PlaneRows{green, row_bytes}.Row(row),
                              PlaneRows{blue, row_bytes}.Row(row)};
    for (ptrdiff_t i = 0; i < columns; ++i) {
      const Mask weight = mask ? PlaneRows{mask, mask_row_bytes}.Row(row)[i] : SampleDepth<Mask>::kFull;
      // Such a pixel keeps its samples untouched, without even the curve. Elsewhere the mix starts
      // from the sample before the curve.
      if (weight == 0) continue;
      const Color color =
          Adjust<Sample>({through_curve(planes[0][i]), through_curve(planes[1][i]), through_curve(planes[2][i])},
                         {hues, saturations, lightnesses});
      for (size_t k = 0; k < 3; ++k) planes[k][i] = MixByMask(planes[k][i], color[k], weight);
    }
  }
}

template <class Sample>
void LabHueSaturation(Sample* l, Sample* a, Sample* b, const uint16_t* hues, const int16_t* saturations,
                      const Sample* curve, const int16_t* lightnesses, int32_t rows, int32_t columns,
                      ptrdiff_t row_bytes) {
  const auto adjust = [=](Sample& lightness, Sample& x, Sample& y) {
    // The curve applies to the lightness alone, and to neutral colours too, as it comes before
    // AdjustLab.
    lightness = ReadCurve(curve, lightness);
    AdjustLab(lightness, x, y, {hues, saturations, lightnesses});
  };
  ForSamples(rows, columns, adjust, PlaneRows{l, row_bytes}, PlaneRows{a, row_bytes}, PlaneRows{b, row_bytes});
}

// Takes separate sources and destinations and no mask. The curve is indexed directly and needs 256
// entries.
void HueSaturationExact(const std::array<const uint8_t*, 3>& in, const std::array<uint8_t*, 3>& out,
                        const uint8_t* curve, HueTables tables, int32_t rows, int32_t columns,
                        ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes) {
  MapPlanarPixels(in, out, rows, columns, source_row_bytes, destination_row_bytes, [=](std::array<uint8_t, 3> p) {
    const Color color = Adjust<uint8_t, ExactByteHues>({curve[p[0]], curve[p[1]], curve[p[2]]}, tables);
    return std::array{uint8_t(color[0]), uint8_t(color[1]), uint8_t(color[2])};
  });
}

void LabHueSaturationExact(const std::array<const uint8_t*, 3>& in, const std::array<uint8_t*, 3>& out,
                           const uint8_t* curve, HueTables tables, int32_t rows, int32_t columns,
                           ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes) {
  MapPlanarPixels(in, out, rows, columns, source_row_bytes, destination_row_bytes, [=](std::array<uint8_t, 3> p) {
    p[0] = curve[p[0]];
    AdjustLab<uint8_t, ExactByteHues>(p[0], p[1], p[2], tables);
    return p;
  });
}

// A 16-bit image may come with a mask of either depth, a byte image with a byte mask.
INSTANTIATE_PROCEDURE(HueSaturation<uint8_t, uint8_t>);
INSTANTIATE_PROCEDURE(HueSaturation<uint16_t, uint8_t>);
INSTANTIATE_PROCEDURE(HueSaturation<uint16_t, uint16_t>);
INSTANTIATE_PROCEDURE(LabHueSaturation<uint8_t>);
INSTANTIATE_PROCEDURE(LabHueSaturation<uint16_t>);

}  // namespace ConversionSuite

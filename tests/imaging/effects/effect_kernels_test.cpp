/*
 * Pins the arithmetic of the effect kernels to exact numbers: reciprocal division, tent blur,
 * chamfer distance, contour lookup and the small mask loops. Most inputs are a single row or a
 * half plane, small enough to work out by hand, and Levels flattens a result for comparison. The
 * blur is held against a slow convolution instead. Masks of 16 bits run from 0 to 65280, which is
 * 255 * 256, so dropping the low byte gives the 8-bit level.
 */
#include <gmock/gmock.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <random>

#include "foundation/exceptions.h"
#include "foundation/regions/rect_fitting.h"
#include "imaging/effects/chamfer_distance.h"
#include "imaging/effects/contour_mapping.h"
#include "imaging/effects/mask_kernels.h"
#include "imaging/effects/tent_blur.h"
#include "imaging/pixels/tiles/channel_buffer.h"
#include "imaging/suites/reciprocal.h"
#include "tests/imaging/effects/sample_buffers.h"

namespace {

using testing::Each;
using testing::ElementsAre;
using Bytes = EffectBuffer<uint8_t>;
using Mask = EffectBuffer<uint16_t>;

Mask Row(const std::vector<int>& levels) {
  return Draw<uint16_t>({0, 0, int32_t(levels.size()), 1}, [&](int x, int) { return levels[x]; });
}

// Keeps the samples but drops the bounds, so a buffer in the wrong place would still compare
// equal. As integers, bytes print as numbers in a failure.
template <class Sample>
std::vector<int> Levels(const EffectBuffer<Sample>& buffer) {
  return {buffer.GetSamples().begin(), buffer.GetSamples().end()};
}

TEST(ReciprocalMultiplier, DividesExactly) {
  EXPECT_EQ(ComputeReciprocalMultiplier(1), (ReciprocalMultiplier{1, 0, 0}));
  // 2^34 / 7 rounded up is 2454267027, which reads as -1840700269 in 32 signed bits; 34 is 32 plus
  // the shift of 2. The sign of the divisor is kept apart as -1.
  EXPECT_EQ(ComputeReciprocalMultiplier(-7), (ReciprocalMultiplier{-1840700269, 2, -1}));
  // A divisor of -1 has no place here, since INT32_MIN / -1 would overflow in the expected value.
  for (const int32_t divisor : {1, 2, 3, 4, 7, -7, 2500, 62500, INT32_MAX, INT32_MIN}) {
    for (const int32_t number : {INT32_MIN, -62500, -6, 0, 2499, 2500, INT32_MAX})
      EXPECT_EQ(ComputeReciprocalMultiplier(divisor).Divide(number), number / divisor) << number << "/" << divisor;
  }
}

// The plain definition of one blur pass. Weights fall from `radius` at the centre to 1 and add up
// to radius * radius, as in 1, 2, 1 over 4 for radius 2. Samples outside the source count as zero,
// and the division truncates unless `rounds` adds half the divisor.
template <class Sample>
Mask Convolve(const EffectBuffer<Sample>& source, const GRect& area, GPoint step, int radius, int factor, bool rounds) {
  return Draw<uint16_t>(area, [&](int x, int y) {
    int64_t sum = 0;
    for (int k = 1 - radius; k < radius; ++k) {
      const GPoint point = GPoint{x, y} + step * k;
      if (source.GetBounds().Contains(point)) sum += (radius - std::abs(k)) * source[point];
    }
    return (sum * factor + (rounds ? radius * radius / 2 : 0)) / (radius * radius);
  });
}

TEST(TentBlur, IsTwoPlainConvolutions) {
  const struct {
    int radius;
    GRect source, area;
  } cases[] = {
      {2, {-3, 2, 700, 9}, {-4, 1, 701, 10}},    {50, {0, 0, 110, 7}, {-49, -49, 159, 56}},
      {51, {0, 0, 7, 110}, {-50, -50, 57, 160}}, {4, {0, 0, 40, 40}, {15, 20, 22, 60}},
      {3, {0, 0, 4, 4}, {100, -50, 104, -46}},
  };
  std::minstd_rand random;
  for (const auto& [radius, bounds, area] : cases) {
    const Bytes source = Draw<uint8_t>(bounds, [&](int, int) { return random(); });
    const Mask wide = WidenEffectBufferTo16(source);
    // The first pass covers the columns of the area but the rows of the source, because the second
    // pass reads those rows. Truncation after each pass makes the order matter.
    const GRect between{area.left, bounds.top, area.right, bounds.bottom};
    const TentBlurPlan plan(radius * kEffectPixel);
    // Above a radius of 50 the byte version rounds in both passes. The 16-bit version truncates at
    // every size.
    const bool rounds = radius > 50;
    EXPECT_EQ(
        Levels(plan.Blur8To16(source, area)),
        Levels(Convolve(Convolve(source, between, {1, 0}, radius, 256, rounds), area, {0, 1}, radius, 1, rounds)));
    EXPECT_EQ(Levels(plan.Blur16(wide, area)),
              Levels(Convolve(Convolve(wide, between, {1, 0}, radius, 1, false), area, {0, 1}, radius, 1, false)));
  }
}

TEST(TentBlur, TakesEverySize) {
  // The radius stays between 2 and 250. One unit above two pixels still counts as 2, the next one
  // gives 3.
  for (const auto& [size, radius] : {std::pair{-1, 2}, {131073, 2}, {131074, 3}, {INT32_MAX, 250}})
    EXPECT_EQ(TentBlurPlan(size).GetRadius(), radius);
  const Mask full = Flat<uint16_t>({-250, -250, 250, 250}, kFullMask16);
  // The largest kernel fits inside the flat field, so the weights must return the full value
  // without loss or overflow.
  EXPECT_THAT(Levels(TentBlurPlan(INT32_MAX).Blur16(full, {0, 0, 1, 1})), ElementsAre(kFullMask16));
  // The right edge lies left of the left edge: an empty area gives an empty buffer.
  EXPECT_TRUE(TentBlurPlan(0).Blur16(full, {5, 5, 3, 9}).GetSamples().empty());
}

TEST(TentBlur, GivesBytesWithAGain) {
  const Bytes dot = Flat<uint8_t>({0, 0, 1, 1}, 255);
  const auto blur = [&](TentBlurPlan::ByteOptions options) {
    return Levels(TentBlurPlan(0).Blur8(dot, {0, 0, 3, 1}, options));
  };
  // The dot keeps a quarter at its own place, 255 / 4 = 63.75, and an eighth beside it, both
  // rounded up.
  EXPECT_THAT(blur({}), ElementsAre(64, 32, 0));
  // A gain of 50 percent multiplies by 1.5: 95.6 becomes 96, while the separate kernels below give
  // 95.
  EXPECT_THAT(blur({.gain_percent = 50 << 16}), ElementsAre(96, 48, 0));
  EXPECT_THAT(blur({.gain_percent = 50 << 16, .own_kernels = true}), ElementsAre(95, 47, 0));
  // With the gain in the kernel, zero coverage lands on 128 and the blur is added with its sign:
  // 128 - 63.75 / 2 gives 96.
  EXPECT_THAT(blur({.gain_percent = -(50 << 16), .gain_in_kernel = true}), ElementsAre(96, 112, 128));
  EXPECT_THROW(blur({.gain_in_kernel = true, .own_kernels = true}), NanoTrellis::OperationFailedException);
}

// A shape right of a column of partial coverage at x = 0, with the margin around `area`.
Bytes HalfPlane(const GRect& area, int32_t size, int edge) {
  // The distance functions return their input less this margin, so the source is grown by it to
  // make the result cover `area`.
  return Draw<uint8_t>(GrownBy(area, GetChamferMargin(size)), [=](int x, int) { return x < 0 ? 0 : x ? 255 : edge; });
}

TEST(ChamferDistance, ChokesByTheSize) {
  const struct {
    int32_t size;
    int edge;
    bool use_seed_table;
    std::vector<int> ramp;
  } cases[] = {
      {0, 100, false, {0, 100, 255, 255, 255, 255, 255}},
      {2 * kEffectPixel, 255, false, {0, 0, 0, 255, 255, 255, 255}},
      {4 * kEffectPixel, 102, true, {0, 0, 0, 0, 0, 102, 255}},
  };
  constexpr GRect kArea{-1, 0, 6, 1};
  for (const auto& [size, edge, use_seed_table, ramp] : cases) {
    const auto near = testing::Pointwise(testing::DoubleNear(1), ramp);
    const Bytes coverage = HalfPlane(kArea, size, edge);
    EXPECT_THAT(Levels(ChamferDistance16(coverage, size, use_seed_table)), near);
    const std::vector<int> coarse = Levels(ChamferDistance8(coverage, size));
    EXPECT_THAT(coarse, testing::Pointwise(testing::DoubleNear(5), ramp));
  }
  // The size is limited internally, so the margin stays small enough to draw, and the choke
  // removes everything in the area.
  const Bytes huge = ChamferDistance8(HalfPlane(kArea, INT32_MAX, 255), INT32_MAX);
  EXPECT_EQ(huge.GetBounds(), kArea);
  EXPECT_THAT(Levels(huge), Each(0));
}

TEST(ChamferDistance, IsRoundAroundAHole) {
  constexpr int32_t kSize = 9 * kEffectPixel;
  const Bytes coverage = Draw<uint8_t>({-18, -18, 19, 19}, [](int x, int y) { return x || y ? 255 : 0; });
  Bytes distance;
  ChamferDistance16(coverage, kSize, true, &distance);
  // The scale spans size + 1 pixels, so one pixel is 255 / 10 = 25.5. The far corner reaches 252
  // and stays below the limit.
  const Bytes exact = Draw<uint8_t>({-7, -7, 8, 8}, [](int x, int y) { return 25.5 * std::hypot(x, y); });
  EXPECT_THAT(Levels(distance), testing::Pointwise(testing::DoubleNear(6), Levels(exact)));
}

TEST(ChamferDistance, MeasuresToBothSides) {
  // The scale runs over size + 1 pixels to both sides, so a step is 65280 / (2 * 3).
  constexpr int32_t kSize = 2 * kEffectPixel;  // a step is 10880
  constexpr GRect kArea{-4, 0, 4, 1};
  Mask distance16;
  Bytes distance8, ramp;
  SignedChamferDistance(HalfPlane(kArea, kSize, 255), kSize, {&distance16, &distance8, &ramp});
  // The only pass of this size comes to the second pixel by a knight's move from the row above.
  EXPECT_THAT(Levels(distance16), ElementsAre(0, 8312, 21760, 32640, 43520, 54400, 65280, 65280));
  // These are the 16-bit distances without their low byte: 8312 / 256 gives 32.
  EXPECT_THAT(Levels(distance8), ElementsAre(0, 32, 85, 127, 170, 212, 255, 255));
  EXPECT_THAT(Levels(ramp), ElementsAre(255, 255, 0, 0, 0, 0, 255, 255));
  // The edge pixel keeps its own coverage, 128 * 256 = 32768, and the steps to its right count
  // from there.
  EXPECT_THAT(Levels(SignedChamferDistanceLinear(HalfPlane(kArea, kSize, 128), kSize)),
              ElementsAre(0, 0, 10880, 21760, 32768, 43648, 54528, 65280));

  // Half a pixel: a step is 21760, and a quarter of coverage lies 5461 inside.
  SignedChamferDistance(HalfPlane({0, 0, 1, 1}, kEffectPixel / 2, 64), kEffectPixel / 2, {.ramp = &ramp});
  EXPECT_THAT(Levels(ramp), ElementsAre(63));
}

// A straight line that maps v to 65280 - v, so inverting the result must return the input even
// between two entries.
std::array<uint16_t, 256> FallingTable() {
  std::array<uint16_t, 256> table;
  for (int i = 0; i < 256; ++i) table[i] = uint16_t(kFullMask16 - 256 * i);
  return table;
}

TEST(ContourMapping, ReadsBetweenTheEntries) {
  const auto table = FallingTable();
  Mask mask = Row({0, 300, 32768, 65280});
  ApplyContourTable(mask, table);
  InvertEffectBuffer(mask);
  EXPECT_THAT(Levels(mask), ElementsAre(0, 300, 32768, 65280));

  // The 51 levels from 100 to 151 times a slope of 5 span the table's 255.
  constexpr ContourRange kRange{.low = 100, .high = 151, .slope = 5 << 16};
  mask = Row({0, 25599, 25601, 25700, 151 * 256});
  // Below `low` the 32-bit version carries the line on: 0 gives 65280 + 5 * 25600 = 193280. The
  // 16-bit version stops at 65280.
  EXPECT_THAT(Levels(ApplyRangeContourTo32(mask, kRange, table)), ElementsAre(193280, 65285, 65280, 64781, 0));
  ApplyRangeContour(mask, kRange, table);
  EXPECT_THAT(Levels(mask), ElementsAre(65280, 65280, 65280, 64781, 0));
}

TEST(ContourMapping, SmoothsAStep) {
  std::array<uint16_t, 256> step{};
  std::fill(step.begin() + 128, step.end(), 900);
  Mask mask = Draw<uint16_t>({0, 0, 4, 2}, [](int x, int) { return x < 2 ? 0 : kFullMask16; });
  ApplyRangeContourAntialiased(mask, {}, step);
  // At x = 1 a plain lookup would give 0; the jump to the right neighbour mixes in a third of the
  // 900. The last column and the last row lack a neighbour and keep their input.
  EXPECT_THAT(Levels(mask), ElementsAre(0, 300, 900, 65280, 0, 0, 65280, 65280));
}

TEST(ContourMapping, ScalesMasks) {
  Mask mask = Row({3, 65280});
  // Here 512 stands for one half: 3 becomes 1 by truncation.
  EXPECT_THAT(Levels(WidenEffectBufferTo32(mask, 512)), ElementsAre(1, 32640));
  ScaleEffectBuffer(mask, 100 << 16);
  // The product is capped at the full mask value.
  EXPECT_THAT(Levels(mask), ElementsAre(300, 65280));
}

TEST(MaskKernels, SatinComparesOppositeNeighbours) {
  // The mask surrounds the result by 1 column and 2 rows, the reach of the offset.
  const Mask mask = Draw<uint16_t>({-1, -2, 3, 3}, [](int x, int y) { return y == 2 && x == -1 ? 65280 : y < 0; });
  Bytes result({0, 0, 2, 1});
  SatinOffsetDifference(mask.GetRows(), result.GetRows(), 1, 2, {1, -2}, false);
  // Pixel 0 compares 1 at (1, -2) with 65280 at (-1, 2); the difference of 65279 narrows to 254.
  // Inverting happens before the narrowing, which is why the other call gives 0 and not 1.
  EXPECT_THAT(Levels(result), ElementsAre(254, 0));
  SatinOffsetDifference(mask.GetRows(), result.GetRows(), 1, 2, {-1, 2}, true);
  EXPECT_THAT(Levels(result), ElementsAre(0, 254));
}

TEST(MaskKernels, NoiseBelongsToTheImagePosition) {
  const auto noisy = [](const GRect& bounds, int level) {
    Mask mask = Flat<uint16_t>(bounds, level);
    AddMaskNoise(mask, 2560);
    return mask;
  };
  constexpr GRect kPart{-2, 3, 6, 8};
  const std::vector<int> part = Levels(noisy(kPart, 1000));
  // Cropping a larger noisy mask must match noise made for the part alone, or seams would show
  // between tiles.
  EXPECT_EQ(part, Levels(noisy({-9, -9, 9, 9}, 1000).Map<uint16_t>(kPart, std::identity())));
  EXPECT_LT(std::ranges::min(part), 500);
  EXPECT_THAT(std::ranges::max(part), testing::AllOf(testing::Gt(1500), testing::Le(2270)));
  // Noise does not spread into empty places.
  EXPECT_THAT(Levels(noisy(kPart, 0)), Each(0));
}

TEST(MaskKernels, FillChannelBuffers) {
  const Mask effect = Row({65280, 65280, 65280, 511}), mask = Row({0, 500, 1000, 500});
  uint8_t bytes[4];
  Tamarind::ChannelBuffer channel({7, 7, 11, 8}, bytes, 4);
  // Marks the channel as constant; the conversion has to clear that state, or the bytes it wrote
  // would not count.
  channel.SetConstant(9);
  ConvertEffectToChannelWithToe(1000, effect.GetRows(), mask.GetRows(), channel);
  EXPECT_FALSE(channel.IsConstant());
  // With a toe of 1000 a mask of 500 limits the result to half, 127. The last effect is already
  // lower and stays 1. With a toe of 0, below, the mask has no influence.
  EXPECT_THAT(bytes, ElementsAre(0, 127, 255, 1));
  ConvertEffectToChannelWithToe(0, effect.GetRows(), mask.GetRows(), channel);
  EXPECT_THAT(bytes, ElementsAre(255, 255, 255, 1));
  ConvertEffectToChannel(mask.GetRows(), channel);
  EXPECT_THAT(bytes, ElementsAre(0, 1, 3, 1));
}

}  // namespace

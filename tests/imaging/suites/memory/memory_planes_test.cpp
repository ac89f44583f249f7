/*
 * Checks loops over planes of bytes, 16-bit samples, floats and single bits: filling, summing,
 * finding bounds, scaling, reducing, and painting gradients. Source describes a vector as a plane,
 * and Result hands an operation a fresh plane and returns what was written there. Many expected
 * values rest on white being 255, 32768 or 1.0 by sample type, and on a set bit being black. The
 * dithering test also resets the shared noise cursor before and after its work.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>
#include <numeric>
#include <vector>

#include "imaging/suites/bit_rows.h"
#include "imaging/suites/memory/gradient_loops.h"
#include "imaging/suites/memory/memory_bits.h"
#include "imaging/suites/memory/memory_reduce.h"
#include "imaging/suites/memory/memory_scale.h"
#include "imaging/suites/memory/memory_suite.h"
#include "imaging/suites/noise/noise_ring.h"

namespace {

using namespace MemorySuite;
using testing::Each;
using testing::ElementsAre;
using Bytes = std::vector<uint8_t>;

// The plane points into the vector, so a temporary works only while the plane is used within the
// same full expression.
template <class Sample>
VPlaneDesc<const Sample> Source(const std::vector<Sample>& samples, int32_t rows = 1) {
  return VPlaneDesc<const Sample>::Packed(samples.data(), rows, int32_t(samples.size()) / rows);
}

// The samples that `fill` writes into a new plane.
template <class Sample = uint8_t>
std::vector<Sample> Result(int32_t rows, int32_t columns, const auto& fill) {
  std::vector<Sample> samples(size_t(rows * columns));
  fill(VPlaneDesc<Sample>::Packed(samples.data(), rows, columns));
  return samples;
}

TEST(MemorySuite, FillsAndMapsGroups) {
  uint8_t bytes[9] = {}, table[256];
  FillWords(bytes + 1, 2, 1, 2, 3, 4);
  std::iota(table, table + 256, uint8_t{10});
  // Maps the first three bytes of the group, 1, 2 and 3, through a table that adds 10; the fourth
  // keeps its 4.
  LookupThreeOfFour(bytes + 1, 1, 1, table, 0);
  EXPECT_THAT(bytes, ElementsAre(0, 11, 12, 13, 4, 1, 2, 3, 4));
  EXPECT_EQ(SumStridedRect(bytes + 1, 2, 2, 2, 4), 28);
  EXPECT_EQ(SumLookupRect(bytes, 1, 2, 0, table), 31);

  std::vector<uint16_t> curve(257, 510), samples = {128, 65535};
  curve[0] = 0;
  LookupRect16Coarse(samples.data(), samples.data(), 1, 2, 0, 0, curve.data());
  EXPECT_THAT(samples, ElementsAre(256, 510));
}

TEST(MemorySuite, SumsInAFixedOrderAndWithoutWrapping) {
  // Floats near 1e8 are 8 apart, so adding in float from left to right would lose the first 1 and
  // give 2.
  const float floats[] = {1e8f, 1, -1e8f, 1, 0, 0, 0, 0, 1};
  EXPECT_EQ(SumRectFloat(floats, 1, 9, 0), 3);
  const std::vector<uint16_t> white(1000, 32768);
  // The call adds to what is there, hence a count of one more than a million. The sum of
  // 32,768,000,000 doesn't fit 32 bits.
  int64_t count = 1, sum = 0;
  MaskedSumRect(white.data(), white.data(), 1000, 1000, 0, 0, count, sum);
  EXPECT_EQ(count, 1000001);
  EXPECT_EQ(sum, 32768000000);
}

TEST(MemorySuite, BoundsWhatPassesTheThreshold) {
  const auto bounds = [](auto plane, bool invert) {
    // The bounds come back relative to this corner: a hit in row 1 gives a top of 11.
    CRect rect{10, 20};
    return FindThresholdBounds(plane, rect, invert) ? rect : CRect{};
  };
  // As four rows of three, 127 stays out while 128 and 200 count, in rows 1 and 2 and columns 2
  // and 1.
  const Bytes bytes = {0, 0, 127, 0, 0, 128, 0, 200, 0, 0, 0, 0};
  EXPECT_EQ(bounds(Source(bytes, 4), false), (CRect{11, 21, 13, 23}));
  // With zero row bytes all ten rows read 0, 128, 0, so the hit spans the full height.
  EXPECT_EQ(bounds(VPlaneDesc<const uint8_t>{&bytes[4], 10, 0, 3}, false), (CRect{10, 21, 20, 22}));
  EXPECT_EQ(bounds(Source(Bytes{128, 255}), true), CRect{});
  for (const bool invert : {false, true}) {
    // The exact middle, and a NaN below, pass both ways round.
    EXPECT_EQ(bounds(Source<uint16_t>({16384}), invert), (CRect{10, 20, 11, 21}));
    EXPECT_EQ(bounds(Source<float>({NAN}), invert), (CRect{10, 20, 11, 21}));
  }
}

TEST(MemoryBits, ChangeNothingBesideTheirRectangle) {
  // The rectangle covers bits 11 to 29 of two four-byte rows, so it starts and ends inside a byte.
  const Bytes source = {0x5A, 0xC3, 0x17, 0xE8, 0x3C, 0x99, 0x71, 0x06}, before(8, 0x6D);
  const auto old = [&](int row, int x) { return GetBit(&source[size_t(4 * row)], 11 + x); };
  const auto expect = [&](const Bytes& start, auto change, auto wanted) {
    Bytes result = start, expected = start;
    change(result.data());
    // The expected bytes are built a bit at a time from the start state, so a changed neighbour
    // bit makes the comparison fail.
    for (int i = 0; i < 38; ++i) PutBit(&expected[size_t(i / 19 * 4)], 11 + i % 19, wanted(i / 19, i % 19));
    EXPECT_EQ(result, expected);
  };
  // Offset 3 has the same place in its byte as bit 11, so whole bytes line up; offset 4 needs
  // shifting.
  for (const int offset : {3, 4}) {
    expect(
        before, [&](uint8_t* b) { CopyBitsRect(source.data(), b, 2, 19, offset, 11, 4, 4); },
        [&](int row, int x) { return old(row, x + offset - 11); });
  }
  expect(
      source, [](uint8_t* b) { ClearBitsRect(b, 2, 19, 11, 4); }, [](int, int) { return false; });
  expect(
      source, [](uint8_t* b) { InvertBitsRect(b, 2, 19, 11, 4); }, [&](int row, int x) { return !old(row, x); });
  expect(
      source, [](uint8_t* b) { MirrorBitsRect(b, 2, 19, 11, 4); }, [&](int row, int x) { return old(row, 18 - x); });
  expect(
      source, [](uint8_t* b) { FlipBitsRect(b, 2, 19, 11, 4); }, [&](int row, int x) { return old(1 - row, x); });
  expect(
      source, [](uint8_t* b) { ReplicateTileBits(b, 11, 2, 19, 1, 3, 4); }, [&](int, int x) { return old(0, x % 3); });

  uint8_t turned[2] = {};
  // Reads bits 1 and 2 of eight one-byte rows downwards. Bit 1 of 0x5A, 0xC3, 0x17, 0xE8 and so on
  // gives 1, 1, 0, 1, the start of the first result.
  TransposeBits(source.data(), turned, 2, 8, 1, 0, 1, 1);
  EXPECT_THAT(turned, ElementsAre(0b11010010, 0b00011010));
}

TEST(MemoryBits, FindsAndConverts) {
  const uint8_t bits[] = {0, 0x20, 0xFF, 0x7F};
  EXPECT_EQ(FindSetBit(bits, 0, 16), 10);
  EXPECT_EQ(FindSetBit(bits, 0, 10), std::nullopt);
  // The answer counts from the start bit: the clear bit is at 8, three after 5.
  EXPECT_EQ(FindClearBit(bits + 2, 5, 8), 3);
  // Bits 2 to 10 hold eight clear bits and one set bit; the clear ones count 255 each.
  EXPECT_EQ(SumBitsRect(bits, 1, 9, 0, 2), 2040);

  uint16_t samples[] = {16383, 16384};
  uint8_t byte = 0x01;
  // 16383 is dark enough to set its bit, 16384 is not. The bits around the two, such as the
  // lowest, stay.
  ThresholdToBits(samples, &byte, 1, 2, 1, 0, 0);
  EXPECT_EQ(byte, 0x41);
  BitsToSamples(&byte, samples, 1, 2, 1, 0, 0);
  EXPECT_THAT(samples, ElementsAre(0, 32768));
}

TEST(MemoryScale, PicksByItsSteps) {
  const Bytes ramp = {0, 1, 2, 3, 4, 5, 6, 7, 8};
  const auto picks = [&](AxisStep step) {
    return Result(1, 5, [&](auto to) { ScaleCopy(Source(ramp), to, {step, {}}); });
  };
  // Half a sample per pixel picks each one twice. Starting with a remainder of 1, as in the next
  // case, moves the carry one pixel earlier.
  EXPECT_THAT(picks({0, 1, 0, 2}), ElementsAre(0, 0, 1, 1, 2));
  EXPECT_THAT(picks({0, 1, 1, 2}), ElementsAre(0, 1, 1, 2, 2));
  EXPECT_THAT(picks({2, 0, 0, 1}), ElementsAre(0, 2, 4, 6, 8));
  EXPECT_THAT(Result(1, 3,
                     [](auto to) {
                       ScaleCopy(Source<float>({1.5f, -0.2f, 0.5f}), to, {});
                     }),
              ElementsAre(255, 0, 128));

  Bytes pixels(8, 9);
  // The row step is zero, so both rows read the first row, and the spare first byte of each pixel
  // is cleared as well.
  ScaleInterleave3(Source(ramp), Source(ramp, 3), Source(ramp, 9), {pixels.data(), 2, 4, 1}, {{}, {0, 0, 0, 1}});
  EXPECT_THAT(pixels, Each(0));
  uint8_t bits = 0xFF;
  // The samples are 0 to 4 and the range is 1 to 2, so just the second and third of the five bits
  // stay set; the three bits before the offset are left alone.
  ScaleClearOutOfRange(Source(ramp), {.base = &bits, .rows = 1, .columns = 5, .bit_offset = 3}, {}, 1, 2);
  EXPECT_EQ(bits, 0b11101100);
  EXPECT_THAT(Result(1, 3, [&](auto to) { ScaleBitsTo8({&bits, 1, 1, 8, 2, 1}, to, {}); }), ElementsAre(0, 255, 0));
}

TEST(MemoryReduce, HalvesOddSizesInBothPhases) {
  const Bytes source = {0, 10, 20, 30, 40, 50, 60, 70, 81};
  // At an odd edge the blocks average what is there: 20 and 50 give 35, and 81 stands alone. Phase
  // 1 moves the short blocks to the top and left, so 0 stands alone instead.
  EXPECT_THAT(Result(2, 2, [&](auto to) { Reduce2(Source(source, 3), to, 0, 0); }), ElementsAre(20, 35, 65, 81));
  EXPECT_THAT(Result(2, 2, [&](auto to) { Reduce2(Source(source, 3), to, 1, 1); }), ElementsAre(0, 15, 45, 60));
  EXPECT_THAT(Result<uint16_t>(1, 2,
                               [](auto to) {
                                 Reduce2(Source<uint8_t>({255, 255, 1}), to, 0, 0);
                               }),
              ElementsAre(32768, 129));
  EXPECT_THAT(Result<float>(1, 1, [](auto to) { Reduce2(Source<float>({1, 0}), to, 0, 0); }), ElementsAre(0.5f));

  // Each row averages its masked samples first, then the rows are averaged: for the mask 0, 1, 1,
  // 1 that is 40 and 120, hence 80 and not 93. A row without any is left out, and an empty mask
  // counts all four samples.
  const std::pair<Bytes, int> by_mask[] = {
      {{0, 0, 0, 0}, 75}, {{0, 9, 0, 0}, 40}, {{1, 0, 0, 1}, 90}, {{0, 1, 1, 1}, 80}, {{1, 1, 1, 0}, 55}};
  for (const auto& row : by_mask) {
    EXPECT_THAT(Result(1, 1,
                       [&](auto to) {
                         ReduceMasked2(Source<uint8_t>({20, 40, 80, 160}, 2), Source(row.first, 2), to, 0, 0);
                       }),
                ElementsAre(row.second));
  }
}

TEST(MemoryReduce, AveragesBlocks) {
  const Bytes white(20 * 20, 255), bits = {0xCE, 0xC0, 0xC0, 0xC0, 0x0E, 0x00}, none(4, 0);
  EXPECT_THAT(Result<uint16_t>(1, 1, [&](auto to) { ReduceBox(Source(white, 20), to, 20); }), ElementsAre(32768));
  // The right blocks are three columns wide and the lower ones two rows high. The upper right has
  // 3 of 12 bits set, so 9 / 12 of 255 is 191.
  EXPECT_THAT(Result(2, 2, [&](auto to) { ReduceBits4({bits.data(), 6, 1, 7}, to); }), ElementsAre(128, 191, 255, 128));

  const Bytes samples = {10, 20, 30, 200}, weights = {1, 3, 0, 0};
  // (10 * 1 + 20 * 3) / 4 is 17.5 and rounds to 18. The 16-bit result comes from the unrounded
  // mean: 17.5 * 32768 / 255 is 2249.
  EXPECT_THAT(Result(1, 1, [&](auto to) { ReduceWeighted(Source(samples, 2), Source(weights, 2), to, 2); }),
              ElementsAre(18));
  EXPECT_THAT(Result<uint16_t>(1, 1, [&](auto to) { ReduceWeighted(Source(samples, 2), Source(weights, 2), to, 2); }),
              ElementsAre(2249));
  // With no weight at all the result is 0, not a division by zero.
  EXPECT_THAT(Result<float>(1, 1, [&](auto to) { ReduceWeighted(Source(samples, 2), Source(none, 2), to, 2); }),
              ElementsAre(0));

  // One pixel in sixteen has alpha: 7 / 16 rounds to 0 and clears the colour too, while 8 / 16
  // rounds to 1 and keeps the colour unthinned.
  for (const int alpha : {7, 8}) {
    Bytes pixels(64, 0);
    FillWords(&pixels[20], 1, uint8_t(alpha), 10, 20, 30);
    EXPECT_EQ(Result(1, 4,
                     [&](auto to) {
                       ReduceAlpha<4>({pixels.data(), 4, 16, 4, 4}, to.base);
                     }),
              alpha == 7 ? none : (Bytes{1, 10, 20, 30}));
  }
}

// The ramp's index at a pixel of a gradient from (0, 0) to the right.
template <GradientShape kShape>
int IndexAt(int32_t y, int32_t x, int32_t length = 100) {
  std::vector<uint16_t> ramp(4097);
  // The ramp holds levels times 256, and entry i is chosen so that it comes out as about 4 * i in
  // a 16-bit sample. The return line can then divide by 4 to get the index back.
  for (size_t i = 0; i < ramp.size(); ++i) ramp[i] = uint16_t((i * 8 * 255 + 64) / 128 / 2);
  uint16_t sample = 0;
  PaintGradient<kShape>(&sample, -y, -x, -y, length - x, 1, 1, 2, ramp.data(), false);
  return (sample + 2) / 4;
}

TEST(Gradients, FindTheirPlaceOnTheRamp) {
  using enum GradientShape;
  // Places before the start and past the end stick to the ramp's ends, and a zero length gives the
  // first entry. The last case has coordinates whose products exceed 32 bits.
  EXPECT_THAT((std::array{IndexAt<kLinear>(0, -5), IndexAt<kLinear>(70, 50), IndexAt<kLinear>(0, 101),
                          IndexAt<kLinear>(3, 3, 0), IndexAt<kLinear>(0, 1 << 29, 1 << 30)}),
              ElementsAre(0, 2048, 4096, 0, 2048));
  EXPECT_THAT((std::array{IndexAt<kReflected>(0, 0), IndexAt<kReflected>(9, -50), IndexAt<kReflected>(0, -100),
                          IndexAt<kReflected>(0, 0, 0)}),
              ElementsAre(0, 2048, 4096, 4096));
  EXPECT_THAT((std::array{IndexAt<kDiamond>(0, 0), IndexAt<kDiamond>(25, -25), IndexAt<kDiamond>(-100, 0)}),
              ElementsAre(0, 2048, 4096));
  // (30, 40) is 50 from the centre, half the length. With a zero length the centre alone gets the
  // first entry.
  EXPECT_THAT((std::array{IndexAt<kRadial>(0, 0, 0), IndexAt<kRadial>(30, 40), IndexAt<kRadial>(80, 80),
                          IndexAt<kRadial>(0, 1, 0)}),
              ElementsAre(0, 2048, 4096, 4096));
  // A full turn covers 4096 entries, and positive y comes at a quarter; the eighth turn lands on
  // 511.
  EXPECT_THAT((std::array{IndexAt<kAngle>(0, 5), IndexAt<kAngle>(5, 5), IndexAt<kAngle>(5, 0), IndexAt<kAngle>(0, -5),
                          IndexAt<kAngle>(-5, 0)}),
              ElementsAre(0, 511, 1024, 2048, 3072));
}

TEST(Gradients, DitherRowsLongerThanTheNoise) {
  // Each entry stands for level 100.25, which bytes can match only on average, through the noise.
  const std::vector<uint16_t> ramp(4097, 100 * 256 + 64);
  Bytes row(20000);
  SetRandomTableCursor(nullptr);
  PaintGradient<GradientShape::kLinear>(row.data(), 0, 0, 0, 9, 1, 20000, 0, ramp.data(), true);
  EXPECT_NEAR(std::accumulate(row.begin(), row.end(), 0.0) / 20000, 100.25, 0.02);
  // One noise entry is used per pixel, and the cursor wraps once on the way, so the row must be
  // longer than the table but less than twice as long.
  EXPECT_EQ(GetRandomTableCursor() - GetRandomTableStart(), 20000 - GetRandomTableSize());
  SetRandomTableCursor(nullptr);
}

TEST(MemorySuite, SwapsUnitsAtAnyAddress) {
  const std::pair<void (*)(void*, int32_t), Bytes> cases[] = {{SwapBytes16, {0, 2, 1, 3, 4, 5, 6, 7, 8}},
                                                              {SwapBytes24, {0, 3, 2, 1, 4, 5, 6, 7, 8}},
                                                              {SwapBytes32, {0, 4, 3, 2, 1, 5, 6, 7, 8}},
                                                              {SwapBytes64, {0, 8, 7, 6, 5, 4, 3, 2, 1}}};
  for (const auto& [swap, expected] : cases) {
    Bytes bytes{0, 1, 2, 3, 4, 5, 6, 7, 8};
    // A count of zero must do nothing, or the swap after it would undo the change. The address is
    // odd on purpose.
    swap(&bytes[1], 0);
    swap(&bytes[1], 1);
    EXPECT_EQ(bytes, expected);
  }
}

TEST(MemorySuite, ReducesConstantPlanesAndByAFactorOfOne) {
  const Bytes samples{255, 51};
  // Row bytes and step are both 0, so each read lands on the 255; a step that was not honoured
  // would reach the 51.
  const VPlaneDesc<const uint8_t> constant{samples.data(), 4, 0, 4, 0};
  EXPECT_THAT(Result<uint16_t>(2, 2, [&](auto to) { Reduce2(constant, to, 0, 0); }), Each(32768));
  EXPECT_THAT(Result<float>(1, 2, [&](auto to) { ReduceWeighted(Source(samples), {}, to, 1); }), ElementsAre(1, 0.2f));
  EXPECT_THAT(Result<float>(1, 1, [&](auto to) { Reduce2(Source(samples), to, 0, 0); }), ElementsAre(0.6f));
}

TEST(MemoryScale, ScalesIntoWholePixels) {
  const ScaleStep doubled{.column = {.whole = 0, .numerator = 1, .denominator = 2}, .row = {}};
  const uint8_t samples[] = {1, 2, 3, 4, 5};
  const auto plane = [&](int first) { return BytePlane::Packed(samples + first, 1, 2); };
  Bytes pixels(12);
  // Plane k holds k + 1 and k + 2. At half a sample per pixel, the first two pixels read the first
  // sample and the third reads the second.
  ScaleInterleave4(plane(0), plane(1), plane(2), plane(3), {pixels.data(), 1, 12, 3}, doubled);
  EXPECT_THAT(pixels, ElementsAre(1, 2, 3, 4, 1, 2, 3, 4, 2, 3, 4, 5));

  uint8_t bits = 0b1010'0000;
  EXPECT_TRUE(TestAndClearBit(&bits, 0));
  uint16_t deep[8];
  // Bits 0 and 2 are read; the first was just cleared and gives white, the other is set and gives
  // black. The leading channel of each pixel is 0 in both cases.
  ScaleBitsTo4x16(BytePlane::Packed(&bits, 1, 8), deep, 1, 2, {.column = {.whole = 2}, .row = {}});
  EXPECT_THAT(deep, ElementsAre(0, 32768, 32768, 32768, 0, 0, 0, 0));
}

}  // namespace

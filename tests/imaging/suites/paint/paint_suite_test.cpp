/*
 * Drives the paint routines on tips and planes of a few samples, so that the expected numbers can
 * be worked out by hand. The routines find their tips, brushes and noise in state shared by the
 * whole process. The fixture points that state at memory the test owns and rewinds the noise
 * before and after a test. Dabs, stamps and filters then read or write the vector directly, while
 * brush sampling first needs a pyramid built and installed. Eight-bit results depend on how many
 * noise entries earlier calls drew, so the order of calls within a test matters.
 */
#include "imaging/suites/paint/paint_suite.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numeric>
#include <vector>

#include "imaging/suites/noise/noise_ring.h"
#include "imaging/suites/paint/paint_pyramid.h"
#include "imaging/suites/paint/tip_store.h"
#include "imaging/suites/shared_tables.h"

namespace {

using namespace PaintSuite;
using testing::Each;
using testing::ElementsAre;
using Bytes = std::vector<uint8_t>;
using Words = std::vector<uint16_t>;

// Owns the memory behind the installed pyramid. A test that leaves its brush installed past
// TearDown would hand the next one a pointer into a destroyed record_.
class Painting : public testing::Test {
 protected:
  void SetUp() override { SetRandomTableCursor(nullptr); }
  void TearDown() override {
    SetRandomTableCursor(nullptr);
    PaintSetPyramid(nullptr, kBrush);
  }

  // The number of tips follows from the size of the vector, so 16 samples at 1 by 4 make four
  // tips. The store works on the vector's own memory, which therefore must neither move nor die
  // while tips are in use. A height or width of 0 would divide by zero.
  template <class Sample>
  void UseTips(std::vector<Sample>& tips, int height, int width) {
    PaintSetTipStore(tips.data(), height, width, width * sizeof(Sample), tips.size() / (height * width),
                     8 * sizeof(Sample));
  }

  // Each tip becomes a plane. The memory is no larger than asked for, so that the sanitiser sees what exceeds it.
  template <class Sample>
  const PaintPyramid& UseBrush(std::vector<Sample> tips, int height, int width) {
    UseTips(tips, height, width);
    // PaintPyramidSize returns the size of the record and sets scratch_size through its reference,
    // so it has to run before the scratch buffer is made.
    size_t scratch_size = 0;
    // Filled with 0xAA so that a field the build leaves unwritten can't pass for a zero.
    record_ = Bytes(PaintPyramidSize(scratch_size, width, height, store.depth, store.count), 0xAA);
    // The scratch buffer is a temporary that dies at the end of this statement, and the tips die
    // with the function, so later sampling has to get by on the record alone.
    const PaintPyramid* pyramid = PaintBuildPyramid(record_.data(), Bytes(scratch_size).data(), store.row_bytes,
                                                    height * store.row_bytes, height, width, store.depth, store.count);
    PaintSetPyramid(pyramid, kBrush);
    return *pyramid;
  }

  // Counts the noise entries drawn since the last reset.
  static ptrdiff_t NoiseUsed() { return GetRandomTableCursor() - GetRandomTableStart(); }

  static constexpr int kBrush = 300;
  Bytes record_;
};

// Mixes that come out whole ignore the noise, such as weight 255, which gives the target. From 0
// towards 1 at weight 128, the noise decides: entries from 127 up give 1, the others 0.
TEST_F(Painting, RoundsByTheNoise) {
  for (int noise = 0; noise < 256; ++noise) {
    EXPECT_EQ(DitherMix(uint8_t{200}, uint8_t{3}, uint8_t{255}, noise), 3);
    EXPECT_EQ(DitherMix(uint8_t{0}, uint8_t{255}, uint8_t{128}, noise), 128);
    EXPECT_EQ(DitherMix(uint8_t{0}, uint8_t{1}, uint8_t{128}, noise), noise >= 127);
  }
  constexpr int kLong = 40'000;  // more than the noise table
  Bytes tip(kLong, 64), plain(kLong), faded(kLong);
  // Coverage 64 of 255 with color 1 should set about a quarter of the samples. Color 2 at opacity
  // 128 halves the coverage and doubles the step, so the share is the same. Both counts may miss
  // 10,000 by 800.
  UseTips(tip, 1, kLong);
  PaintDab8({.rows = 1, .columns = kLong}, {plain.data()}, kLong, {1});
  PaintDabOpacity8({.rows = 1, .columns = kLong}, {faded.data()}, kLong, {2}, 128);
  EXPECT_NEAR(std::ranges::count(plain, 1), kLong / 4, kLong / 50);
  EXPECT_NEAR(std::ranges::count(faded, 1), kLong / 4, kLong / 50);
}

TEST_F(Painting, EachDabDrawsItsOwnNoise) {
  Bytes tips{9, 255, 0, 100, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12}, plane(9);
  UseTips(tips, 1, 4);
  const TipArea area{.column = 1, .rows = 1, .columns = 3};
  const std::array planes{&plane[0], &plane[3], &plane[6]};
  PaintDab8(area, {plane.data()}, 3, {200});
  EXPECT_EQ(NoiseUsed(), 1 + 3 + 4);
  // The third sample is mixed with entry 3, not 2, so the row doesn't begin with the entry under
  // the cursor.
  EXPECT_EQ(plane[2], DitherScale(uint8_t{200}, uint8_t{100}, kNoise[3]));
  PaintDab8x3(area, planes, 3, {1, 2, 3});
  EXPECT_EQ(NoiseUsed(), 8 + 3 * 2);
  PaintDabSourceOpacity8x3(area, 1, planes, 3, 77);
  EXPECT_EQ(NoiseUsed(), 14 + 3 * 4);
  PaintDabSource8x3(area, 1, planes, 3);
  EXPECT_EQ(NoiseUsed(), 26 + 3);
  // Coverage is 255 in the first column of the area, which takes column 1 of tips 1, 2 and 3
  // whole: 2, 6 and 10. In the next column it is 0, so plane[7] keeps its first value through all
  // the dabs.
  EXPECT_THAT((Bytes{plane[0], plane[3], plane[6], plane[7]}), ElementsAre(2, 6, 10, 0));
}

TEST_F(Painting, LaysDeepDabsAndStamps) {
  Words tips{32768, 16384, 0, 7, 7, 7}, plane{100, 100, 100};
  UseTips(tips, 1, 3);
  const TipArea area{.rows = 1, .columns = 3};
  // Full strength is 32768 at this depth. Opacity 16384 halves the tip: 100 + 400 / 2 = 300 under
  // full coverage and 100 + 400 / 4 = 200 under half.
  PaintDabOpacity16(area, {plane.data()}, 6, {500}, 16384);
  EXPECT_THAT(plane, ElementsAre(300, 200, 100));
  // Lightening never lowers a sample, so 300 stays above the color 250, while 200 goes half of the
  // way and becomes 225.
  PaintDabLighten16(area, {plane.data()}, 6, {250});
  EXPECT_THAT(plane, ElementsAre(300, 225, 100));
  // A coverage equal to the threshold still counts, which lifts the second sample to 280. The
  // first is already higher and stays.
  PaintStampThresholdMax16(area, 16384, {plane.data()}, 6, {280});
  EXPECT_THAT(plane, ElementsAre(300, 280, 100));
  plane = {0, 16384, 5};
  // The first sample stops at the cap of 8192, and the second, already above it, isn't pulled
  // down. Tip 1 is written as well, as the check of the tips shows.
  PaintAccumulateCapped16(area, 1, plane.data(), 6, 8192);
  EXPECT_THAT(plane, ElementsAre(8192, 16384, 5));
  EXPECT_THAT(tips, ElementsAre(32768, 16384, 0, 32768, 8192, 0));
  // Coverage comes from tip 0 again: the second sample covers half of what is left, 16384 + 16384
  // / 2 = 24576.
  PaintAccumulate16(area, 1, plane.data(), 6);
  EXPECT_THAT(plane, ElementsAre(32768, 24576, 5));
  EXPECT_EQ(NoiseUsed(), 0);
}

TEST_F(Painting, RendersEllipses) {
  // Four pixels wide and eight high from the centre, which is the first sample.
  TipShape shape{.radius_x = 4, .radius_y = 8, .cosine = 4096, .falloff = TipFalloff::kLinear, .feather = 32768};
  Bytes line(6);
  // With this feather the falloff takes up the outer half of the radius. Sample 2 lies where it
  // begins and is still full, sample 3 is halfway down at 127, and sample 4, on the rim, is 0.
  PaintRenderTip8(line.data(), 1, 6, 6, shape);
  EXPECT_THAT(line, ElementsAre(255, 255, 255, 127, 0, 0));
  // Swapping sine and cosine turns the ellipse by a quarter, so the radius of four now runs down
  // the column.
  std::swap(shape.cosine, shape.sine);
  shape.falloff = TipFalloff::kBell;
  Words deep(6);
  PaintRenderTip16(deep.data(), 6, 1, 2, shape);
  EXPECT_THAT(deep, ElementsAre(32768, 32768, 32768, 6895, 0, 0));
  shape.feather = 0;
  PaintRenderTip8(line.data(), 6, 1, 1, shape);
  EXPECT_THAT(line, ElementsAre(255, 255, 255, 255, 0, 0));
  // The line still holds 255s here, so a default shape has to clear it, not merely leave it alone.
  PaintRenderTip8(line.data(), 1, 6, 6, {});
  EXPECT_THAT(line, Each(0));

  const auto& bell = GetTipFalloff();
  // The top value, 65280, is 255 * 256. Adding a noise of up to 255 and shifting right by 8
  // therefore still gives 255 and stays within 16 bits.
  EXPECT_THAT((Words{bell[1], bell[8], bell[256], bell[1016], bell[1023]}), ElementsAre(65280, 65255, 44214, 32, 4));
  EXPECT_EQ(std::ranges::adjacent_find(bell, [](int a, int b) { return b > a || a - b > 137; }), bell.end());
}

TEST_F(Painting, FiltersAndBleedsTips) {
  Bytes tips(3 * 4 * 4);
  UseTips(tips, 4, 4);
  const TipArea inner{.row = 1, .column = 1, .rows = 2, .columns = 2};
  Bytes result(4);
  // The expected numbers show that samples beyond the area repeat its edge instead of reading the
  // zeros around it. For the corner, blurring gives (9 * 128 + 7 * 48) / 16 = 93 and sharpening
  // (21 * 128 - 5 * 48) / 16 = 153.
  for (const auto& [filter, expected] :
       {std::pair{&PaintBlurTips8, Bytes{93, 63, 63, 53}}, {&PaintSharpenTips8, Bytes{153, 38, 38, 43}}}) {
    PaintCopyToTip(inner, {Bytes{128, 48, 48, 48}.data()}, 2, 8);
    filter(inner, 1, {});
    PaintCopyFromTip({.rows = 2, .columns = 2}, {result.data()}, 2, 8);
    EXPECT_EQ(result, expected);
  }
  PaintFillTip(0, 0);
  tips[5] = 77;
  tips[16 + 5] = 1;
  // Tip 1 marks where the color is known, and a mark of 1 is enough. The 77 at row 1, column 1
  // reaches its eight neighbours and no further.
  PaintBleedTips8({.rows = 4, .columns = 4}, 1, 1);
  EXPECT_THAT(Bytes(&tips[0], &tips[16]), ElementsAre(77, 77, 77, 0, 77, 77, 77, 0, 77, 77, 77, 0, 0, 0, 0, 0));
}

TEST_F(Painting, ConvertsMixesAndResamplesTips) {
  Bytes tips(3 * 4);
  UseTips(tips, 1, 4);
  const TipArea area{.rows = 1, .columns = 4};
  const Bytes red{255, 255, 0, 0}, others{255, 0, 255, 0};
  // The four pixels are white, red, cyan and black, which become the luminances 255, 76, 179 and
  // 0. Dark samples set their bits, so from bit 2 on the byte reads 0101.
  PaintTipFromRGB(area, {red.data(), others.data(), others.data()}, 4);
  uint8_t bits = 0;
  PaintTipToBits(area, &bits, 2, 1);
  EXPECT_EQ(bits, 0b0001'0100);
  const auto second = [&] { return Bytes(&tips[4], &tips[8]); };
  PaintResampleTip8(0, 1, 2, 2, 2, 255);
  EXPECT_THAT(second(), ElementsAre(255, 76, 179, 0));
  // A scale of 170 out of 255 steps through the tip by 1.5 samples: 255 at 0, the mean of 76 and
  // 179 at 1.5, and 0 from there on.
  PaintResampleTip8(0, 1, 2, 2, 2, 170);
  EXPECT_THAT(second(), ElementsAre(255, 128, 0, 0));
  // Scale 0 empties tip 1, so the mix that follows leaves a third of tip 0 in it.
  PaintResampleTip8(0, 1, 2, 2, 2, 0);
  PaintMixTips8(area, 1, 1, 85);
  EXPECT_THAT(second(), ElementsAre(85, testing::AnyOf(25, 26), testing::AnyOf(59, 60), 0));
  // Reading from bit 3 instead of 2 shifts the pattern to 1010, which becomes 0, 255, 0, 255.
  // Multiplied by tip 0 this leaves 76 in the second sample alone, and subtracting 6 makes it 70
  // while the zeros stay at 0.
  PaintTipFromBits({.tip = 1, .rows = 1, .columns = 4}, &bits, 3, 1);
  PaintMultiplyTips8(area, 1, 1);
  PaintTipSubtract8(0, 1, 6);
  EXPECT_THAT(second(), ElementsAre(0, 70, 0, 0));
}

TEST_F(Painting, BuildsAndSamplesPyramids) {
  const PaintPyramid& pyramid = UseBrush(Bytes(64 * 64, 200), 64, 64);
  EXPECT_EQ(pyramid.level_count, 9);
  EXPECT_EQ(pyramid.levels[2].width, 17);
  const auto corner = [](int level, int scale) {
    uint8_t sample = 0;
    PaintSampleSpanTrilinear8(&sample, {.index = kBrush, .level = level, .scale = scale}, 1, 1, 0);
    return sample;
  };
  EXPECT_EQ(corner(0, 65536), 200);
  EXPECT_EQ(corner(0, 32768), 113);  // three quarters of the filter lie inside, each way
  // Halfway between the two scales the levels mix evenly: (200 + 112.5) / 2 is about 156.
  EXPECT_EQ(corner(0, 49152), 156);
  EXPECT_EQ(corner(8, 1), corner(8, 256));

  Bytes span(4, 9);
  // The span starts at -1.5 in 16.16 fixed point. Half of the filter lies outside at -0.5, which
  // gives 100.
  PaintSampleSpanBilinear8(span.data(), {.index = kBrush, .x = -98304, .dx = 65536}, 4, 1, 0);
  EXPECT_THAT(span, ElementsAre(0, 100, 200, 200));
  // This replaces record_, so the reference taken from the first brush must not be used from here
  // on.
  EXPECT_EQ(UseBrush(Bytes(100 * 2, 200), 100, 2).levels[1].samples[4 * 10], 156);
}

TEST_F(Painting, FreesTheColorsOfABrushFromItsCoverage) {
  UseBrush(Words{16384, 32768, 1000, 2000}, 1, 2);
  Words placed(2 * 3, 9), sampled(2 * 3, 9);
  PaintPlacePyramid(placed.data(), kBrush, 3, 1, -1, 0, 6, 2, 6);
  // Colors come back unweakened although the first pixel is only half covered. Where coverage is 0
  // there is no color to recover: placing writes 0, and sampling leaves the 9 that was there.
  EXPECT_THAT(placed, ElementsAre(0, 16384, 32768, 0, 1000, 2000));
  PaintSampleBlockBilinear16(sampled.data(), {.index = kBrush, .x = -65536, .dx = 65536, .dy = 99999}, 3, 1, 6, 2, 6);
  EXPECT_THAT(sampled, ElementsAre(0, 16384, 32768, 9, 1000, 2000));
}

TEST_F(Painting, ScansQuadsAndRoughensEdges) {
  UseBrush(Bytes{51, 102, 153, 255}, 2, 2);
  Bytes plane{0, 100, 0, 0, 0, 0};
  const QuadEdge down{1, 0, 1};
  const auto scan = [&](QuadEdge left) {
    PaintScanQuad(left, {0, 0, 0}, down, down, plane.data(), PaintAccumulateSpanBilinear8, 2, 3, {.index = kBrush}, 3,
                  1);
  };
  // The left edge moves one pixel to the right per row, so the second row starts in column 1. In
  // the first row 102 accumulates onto 100: 100 + 155 * 102 / 255 = 162.
  scan({1, 1, 0});
  EXPECT_THAT(plane, ElementsAre(51, 162, 0, 0, 153, 255));
  // Nothing is compared afterwards; the scan just has to come back from such edges without leaving
  // the plane.
  scan({NAN, 1e300, 0});

  Bytes edge(1000, 50);
  edge[0] = 0;
  edge[1] = 255;
  // Black and white must survive, while fewer than 50 of the 50s may stay as they were. The sum
  // hardly moves, as the texture goes both ways.
  PaintTexture8(edge.data(), 3, 4, 1, 1000, 1000, 5, 255);
  EXPECT_THAT(Bytes(&edge[0], &edge[2]), ElementsAre(0, 255));
  EXPECT_NEAR(std::accumulate(edge.begin(), edge.end(), 0), 50'000, 3000);
  EXPECT_LT(std::ranges::count(edge, 50), 50);
}

TEST_F(Painting, AnEmptyBrushPaintsNothing) {
  Bytes tips(5, 200), span(2, 9);
  UseTips(tips, 1, 5);
  size_t scratch_size = 0;
  // UseBrush would divide by the height, which is 0 here, so the record is built by hand.
  record_.resize(PaintPyramidSize(scratch_size, 5, 0, 8, 1));
  PaintSetPyramid(PaintBuildPyramid(record_.data(), Bytes(scratch_size).data(), 5, 0, 0, 5, 8, 1), kBrush);
  PaintSampleSpanTrilinear8(span.data(), {.index = kBrush, .x = -1, .dx = 65536, .y = -1}, 2, 1, 0);
  EXPECT_THAT(span, Each(0));
}

TEST_F(Painting, TakesColorsAndCapsFromOtherTips) {
  Words tips{32768, 16384, 1000, 3000, 0, 0}, plane{5000, 1000};
  UseTips(tips, 1, 2);
  const TipArea area{.rows = 1, .columns = 2};
  // Tip 1 holds the caps. The first sample, 5000, is above its cap of 1000 and stays; the second
  // goes half of the way from 1000 to 3000.
  PaintAccumulateCapTip16(area, 2, 1, plane.data(), 4);
  EXPECT_THAT(plane, ElementsAre(5000, 2000));
  PaintDabSource16(area, 1, {plane.data()}, 4);
  EXPECT_THAT(plane, ElementsAre(1000, 2500));
  PaintScaleTip16(area, 2, 100);
  // A weight of 51 is a fifth: 1000 - 900 / 5 = 820 and 3000 - 2950 / 5 = 2410.
  PaintMixTips16({.tip = 2, .rows = 1, .columns = 2}, 1, 1, 51);
  PaintFillTip(0, 255);
  EXPECT_THAT(tips, ElementsAre(32768, 32768, 820, 2410, 100, 50));
}

TEST_F(Painting, DithersTheBellAndStampsBits) {
  Bytes tip(5);
  UseTips(tip, 1, 5);
  PaintRenderTip8(tip.data(), 1, 5, 5, {.radius_x = 4, .radius_y = 4, .cosine = 4096, .feather = 32768});
  // Only the fourth sample lies on the slope, so a single noise entry is drawn: (13737 + 179) >> 8
  // is 54, where 13737 alone would give 53.
  EXPECT_THAT(tip, ElementsAre(255, 255, 255, (13737 + kNoise[0]) >> 8, 0));
  EXPECT_EQ(NoiseUsed(), 1);
  uint8_t bits = 0xFF;
  PaintStampThreshold1({.rows = 1, .columns = 5}, 128, &bits, 2, 1, false);
  // The three samples of 255 clear bits 2 to 4. The 54 is below the threshold and leaves its bit
  // set.
  EXPECT_EQ(bits, 0b1100'0111);
}

TEST_F(Painting, HandsOutATipMadeFromMaskedColors) {
  Bytes tips(4, 9);
  UseTips(tips, 1, 2);
  const uint8_t white[] = {255, 255}, mask[] = {255, 51};
  PaintTipFromRGBMasked({.tip = 1, .rows = 1, .columns = 2}, {white, white, white, mask}, 2);
  EXPECT_THAT(tips, ElementsAre(9, 9, 255, 51));

  void* address = nullptr;
  ptrdiff_t row_bytes = 0;
  int32_t depth = 0;
  // The address points into the caller's own vector, at the second tip.
  PaintGetTip(1, address, row_bytes, depth);
  EXPECT_EQ(std::tuple(address, row_bytes, depth), std::tuple(&tips[2], 2, 8));
}

}  // namespace

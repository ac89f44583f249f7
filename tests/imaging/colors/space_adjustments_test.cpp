// The adjustments as each colour space builds and applies them.
#include <gtest/gtest.h>

#include <functional>

#include "imaging/pixels/adjustments/adjustment_tables.h"
#include "imaging/pixels/tiles/scratch_tile.h"
#include "tests/imaging/color_spaces.h"

using namespace Tamarind;

namespace {

using Adjust = std::function<void(const ImageTile& source, ImageTile& destination)>;

// The table turns brightness into black or white, and the level itself counts as white: brightness
// 76 passes Threshold(76) but not Threshold(77).
Adjust Threshold(int32_t level) {
  return
      [=](const ImageTile& from, ImageTile& to) { to.ApplyLuminosityTable(from, BuildThresholdTable(level).data()); };
}

// Channel 0 gets the brightness, the others its inverse.
Adjust GradientMap(bool dither) {
  // Entry 16 * b holds 256 * b for a brightness b, so 150 finds 38400 and comes out as 150, its
  // inverse as 105. From entry 4080 on the value stays at 65280, which is 255 * 256; without the
  // cap the last entries would pass white and the inverse would wrap below zero.
  std::vector<uint16_t> rising(4097), falling(4097);
  for (size_t i = 0; i < rising.size(); ++i)
    falling[i] = 65280 - (rising[i] = uint16_t(std::min<size_t>(16 * i, 65280)));
  // The tables are captured by value, so the pointers made in each call stay valid as long as the
  // Adjust itself.
  return [=](const ImageTile& from, ImageTile& to) {
    to.ApplyGradientMap(from, {{rising.data(), falling.data(), falling.data(), falling.data()}}, dither);
  };
}

Adjust Balance(const ColorBalanceValues& values, bool preserve = false) {
  return [=](const ImageTile& from, ImageTile& to) {
    to.ApplyBalanceTables(from, to.GetColorSpace()->BuildColorBalanceTables(preserve, values));
  };
}
// Range 0 acts on dark samples, 1 on the middle and 2 on light ones. The two ranges not named keep
// their defaults.
ColorBalanceValues Only(size_t range, const ColorBalanceValues::Channels& channels) {
  ColorBalanceValues values;
  values.ranges[range] = channels;
  return values;
}

Adjust HueSaturation(HueShift master, HueShift of_reds = {}) {
  return [=](const ImageTile& from, ImageTile& to) {
    // The bounds run through 0 degrees, from 315 up to 45, so a pure red lies in the middle and a
    // green at 120 outside.
    const HueRanges ranges{HueRange{{315, 345, 15, 45}, of_reds}};
    to.ApplyHueSaturation(from, to.GetColorSpace()->BuildHueSaturationTables(master, ranges));
  };
}

// The tables are looked up by lightness alone, so the hue and saturation of the source have no
// influence on the result.
Adjust Colorize(HueShift tint) {
  return [=](const ImageTile& from, ImageTile& to) {
    to.ApplyLightnessTables(from, to.GetColorSpace()->BuildColorizeTables(tint));
  };
}

// The range makes every channel 255, the others leave it.
constexpr size_t kReds = 0, kYellows = 1, kWhites = 6, kBlacks = 8, kNoRange = 9;
Adjust Whiten(size_t range) {
  SelectiveColorTables tables;
  for (size_t i = 0; i < tables.curves.size(); ++i) {
    tables.curves[i] = IdentityTable;
    // Each range owns four curves in a row: kYellows fills 4 to 7. kNoRange has to match no group,
    // as the neutral test wants nothing but identities.
    if (i / 4 == range) tables.curves[i].fill(255);
  }
  return [=](const ImageTile& from, ImageTile& to) { to.ApplySelectiveColor(from, tables); };
}

// The fifth percentage is a constant share of 255: {50, 0, 50, 0, 20} makes 50 + 10 + 51 = 111 of
// {100, 7, 20}.
Adjust Monochrome(const MixerRow& percentages) {
  return [=](const ImageTile& from, ImageTile& to) {
    to.ApplyMixer(from, to.GetColorSpace()->BuildMonochromeMixer(percentages));
  };
}

// The identity, but for the first row.
Adjust Mix(const MixerRow& first) {
  // A weight of 1024 is 1. The fifth entry of a row is a constant, where 1024 stands for 255.
  const MixerWeights weights{{first, {0, 1024}, {0, 0, 1024}, {0, 0, 0, 1024}}};
  return [=](const ImageTile& from, ImageTile& to) { to.GetColorSpace()->MixChannels(from, to, weights); };
}

// A factor of 32768 is 1, so 65535 is almost 2. The factors apply to linear light, not to the
// stored samples.
constexpr XYZFactors kClearGlass{32768, 32768, 32768}, kHalfLight{16384, 16384, 16384}, kWarm{36000, 32768, 20000};
Adjust PhotoFilter(const XYZFactors& factors, bool preserve = false) {
  return
      [=](const ImageTile& from, ImageTile& to) { to.GetColorSpace()->ApplyPhotoFilter(from, to, factors, preserve); };
}

// Source and destination are the same pixel, so each case also checks that the adjustment works in
// place.
Samples Adjusted(const ColorSpace* space, const Adjust& adjust, const Samples& samples) {
  SamplePixel pixel(space, samples);
  adjust(pixel, pixel);
  return SamplesOf(pixel);
}

struct Case {
  Adjust adjust;
  Samples before, after;
};

void Expect(const ColorSpace* space, const std::vector<Case>& cases) {
  // The case has to be a reference into the vector, since its number is found by subtracting
  // addresses.
  for (const Case& c : cases) EXPECT_EQ(Adjusted(space, c.adjust, c.before), c.after) << "case " << &c - cases.data();
}

// Red has a brightness of 0.299 * 255 = 76, the edge between the first two cases. Colorize sees
// {20, 108, 50} as lightness (20 + 108) / 2 = 64, which at full saturation gives {128, 0, 0} and
// at none {64, 64, 64}. In {153, 102, 0} red weighs 153 - 102 = 51, a fifth of 255, and yellow 102
// - 0, two fifths; each channel moves that far towards 255, so 153 becomes 173 or 194. Half the
// light of 255 is 188 because samples are gamma encoded.
TEST(SpaceAdjustments, InRGB) {
  Expect(RGBSpace(), {
                         {Threshold(76), {255, 0, 0}, {255, 255, 255}},
                         {Threshold(77), {255, 0, 0}, {0, 0, 0}},
                         {GradientMap(false), {0, 255, 0}, {150, 105, 105}},
                         {Balance(Only(1, {-100, 0, 0})), {128, 128, 128}, {64, 128, 128}},  // a gamma of 1/2
                         {Balance(Only(0, {-50, 0, 0})), {50, 50, 50}, {0, 50, 50}},
                         {Balance(Only(2, {50, 0, 0})), {205, 205, 205}, {255, 205, 205}},
                         {Balance(Only(2, {50, 50, 50}), true), {205, 100, 7}, {205, 100, 7}},
                         {HueSaturation({60, 0, 0}), {255, 0, 0}, {255, 255, 0}},
                         {HueSaturation({-120, 0, 0}), {200, 100, 100}, {100, 100, 200}},
                         {HueSaturation({0, -100, 0}), {200, 100, 120}, {150, 150, 150}},
                         {HueSaturation({0, 100, 0}), {110, 90, 90}, {200, 0, 0}},
                         {HueSaturation({0, 0, -50}), {200, 100, 0}, {100, 50, 0}},
                         {HueSaturation({}, {0, 0, 100}), {200, 100, 100}, {200, 200, 200}},
                         {HueSaturation({}, {0, 0, 100}), {100, 200, 100}, {100, 200, 100}},
                         {Colorize({0, 100, 0}), {20, 108, 50}, {128, 0, 0}},
                         {Colorize({200, 0, 0}), {20, 108, 50}, {64, 64, 64}},
                         {Whiten(kReds), {153, 102, 0}, {173, 133, 51}},
                         {Whiten(kYellows), {153, 102, 0}, {194, 163, 102}},
                         {Monochrome({50, 0, 50, 0, 20}), {100, 7, 20}, {111, 111, 111}},
                         {PhotoFilter(kHalfLight), {255, 255, 255}, {188, 188, 188}},
                         {PhotoFilter(kHalfLight, true), {200, 200, 200}, {200, 200, 200}},
                     });
}

// Adjustments that need colour must leave gray as it is, rather than fail. The mixer does work: it
// skips the weights of channels gray lacks, the three 99s, and clips 2 * 200 to 255.
TEST(SpaceAdjustments, InGray) {
  Expect(GraySpace(), {
                          {Threshold(128), {128}, {255}},
                          {GradientMap(false), {255}, {255}},
                          {Mix({0, 0, 0, 0, 1024}), {3}, {255}},
                          {Mix({2048, 99, 99, 99, 0}), {100}, {200}},
                          {Mix({2048}), {200}, {255}},
                          {Balance(Only(1, {-100, 0, 0})), {90}, {90}},
                          {HueSaturation({10, 20, 30}), {90}, {90}},
                          {Colorize({10, 20, 30}), {90}, {90}},
                          {Monochrome({50}), {90}, {90}},
                          {PhotoFilter(kHalfLight), {90}, {90}},
                      });
}

// Samples are stored inverted: 255 is no ink. Brightness is the colour times the black, 200 * 128
// / 255 = 100, so Threshold(101) gives full black and Threshold(100) bare paper. The mixers count
// ink: a black of 55 is 200 of ink, half of it is 100, stored as 155. Monochrome adds 50% of 100
// and 100% of 20 to 70, puts it into black as 185 and clears the other inks. Balance and hue leave
// the black of 9 alone, while a filter that doubles the light lifts a black of 188 to 255.
TEST(SpaceAdjustments, InCMYK) {
  Expect(CMYKSpace(), {
                          {Threshold(101), {200, 200, 200, 128}, {255, 255, 255, 0}},
                          {Threshold(100), {200, 200, 200, 128}, {255, 255, 255, 255}},
                          {GradientMap(false), {255, 255, 255, 100}, {100, 155, 155, 155}},
                          {Balance(Only(1, {-100, 0, 0})), {128, 128, 128, 9}, {64, 128, 128, 9}},
                          {HueSaturation({60, 0, 0}), {255, 0, 0, 9}, {255, 255, 0, 9}},
                          {Colorize({0, 100, 0}), {20, 108, 50, 255}, {255, 0, 0, 128}},  // the dark red of RGB
                          {Colorize({0, 0, 0}), {128, 128, 128, 128}, {255, 255, 255, 64}},
                          {Whiten(kWhites), {255, 255, 255, 204}, {255, 255, 255, 235}},
                          {Whiten(kBlacks), {255, 255, 255, 0}, {255, 255, 255, 255}},
                          {Mix({0, 0, 0, 512, 0}), {1, 2, 3, 55}, {155, 2, 3, 55}},
                          {Monochrome({50, 0, 0, 100, 0}), {155, 0, 0, 235}, {255, 255, 255, 185}},
                          {PhotoFilter(kHalfLight), {255, 255, 255, 255}, {188, 188, 188, 255}},
                          {PhotoFilter({65535, 65535, 65535}), {255, 255, 255, 188}, {255, 255, 255, 255}},
                          {PhotoFilter({65535, 65535, 65535}, true), {255, 255, 255, 188}, {255, 255, 255, 188}},
                      });
}

// Channel 0 is lightness; 128 is neutral in the other two. A hue of 90 turns {200, 128}, which is
// 72 along the first axis, into {128, 200}. Hue 0 lies halfway between the two axes, which is why
// {200, 200} counts as a red and a tint of 45 falls on the last channel alone. A shift of 270 acts
// like half a turn: {0, 0} goes to the opposite corner, clipped to 255. Balance moves the two
// colour channels but not the lightness, which merely decides whether a range applies: 30 is dark
// enough, 130 isn't.
TEST(SpaceAdjustments, InLab) {
  Expect(LabSpace(), {
                         {Threshold(100), {100, 0, 9}, {255, 128, 128}},
                         {GradientMap(false), {100, 0, 9}, {100, 155, 155}},
                         {Balance(Only(0, {50, -100, 0})), {30, 128, 128}, {30, 64, 128}},
                         {Balance(Only(0, {50, -100, 0})), {130, 128, 128}, {130, 128, 128}},
                         {Balance(Only(2, {0, 0, -100})), {230, 128, 128}, {230, 128, 64}},
                         {HueSaturation({90, 0, 0}), {100, 200, 128}, {100, 128, 200}},
                         {HueSaturation({90, 50, -50}), {100, 128, 128}, {50, 128, 128}},
                         {HueSaturation({0, -50, 0}), {100, 200, 128}, {100, 164, 128}},
                         {HueSaturation({}, {0, 0, 100}), {100, 200, 200}, {255, 200, 200}},
                         {HueSaturation({270, 0, 0}), {100, 0, 0}, {100, 255, 255}},
                         {Colorize({45, 50, -50}), {100, 0, 9}, {50, 128, 178}},
                         {Colorize({90, 128, 0}), {100, 0, 9}, {100, 0, 255}},
                         {Mix({0, 1024}), {1, 2, 3}, {2, 2, 3}},
                         {Monochrome({50}), {1, 2, 3}, {1, 2, 3}},
                         {PhotoFilter(kHalfLight), {255, 128, 128}, {194, 128, 128}},
                         {PhotoFilter(kHalfLight, true), {255, 128, 128}, {255, 128, 128}},
                     });
  // Twice an X beyond 1 doesn't fit into 16 bits, and must not come out green.
  EXPECT_GT(Adjusted(LabSpace(), PhotoFilter({65535, 32768, 32768}), {255, 160, 128})[1], 160);
}

// The fixed seed gives the same noise in each run. The bounds begin at {-3, 5}, so code that takes
// positions for offsets from the tile's corner shows up.
class SpaceAdjustmentsOnNoise : public testing::TestWithParam<const ColorSpace*> {
 protected:
  void SetUp() override { FillWithNoise(source, random); }

  static constexpr GRect kBounds{-3, 5, 297, 45};
  std::mt19937 random{1};
  StScratchImageTile source{kBounds, GetParam(), true}, result{kBounds, GetParam(), true};
};

TEST_P(SpaceAdjustmentsOnNoise, NeutralSettingsChangeNothing) {
  if (GetParam() == LabSpace()) {  // a strong yellow or blue of no lightness is no colour, and has no XYZ
    // Lightness now lies within 100 to 227, and the last channel within 64 to 191.
    for (int64_t i = 0; i < kBounds.Area(); ++i) source.GetPlane(0)[i] = uint8_t(100 + source.GetPlane(0)[i] / 2);
    for (int64_t i = 0; i < kBounds.Area(); ++i) source.GetPlane(2)[i] = uint8_t(64 + source.GetPlane(2)[i] / 2);
  }
  // Threshold, the gradient map, Colorize and Monochrome are missing because they have no setting
  // that keeps a picture.
  const Adjust neutral[] = {Balance({}),
                            Balance({}, true),
                            HueSaturation({}),
                            Whiten(kNoRange),
                            Mix({1024}),
                            PhotoFilter(kClearGlass),
                            PhotoFilter(kClearGlass, true)};
  const Samples before = SamplesOf(source);
  for (const Adjust& adjust : neutral) {
    adjust(source, result);
    const Samples after = SamplesOf(result);
    int worst = 0;
    // One level of rounding is allowed, as some adjustments convert to another space and back.
    for (size_t i = 0; i < before.size(); ++i) worst = std::max(worst, std::abs(after[i] - before[i]));
    EXPECT_LE(worst, 1) << "adjustment " << &adjust - neutral;
  }
}

TEST_P(SpaceAdjustmentsOnNoise, AreTheSameInPiecesAndInPlaceEvenWithAbsurdSettings) {
  // The extremes of 16 bits would overflow careless arithmetic. What they yield doesn't matter
  // here, as long as it is the same both ways.
  const HueShift least{INT16_MIN, INT16_MIN, INT16_MIN}, most{INT16_MAX, INT16_MAX, INT16_MAX};
  const ColorBalanceValues::Channels wild{INT16_MIN, INT16_MAX, 3};
  const Adjust all[] = {Threshold(99),
                        GradientMap(true),
                        Whiten(kReds),
                        Mix({INT16_MAX, INT16_MIN}),
                        Balance({{wild, wild, wild}}),
                        Balance({{wild, wild, wild}}, true),
                        HueSaturation({20, 30, 9}, most),
                        HueSaturation(least, least),
                        Colorize({30, 40, 5}),
                        Colorize(least),
                        Colorize(most),
                        Monochrome({INT16_MAX, INT16_MIN}),
                        PhotoFilter(kWarm),
                        PhotoFilter(kWarm, true)};
  StScratchImageTile pieces(kBounds, GetParam(), true);
  for (const Adjust& adjust : all) {
    adjust(source, result);
    pieces.CopyPixelsFrom(source);
    // The three parts cover the bounds once: 13 full columns, then a single row, then the other 39
    // rows. Covering a pixel twice would adjust it twice. The dithered gradient map can match only
    // if its pattern depends on the pixel's position and not on the part's corner.
    for (const GRect& rect : {GRect{-3, 5, 10, 45}, GRect{10, 5, 297, 6}, GRect{10, 6, 297, 45}}) {
      // The part shares its pixels with the whole tile, so adjusting it in place changes pieces.
      ImageTile piece = pieces.GetPart(rect);
      adjust(piece, piece);
    }
    EXPECT_TRUE(SamplesOf(pieces) == SamplesOf(result)) << "adjustment " << &adjust - all;
    EXPECT_TRUE(std::equal(source.GetMask(), source.GetMask() + kBounds.Area(), pieces.GetMask()));
  }
}

INSTANTIATE_TEST_SUITE_P(Spaces, SpaceAdjustmentsOnNoise, testing::ValuesIn(AllSpaces()));

// Were the weights of a pixel's ranges not to add up, white would turn grey or wrap.
TEST(SpaceAdjustments, SelectiveColorWeightsAddUp) {
  // With curves of 255 a sample moves towards 255 by the sum of its weights, and gets there
  // exactly if they add up to 1.
  SelectiveColorTables white;
  for (ByteTable& curve : white.curves) curve.fill(255);
  StScratchImageTile tile({0, 0, 256, 256}, CMYKSpace(), false);
  for (const uint8_t black : {255, 130}) {
    // The previous round left the samples at 255, so the black has to be set anew.
    tile.Fill(black, 0);
    for (int i = 0; i < 256 * 256; ++i) {
      // The cast wraps i at 256, so the first two channels run through the columns and the third
      // through the rows: together they meet each pair of levels.
      tile.GetPlane(0)[i] = tile.GetPlane(1)[i] = uint8_t(i);
      tile.GetPlane(2)[i] = uint8_t(i / 256);
    }
    tile.ApplySelectiveColor(tile, white);
    EXPECT_EQ(std::ranges::min(SamplesOf(tile)), 255);
  }
}

TEST(SpaceAdjustments, TheGradientMapsDitherScattersByALevel) {
  StScratchImageTile tile({0, 0, 32, 32}, GraySpace(), false);
  // The map takes 100 to 100 exactly, so any spread comes from the dither, which has to reach one
  // level both ways.
  tile.Fill(100, 0);
  GradientMap(true)(tile, tile);
  EXPECT_EQ(std::ranges::min(SamplesOf(tile)), 99);
  EXPECT_EQ(std::ranges::max(SamplesOf(tile)), 101);
}

}  // namespace

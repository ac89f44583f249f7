/*
 * Checks the histograms and range selections that work on colors. The routines write into, or read
 * from, buffers installed beforehand under a global or numbered slot. The tests install a local
 * buffer, call the routine and take the buffer out again, since it dies with the test. Counts are
 * compared as sorted lists of bins, which also shows that nothing else was counted.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <vector>

#include "imaging/suites/selection/selection_histograms.h"
#include "imaging/suites/selection/selection_ranges.h"

namespace {

using namespace SelectionSuite;
using testing::ElementsAre;
using Color = std::array<uint8_t, 3>;

// Each bin as often as it was counted.
std::vector<int> Counted(const Histogram& histogram) {
  std::vector<int> bins;
  for (int bin = 0; bin < 256; ++bin) bins.insert(bins.end(), histogram[bin], bin);
  return bins;
}

TEST(SelectionHistograms, CountChannelsAndTheirDifferences) {
  ColorStatistics statistics;
  SetStatisticsBuffer(&statistics);
  const uint8_t red[] = {255, 1}, green[] = {0, 1}, blue[] = {128, 1}, mask[] = {128, 127};
  // Just the first pixel counts, as its mask of 128 is above the threshold of 127. The second call
  // has no buffer and must add nothing.
  ColorStats8({red, green, blue}, mask, 1, 2, 2, 2, 127);
  SetStatisticsBuffer(nullptr);
  ColorStats8({red, green, blue}, nullptr, 1, 2, 2, 2, 0);
  // The last three bins are channel differences, halved and centred: red minus green is (255 +
  // 255) / 2 = 255, and green minus blue is (-128 + 255) / 2, rounded to 64.
  const int bins[] = {255, 0, 128, 255, 64, 64};
  for (int i = 0; i < 6; ++i) EXPECT_THAT(Counted(statistics[i]), ElementsAre(bins[i]));
}

TEST(SelectionHistograms, KeepAllSamplesInsideTheBins) {
  Histogram histogram;
  SetHistogram(57, &histogram);
  const float floats[] = {-0.5f, 2, NAN};
  const uint16_t deep[] = {16384, 65535};
  MaskedHistogramF(floats, nullptr, 57, 1, 3, 12, 0, 0);
  MaskedHistogram16(deep, nullptr, 57, 1, 2, 4, 0, 0);
  MaskedHistogram16(deep, nullptr, 58, 1, 2, 4, 0, 0);
  Histogram8(Color{7, 8, 9}.data(), 57, 1, 2, 2, 0);
  // A float below 0 or not a number lands in bin 0, one above 1 in bin 255, and 65535 in bin 255
  // as well. Slot 58 has no histogram and adds nothing. The bytes are read two apart, so 8 is left
  // out.
  EXPECT_THAT(Counted(histogram), ElementsAre(0, 0, 7, 9, 128, 255, 255));
  SetHistogram(57, nullptr);
}

TEST(SelectionHistograms, CountLuminanceAndBorders) {
  Histogram histogram;
  SetLuminanceHistogram(&histogram);
  const uint8_t full[] = {255, 255}, none[] = {0, 0}, alpha[] = {255, 0}, line[] = {200, 5, 200, 6, 7};
  LuminanceAlphaHistogram8({full, none, none, alpha}, nullptr, 1, 2, 2, 0, 0);
  // Red at full alpha has luminance 76; the pixel with alpha 0 counts as 0 in spite of its red.
  EXPECT_THAT(Counted(histogram), ElementsAre(0, 76));
  SetLuminanceHistogram(nullptr);
  SetBorderHistogram(&histogram);
  BorderHistogramHorizontal8(line, 1, 5, 5);
  // Three pairs of neighbours have a 200 on one side, and each counts the other sample, so 5
  // appears twice. The pair 6 and 7 counts nothing.
  EXPECT_THAT(Counted(histogram), ElementsAre(5, 5, 6));
  SetBorderHistogram(nullptr);
}

TEST(SelectionRanges, TablesFromStatisticsSelectWhatWasCounted) {
  const uint16_t red[] = {32768, 9000, 32768}, green[] = {0, 20000, 20000}, blue[] = {500, 500, 500};
  const uint16_t alpha[] = {32768, 30000, 32768};
  ColorStatistics statistics;
  SetStatisticsBuffer(&statistics);
  ColorStatsPremultiplied16({red, green, blue, alpha}, nullptr, 1, 2, 6, 0, 0);
  SetStatisticsBuffer(nullptr);
  ColorLookupTables tables;
  for (int i = 0; i < 6; ++i) {
    // Turns counts into tables that are 255 for a bin that occurred and 0 for the rest.
    std::ranges::transform(statistics[i], tables[i].begin(), [](uint64_t count) { return count != 0 ? 255 : 0; });
  }
  SetLookupTables(&tables);
  Color selected;
  // The third pixel borrows red from the first and green from the second. Its green is divided by
  // full alpha, though, giving about 156 where the second pixel gave 170, so a bin that was never
  // counted rejects it.
  ColorLookupMinPremultiplied16({red, green, blue, alpha}, selected.data(), 1, 3, 6, 3);
  SetLookupTables(nullptr);
  EXPECT_THAT(selected, ElementsAre(255, 255, 0));
}

TEST(SelectionRanges, FadeFromTheSeedToTheirEnds) {
  constexpr Color kSeed{100, 100, 100};
  // Membership is full up to the tolerance and then fades over the feather. With 10 and 20, a
  // value of 110 is still full, 120 is 10 of 20 into the fade and gives 128, and 70 is at its end.
  const struct {
    int tolerance, feather;
    Color sample, pixel;
    uint8_t fourth, expected;
  } cases[] = {
      {10, 20, kSeed, {110, 110, 110}, 255, 255},
      {10, 20, kSeed, {120, 120, 120}, 255, 128},
      {10, 20, kSeed, {70, 70, 70}, 255, 0},
      {10, 20, kSeed, {110, 90, 100}, 255, 128},  // by the difference of two channels
      {10, 20, kSeed, kSeed, 0, 0},
      {0, 0, kSeed, kSeed, 254, 255},
      {0, 0, kSeed, kSeed, 255, 0},
      {10, 20, {115, 110, 110}, {110, 110, 110}, 255, 128},  // the sample ends the first range
  };
  for (const auto& [tolerance, feather, sample, pixel, fourth, expected] : cases) {
    SetColorRange8(kSeed, 255, tolerance, feather, sample, 1);
    uint8_t membership = 1;
    ColorRange8({&pixel[0], &pixel[1], &pixel[2]}, &fourth, &membership, 1, 1, 1, 1);
    EXPECT_EQ(membership, expected) << testing::PrintToString(pixel);
  }
  std::array<uint16_t, 2> gray{0, 8192};
  SetGrayRange16({0}, 255, 1, 254, {}, 0);
  GrayRange16({gray.data()}, nullptr, gray.data(), 1, 2, 4, 4);
  // On the scale of bytes 8192 is 63.75, and the fraction counts: 1 - 62.75 / 254 of 32768 is
  // 24673.
  EXPECT_THAT(gray, ElementsAre(32768, 24673));
}

TEST(SelectionRanges, MeasureChannelsAndRemoveMattes) {
  const Color first{255, 100, 0}, second{0, 100, 100}, third{0, 0, 50};
  Color result;
  ChannelExcess8({first.data(), second.data(), third.data()}, result.data(), 1, 3, 3, 3);
  // The first channel less the larger of the others, cut at 0: 255 - 0, 100 - 100, and 0 - 100.
  EXPECT_THAT(result, ElementsAre(255, 0, 0));
  ChannelDeficit8({first.data(), second.data(), third.data()}, result.data(), 1, 3, 3, 3);
  EXPECT_THAT(result, ElementsAre(0, 0, 80));
  result = {200, 200, 200};
  // Takes the white matte out: (200 - 155) * 255 / 100 is about 115. Where coverage is 0 nothing
  // can be recovered, and the sample stays.
  RemoveMatte1x8({result.data()}, first.data(), {255}, 1, 3, 3, 3);
  EXPECT_THAT(result, ElementsAre(200, 115, 200));
  // The ramp runs from 110 to 120, so 115 becomes 128 and 200 becomes 255. The first sample is
  // kept because the mask is full there.
  RampOutsideMask8(first.data(), result.data(), 1, 3, 3, 3, 110, 120);
  EXPECT_THAT(result, ElementsAre(200, 128, 255));
}

TEST(SelectionRanges, TakeTheLeastOfTablesAndCurves) {
  LookupTable table{};
  table[255] = 70;
  const uint16_t beyond[] = {40000, 40000}, low = 4;
  uint8_t mask[] = {200, 50};
  SetRangeTable(57, &table);
  MinWithTable16(beyond, mask, 58, 1, 2, 0, 0);
  EXPECT_THAT(mask, ElementsAre(200, 50));
  // Samples above 32768 read the last entry, 70, instead of going past the table. The 50 is
  // already lower. Slot 58 above has no table and leaves the mask alone.
  MinWithTable16(beyond, mask, 57, 1, 2, 0, 0);
  EXPECT_THAT(mask, ElementsAre(70, 50));
  SetRangeTable(57, nullptr);

  std::vector<uint16_t> curve(4097, 1000);
  curve[0] = 0;
  uint16_t least = 0;
  // The curve has 4097 points, eight steps apart, so 4 lies midway between its first two: 0 and
  // 1000 give 500.
  LookupMin3Planes16({beyond, &low, beyond}, &least, {curve.data(), curve.data(), curve.data()}, 1, 1, 0, 0);
  EXPECT_EQ(least, 500);
}

TEST(SelectionHistograms, CountTwoChannelsAndTheLuminanceOfFloatsAndPalettes) {
  ColorStatistics statistics;
  SetStatisticsBuffer(&statistics);
  const uint8_t first = 200, second = 100;
  TwoChannelStats8({&first, &second}, nullptr, 1, 1, 0, 0, 0);
  SetStatisticsBuffer(nullptr);
  // With two channels, bin 3 holds the centred difference, (100 + 255) / 2 rounded to 178, and bin
  // 4 the mean.
  EXPECT_THAT(Counted(statistics[3]), ElementsAre(178));
  EXPECT_THAT(Counted(statistics[4]), ElementsAre(150));

  Histogram luminance, counts{2};
  SetLuminanceHistogram(&luminance);
  const float none[] = {0, 0}, green[] = {1, NAN};
  LuminanceHistogramF({none, green, none}, nullptr, 1, 2, 0, 0, 0);
  SetLuminanceHistogram(nullptr);
  const uint8_t palette[768] = {255};
  // Adds to what is already counted: palette color 0 is red, luminance 76, and occurred twice. The
  // green float gave 150 and the NaN gave 0.
  PaletteToLuminanceHistogram(counts, palette, luminance);
  EXPECT_THAT(Counted(luminance), ElementsAre(0, 76, 76, 150));
}

}  // namespace

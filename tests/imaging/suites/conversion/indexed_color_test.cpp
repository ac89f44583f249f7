/*
 * Follows the way from a picture to palette indexes: pixels are counted into a histogram of
 * limited size, a palette is made from its records, and pixels are mapped to the nearest entry or
 * dithered between entries. The helpers build one-row pictures and palettes from lists of colours.
 * Random colours have a fixed seed, so the expected counts are repeatable. Several tests compare
 * whole palettes and so fix the order of their entries as well.
 */
#include "imaging/suites/conversion/indexed_color.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <random>

namespace {

using namespace IndexedColor;
using testing::ElementsAre;

// One row, repeated.
struct Picture {
  // The source pixels point into the vectors of this same object. A copy would still point into
  // the original, so a picture has to outlive its use and is best used in place.
  Picture(const std::vector<Color>& colors, int32_t rows = 1) {
    for (size_t k = 0; k < 3; ++k) {
      for (const Color& color : colors) planes[k].push_back(uint8_t(color[k]));
      pixels.planes[k] = planes[k].data();
    }
    pixels.rows = rows;
    pixels.columns = int32_t(colors.size());
  }

  ColorHistogram Count(int32_t capacity = 1000) const {
    ColorHistogram histogram(capacity);
    CountColors(pixels, nullptr, 0, 1, nullptr, histogram, true);
    return histogram;
  }

  std::array<std::vector<uint8_t>, 3> planes;
  SourcePixels pixels;
};

std::vector<Color> RandomColors(size_t count, unsigned range = 256) {
  // The count is the seed, so equal counts and ranges give equal colours.
  std::minstd_rand random(count);
  std::vector<Color> colors(count);
  for (Color& color : colors) std::ranges::generate(color, [&] { return int32_t(random() % range); });
  return colors;
}

IndexedPalette PaletteOf(const std::vector<Color>& colors) {
  IndexedPalette palette;
  for (const Color& color : colors) palette.Append(color);
  return palette;
}

std::vector<Color> ColorsOf(const IndexedPalette& palette) {
  std::vector<Color> colors;
  for (int32_t i = 0; i < palette.count; ++i) colors.push_back(palette[i]);
  return colors;
}

constexpr Color kWhite{255, 255, 255}, kBlack{}, kRed{255, 0, 0}, kBlue{0, 0, 255};

TEST(IndexedColor, AFullHistogramGetsCoarserAndLosesNothing) {
  std::vector<Color> colors = RandomColors(500);
  colors.insert(colors.begin(), 500, kWhite);
  for (const int32_t capacity : {0, 100}) {
    const ColorHistogram histogram = Picture(colors).Count(capacity);
    uint64_t total = 0;
    for (const ColorHistogramRecord& record : histogram.records) total += record.count;
    EXPECT_EQ(total, 1000);
    // The level is the number of low bits dropped from a sample. Level 6 leaves 4 * 4 * 4 = 64
    // cells, which fit into 100 records; level 8 leaves a single cell.
    EXPECT_EQ(histogram.level, capacity == 0 ? 8 : 6);

    ColorHistogram top(16), filtered(100);
    KeepTopColors(histogram, top);
    EXPECT_EQ(top.records.size(), capacity == 0 ? 1 : 16);
    // White, with half of the pixels, comes first. Its cell at level 6 runs from 192 to 255 with
    // the centre 224, and the one cell of level 8 has the centre 128.
    EXPECT_EQ(top.GetCenter(top.records[0])[0], capacity == 0 ? 128 : 224);
  }
}

TEST(IndexedColor, CountsByMaskFilterAndOpacity) {
  Picture picture({kRed, kRed, kRed, kBlue});
  // The mask leaves out the third pixel and counts the fourth, so the limit lies between 127 and
  // 128.
  const uint8_t alpha[] = {0, 51, 255, 255}, mask[] = {255, 255, 127, 128};
  picture.pixels.alpha = alpha;
  const auto count = [&](bool blend, const ColorHistogram* filter) {
    picture.pixels.blend = blend;
    ColorHistogram histogram(10);
    CountColors(picture.pixels, mask, 0, 1, filter, histogram, blend);
    IndexedPalette palette;
    MakeExactPalette(histogram, {}, palette);
    return ColorsOf(palette);
  };
  EXPECT_THAT(count(false, nullptr), ElementsAre(kBlue, kWhite));
  // Red at 51 / 255 over white gives 255 * 4 / 5 = 204 in green and blue. The pixel of opacity 0
  // adds no white here.
  EXPECT_THAT(count(true, nullptr), ElementsAre(kBlue, Color{255, 204, 204}));
  const ColorHistogram blue = Picture({kBlue}).Count();
  EXPECT_THAT(count(true, &blue), ElementsAre(kBlue));
}

TEST(IndexedColor, ExactPalettesHold256Colours) {
  IndexedPalette palette;
  // A palette of 257 colours does not fit and is reported as -1. So is a picture of 20 colours
  // whose histogram holds just 10, because merged cells no longer know the exact colours.
  for (const auto& [colors, capacity, count] : {std::array{256, 1000, 256}, {257, 1000, -1}, {20, 10, -1}}) {
    MakeExactPalette(Picture(RandomColors(size_t(colors))).Count(capacity), {}, palette);
    EXPECT_EQ(palette.count, count);
  }
}

TEST(IndexedColor, AdaptivePalettesFindTheClusters) {
  IndexedPalette palette;
  // The pinned black stays first, and a limit of 999 adds no more entries than there are colours.
  MakeAdaptivePalette(Picture({kRed, kWhite, kBlue}).Count(), PaletteOf({kBlack}), palette, 999, false);
  EXPECT_THAT(ColorsOf(palette), ElementsAre(kBlack, kBlue, kRed, kWhite));
  // Two entries for four colours become the means of the close pairs: (200 + 220) / 2 = 210 and
  // (10 + 20) / 2 = 15.
  MakeAdaptivePalette(Picture({{10, 0, 0}, {20, 0, 0}, {0, 0, 200}, {0, 0, 220}}).Count(), {}, palette, 2, true);
  EXPECT_THAT(ColorsOf(palette), ElementsAre(Color{0, 0, 210}, Color{15, 0, 0}));

  // The box of black gives a colour that the pinned one leaves without pixels, so it takes a part of the others.
  const std::vector<Color> blues = {kBlack, {0, 0, 130}, {0, 0, 130}, {0, 0, 250}};
  MakeAdaptivePalette(Picture(blues).Count(), PaletteOf({kBlack}), palette, 3, false);
  EXPECT_THAT(ColorsOf(palette), ElementsAre(kBlack, blues[3], blues[1]));

  // Without any pixels the pinned colours are the whole palette.
  MakeAdaptivePalette(ColorHistogram(9), PaletteOf({kRed}), palette, 5, false);
  EXPECT_THAT(ColorsOf(palette), ElementsAre(kRed));
}

TEST(IndexedColor, ProminentColoursComeByRank) {
  std::vector<Color> colors = RandomColors(60);
  for (const auto& [count, color] :
       {std::pair{30, Color{1, 2, 3}}, {2, {51, 0, 0}}, {3, {200, 2, 3}}, {2, {7, 7, 7}}, {3, kRed}}) {
    colors.insert(colors.end(), size_t(count), color);
  }
  ColorHistogram histogram = Picture(colors).Count();
  IndexedPalette palette = PaletteOf({kRed});
  AddProminentColors(histogram, palette, 9, 256);
  // Rank is not the pixel count alone: {51, 0, 0} with two pixels precedes {200, 2, 3} with three.
  // {7, 7, 7} is left out although it has two as well, being close to {1, 2, 3}, and so are the
  // single random colours. Red, already pinned, is not added again.
  EXPECT_THAT(ColorsOf(palette), ElementsAre(kRed, Color{1, 2, 3}, Color{51, 0, 0}, Color{200, 2, 3}));
}

TEST(IndexedColor, TreesFindWhatThePlainSearchFinds) {
  // The range of 12 crowds the palette, so that many distances tie and both searches must settle
  // ties alike. The colours looked up reach to twice the range, beyond the palette's own corner of
  // the cube.
  for (const unsigned range : {256, 12}) {
    IndexedPalette palette = PaletteOf(RandomColors(256, range));
    palette.transparent_index = 3;
    // A small capacity cuts the tree short, down to one node, and must cost speed only, not change
    // an answer.
    for (const int32_t capacity : {1, 100, 600, 20000}) {
      PaletteTree tree{capacity};
      BuildPaletteTree(palette, tree);
      EXPECT_LE(std::ssize(tree.nodes), capacity);
      for (const Color& color : RandomColors(3000, std::min(2 * range, 256u))) {
        ASSERT_EQ(TreeLookup(palette, &tree, color), NearestColorSearch(palette, color));
      }
    }
  }
}

TEST(IndexedColor, EveryDitherKeepsTheMeanGrey) {
  const Picture gray(std::vector<Color>(64, {64, 64, 64}), 64);
  const IndexedPalette palette = PaletteOf({kWhite, kBlack});
  std::vector<uint8_t> indexes(64 * 64);
  const IndexPlane plane{indexes.data(), 64, -3, -3};
  // White is index 0, so its share of the 4096 pixels times 255 is the mean. The lambda reads the
  // plane afresh after each mapping.
  const auto mean = [&] { return double(std::ranges::count(indexes, 0)) * 255 / 4096; };
  MapToPalette(gray.pixels, plane, palette, nullptr);
  // Without dither 64 is nearer to black everywhere, so no white appears.
  EXPECT_EQ(mean(), 0);
  MapToPaletteDiffusion(gray.pixels, plane, palette, nullptr, std::vector<int16_t>(6 * 66).data(), true, 100);
  EXPECT_NEAR(mean(), 64, 3);
  for (const bool uniform : {false, true}) {
    for (const auto map : {MapToPaletteOrdered, MapToPaletteNoise}) {
      map(gray.pixels, plane, uniform, palette, nullptr);
      // The tolerance is 5 for uniform dither and 17 otherwise.
      EXPECT_NEAR(mean(), 64, 17 - 12 * uniform);
    }
  }
}

TEST(IndexedColor, CubesAndTransparencyHaveTheirIndexes) {
  Picture picture({kWhite, kBlack, kBlue, kBlue});
  const uint8_t alpha[] = {255, 255, 255, 0}, threshold = 255;
  picture.pixels.alpha = alpha;
  const auto map = [&](int32_t count, int32_t transparent_index) {
    std::vector<uint8_t> indexes(4, 99);
    // Only the count and the transparent index are set, and the cube follows from the count.
    MapToPalettePattern(picture.pixels, {indexes.data()}, true,
                        {.count = count, .transparent_index = transparent_index}, nullptr, {&threshold, 1, 1, 1});
    return indexes;
  };
  // White comes first and black last: blue is 36 * 5 + 6 * 5 + 0 = 210. The unseen last pixel
  // becomes white when there is no transparent index.
  EXPECT_THAT(map(216, -1), ElementsAre(0, 215, 210, 0));
  // With 256 entries black moves to the last one, while blue keeps its place in the cube.
  EXPECT_THAT(map(256, -1), ElementsAre(0, 255, 210, 0));
  // Eight colours in a cube of two levels put blue at 4 + 2 = 6, and the ninth entry is the
  // transparent one.
  EXPECT_THAT(map(9, 8), ElementsAre(0, 7, 6, 8));
  // No cube belongs to this count, so the indexes stay untouched.
  EXPECT_THAT(map(100, -1), testing::Each(99));
}

}  // namespace

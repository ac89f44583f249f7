#include "optimise/palette/octree_palette.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <cmath>
#include <random>

#include "optimise/palette/nearest_color_cache.h"
#include "optimise/palette/palette_refinement.h"

namespace {

CHistogram Count(const std::vector<NativeQuad>& pixels) {
  CHistogram histogram(MatteSpec::Make({}, TransparencyMode::kTransparent, false));
  histogram.AddPixels(pixels, nullptr);
  return histogram;
}

// Two soft hills of colour, as of a face before the sky.
std::vector<NativeQuad> MakePhoto() {
  std::mt19937 random(1);
  const auto around = [&](int middle, int width) {
    int sum = 0;
    for (int i = 0; i < 4; ++i) sum += int(random() % unsigned(width));
    return uint8_t(middle + sum / 2 - width);
  };
  std::vector<NativeQuad> pixels;
  for (int i = 0; i < 60000; ++i) {
    pixels.push_back(i % 3 ? NativeQuad{around(200, 50), around(150, 40), around(90, 60), 255}
                           : NativeQuad{around(90, 30), around(120, 50), around(190, 50), 255});
  }
  return pixels;
}

double MeanError(const ColorTable& table, const std::vector<NativeQuad>& pixels) {
  const CNearestColorCache search(table);
  double sum = 0;
  for (const NativeQuad pixel : pixels) {
    const NativeQuad entry = table.GetColor(search.FindNearestIndex(pixel));
    sum += std::pow(pixel.red - entry.red, 2) + std::pow(pixel.green - entry.green, 2) +
           std::pow(pixel.blue - entry.blue, 2);
  }
  return std::sqrt(sum / double(pixels.size()));
}

TEST(OctreePalette, KeepsEveryColorWhenThereIsRoom) {
  std::vector<NativeQuad> pixels;
  for (int i = 0; i < 200; ++i) pixels.push_back({uint8_t(i * 7), uint8_t(i), uint8_t(i * 31), 255});
  const ColorTable table = AdaptiveCLUT::GenerateWithOctree(Count(pixels), 256, true, {});
  EXPECT_TRUE(table.IsExact());
  EXPECT_THAT(table.GetColors(), testing::UnorderedElementsAreArray(pixels));
  EXPECT_EQ(JQM::RefineWithJQM(table, Count(pixels), true), table);
}

TEST(OctreePalette, RefinementComesNearerToAPhoto) {
  const std::vector<NativeQuad> pixels = MakePhoto();
  const CHistogram histogram = Count(pixels);
  for (int count : {16, 256}) {
    const ColorTable first = AdaptiveCLUT::GenerateWithOctree(histogram, count, true, {});
    const ColorTable refined = JQM::RefineWithJQM(first, histogram, true);
    EXPECT_EQ(refined.GetCount(), count);
    EXPECT_LT(MeanError(refined, pixels), MeanError(first, pixels));
  }
}

TEST(OctreePalette, RefinementTakesEntriesToWhereTheyAreMissed) {
  const std::vector<NativeQuad> pixels = {{0, 0, 0, 255}, {0, 0, 250, 255}, {0, 250, 0, 255}, {250, 0, 0, 255}};
  const ColorTable crowded{{0, 0, 0, 255}, {1, 0, 0, 255}, {2, 0, 0, 255}, {3, 0, 0, 255}};
  EXPECT_THAT(JQM::RefineWithJQM(crowded, Count(pixels), true).GetColors(), testing::UnorderedElementsAreArray(pixels));
}

TEST(OctreePalette, RefinementSavesASmallPatchThatStandsOut) {
  constexpr NativeQuad kDark{100, 100, 100, 255}, kLight{120, 120, 120, 255}, kPatch{0, 0, 250, 255};
  for (const size_t dark : {800, 1000}) {  // with less of it, its entry can go to the patch itself
    std::vector<NativeQuad> pixels(dark, kDark);
    pixels.resize(dark + 1000, kLight);
    pixels.resize(dark + 1040, kPatch);
    EXPECT_THAT(JQM::RefineWithJQM({kDark, kLight}, Count(pixels), true).GetColors(), testing::Contains(kPatch));
  }
}

TEST(OctreePalette, OfATransparentPictureHasOneEntry) {
  const ColorTable table = AdaptiveCLUT::GenerateWithOctree(Count({{}, {}}), 256, true, {});
  EXPECT_THAT(table.GetColors(), testing::ElementsAre(NativeQuad{}));
  EXPECT_EQ(table.GetWeight(0), 2u);
}

TEST(OctreePalette, AnimationsGiveUpNoneOfAFewColorsForATransparentEntry) {
  const std::vector<NativeQuad> pixels = {{0, 0, 0, 255}, {0, 0, 250, 255}, {0, 250, 0, 255}, {250, 0, 0, 255}};
  CHistogram histogram(MatteSpec::Make({}, TransparencyMode::kRedundantPixels, false));
  histogram.AddPixels(pixels, nullptr);
  const auto count_opaque = [&](int count) {
    const ColorTable table = AdaptiveCLUT::GenerateWithOctree(histogram, count, true, {});
    return std::ranges::count(table.GetColors(), 255, &NativeQuad::alpha);
  };
  EXPECT_EQ(count_opaque(2), 2);
  EXPECT_EQ(count_opaque(3), 2);
  EXPECT_EQ(count_opaque(4), 4);
  for (int count : {4, 5}) EXPECT_EQ(AdaptiveCLUT::GenerateWithOctree(histogram, count, true, {}).GetCount(), 5);
}

// More pinned colours than the table has room for: the most important ones, which stand last, survive the refinement.
TEST(OctreePalette, KeepsPinnedColors) {
  std::vector<NativeQuad> pixels = MakePhoto();
  pixels.push_back({});
  const CHistogram histogram = Count(pixels);
  ColorTable pinned;
  for (int i = 0; i < 12; ++i) pinned.Append({uint8_t(i), 20, 20, 255}, 1);
  pinned.SetPinnedCount(12);

  ColorTable table = AdaptiveCLUT::GenerateWithOctree(histogram, 8, true, pinned);
  EXPECT_FALSE(table.IsExact());
  table = JQM::RefineWithJQM(table, histogram, true);
  ASSERT_EQ(table.GetCount(), 8);
  EXPECT_EQ(table.GetPinnedCount(), 7);
  for (int i = 0; i < 7; ++i) EXPECT_EQ(table.GetColor(i), pinned.GetColor(i + 5));
  EXPECT_EQ(table.GetColor(7).alpha, 0);
}

}  // namespace

/*
 * Tests the counting of colours from which a palette is made. MatteSpec first settles each pixel
 * as opaque or transparent, then CHistogram counts the settled colours, or CPopularColorFinder
 * counts only colours that it has reason to look for. Small cases pass pixels directly with
 * AddPixels, larger ones use AddImage, which may share the work among threads and must still give
 * the same counts.
 */
#include "optimise/palette/color_histogram.h"

#include <gmock/gmock.h>

#include "foundation/parallel.h"
#include "imaging/pixels/colors/rgb_color_space.h"
#include "optimise/palette/popular_color_finder.h"

using Tamarind::Channel;
using Tamarind::ImageTileArray;
using testing::ElementsAre;
using testing::Field;

namespace {

constexpr NativeQuad kRed{0, 0, 255, 255};
constexpr NativeQuad kGreen{0, 255, 0, 255};
constexpr NativeQuad kWhite{255, 255, 255, 255};

// With false as the last argument, a threshold decides on transparency: alpha 100 falls below it
// and 128 does not.
const MatteSpec kKeepTransparent = MatteSpec::Make({}, TransparencyMode::kTransparent, false);

CHistogram Count(const std::vector<NativeQuad>& pixels, const uint8_t* weights = nullptr) {
  CHistogram histogram(kKeepTransparent);
  histogram.AddPixels(pixels, weights);
  return histogram;
}

TEST(MatteSpec, SettlesEveryPixel) {
  const NativeQuad faint{0, 0, 255, 1}, half{0, 0, 255, 128}, weak{0, 0, 255, 100};
  // Half red over white keeps 255 * (1 - 128 / 255) = 127 of green and blue. With no transparency
  // and no matte, the faint pixel becomes pure white; blending it would leave 254. If transparency
  // is dithered later, even alpha 1 gives the full colour, because the dither decides about alpha.
  const struct {
    const char* what;
    MatteSpec matte;
    NativeQuad pixel;
    NativeQuad expected;
  } cases[] = {
      {"opaque", MatteSpec::Make(kWhite, TransparencyMode::kTransparent, false), kRed, kRed},
      {"below the threshold", kKeepTransparent, weak, {}},
      {"above it", kKeepTransparent, half, kRed},
      {"dithered later", MatteSpec::Make({}, TransparencyMode::kTransparent, true), faint, kRed},
      {"over the matte", MatteSpec::Make(kWhite, TransparencyMode::kTransparent, false), half, {127, 127, 255, 255}},
      {"no transparency, no matte", MatteSpec::Make({}, TransparencyMode::kNone, false), faint, kWhite},
      {"transparent over the matte", MatteSpec::Make(kGreen, TransparencyMode::kNone, false), {}, kGreen},
  };
  for (const auto& [what, matte, pixel, expected] : cases) EXPECT_EQ(matte.Apply(pixel), expected) << what;
}

TEST(MatteSpec, LaysPicturesOverAColor) {
  const GRect bounds{5, 5, 9, 8};
  const ImageTileArray clear(bounds, Tamarind::RGBColorSpace::Instance(), 0, 0, true);
  ImageTileArray result(Tamarind::RGBColorSpace::Instance());
  MatteOverColor(result, clear, bounds, kGreen);
  EXPECT_TRUE(result.IsOpaque());
  NativeQuad pixel;
  // Reads the last pixel, at the lower right corner, because the right and bottom edges of a
  // rectangle lie outside it.
  result.ReadInterleaved({8, 7, 9, 8}, &pixel, 4);
  EXPECT_EQ(pixel, kGreen);
}

TEST(Histogram, WeighsPixels) {
  const std::vector<NativeQuad> pixels{kRed, kGreen, {0, 0, 0, 100}, {0, 0, 255, 200}};
  // A pixel counts its weight plus one, so weight 0 still counts once. The four pixels add 1, 256,
  // 10 and 5, which makes 272.
  const uint8_t weights[] = {0, 255, 9, 4};
  const CHistogram histogram = Count(pixels, weights);
  // Green leads with 256. Red gets 1 from the opaque pixel and 5 from the one with alpha 200,
  // which is above the threshold, so 6.
  EXPECT_THAT(histogram.GetTopColors(16), ElementsAre(Field(&ColorCount::color, kGreen), Field(&ColorCount::count, 6)));
  EXPECT_EQ(histogram.GetTotalCount(), 272u);
  EXPECT_EQ(histogram.GetTransparentCount(), 10u);
  // Both pixels with an alpha between 0 and 255 count here, 10 + 5, though one of them ended up
  // transparent.
  EXPECT_EQ(histogram.GetPartialAlphaCount(), 15u);
}

TEST(Histogram, CountsTooManyColorsLessPrecisely) {
  std::vector<NativeQuad> pixels;
  // Gives 7000 different colours, with green rising from 0 to 83. That is enough to make the
  // histogram merge similar colours.
  for (int i = 0; i < 7000; ++i) pixels.push_back({uint8_t(i % 84), uint8_t(i / 84), 40, 255});
  const CHistogram histogram = Count(pixels);
  EXPECT_EQ(histogram.GetPrecision(), 2);
  EXPECT_EQ(histogram.GetTotalCount(), 7000u);
  uint64_t count = 0, green = 0;
  for (const ColorCount& color : histogram.GetColors()) {
    count += color.count;
    green += color.color.green * color.count;
  }
  EXPECT_EQ(count, 7000u);
  // The mean of i / 84 over the 7000 pixels is about 41.17. Merged colours must keep it, which
  // they would not if they stood for one edge of their range.
  EXPECT_NEAR(double(green) / 7000, 41.2, 0.6) << "each stands for the mean of its pixels";
}

// Large enough for several bands, with more colours than can be counted precisely.
TEST(Histogram, IsTheSameForAnyNumberOfThreads) {
  const GRect bounds = GRect::FromSize(700, 900);
  std::vector<NativeQuad> pixels(size_t(bounds.Area()));
  // The multiplier is odd, so the lower 24 bits differ for each of the 630,000 pixels, while the
  // product scatters neighbours over the whole range of colours.
  for (size_t i = 0; i < pixels.size(); ++i) pixels[i] = NativeQuad::FromNumber(uint32_t(i * 2654435761u) | 0xFF000000);
  ImageTileArray image(bounds, Tamarind::RGBColorSpace::Instance(), 0, 0, true);
  image.WriteInterleaved(bounds, pixels.data(), bounds.Width() * 4);

  const auto count = [&](int threads) {
    SetParallelThreads(threads);
    CHistogram histogram(kKeepTransparent);
    histogram.AddImage(image, bounds);
    SetParallelThreads(0);
    return histogram;
  };
  // Turns the colours into pairs that can be compared, in the order the histogram gives them, so a
  // different order would fail as well.
  const auto as_numbers = [](const CHistogram& histogram) {
    std::vector<std::pair<uint32_t, uint64_t>> colors;
    for (const auto& [color, amount] : histogram.GetColors()) colors.emplace_back(color.ToNumber(), amount);
    return colors;
  };
  const CHistogram alone = count(1);
  EXPECT_EQ(alone.GetTotalCount(), pixels.size());
  EXPECT_EQ(as_numbers(alone), as_numbers(count(4)));
}

TEST(PopularColorFinder, FindsTheTrueColors) {
  // The channels of web are multiples of 51, which lets the finder know it without a candidate.
  // The other colour is the most frequent but neither of these, so it must not be reported.
  const NativeQuad web{51, 102, 204, 255}, similar{48, 100, 200, 255}, other{90, 90, 90, 255};
  const NativeQuad candidates[] = {similar};
  CPopularColorFinder finder(kKeepTransparent, 8, candidates);
  finder.AddPixels(std::vector{web, web, similar, other, other, other}, nullptr);
  // Ordered by count, two against one. The similar colour is only a few levels away and must not
  // be merged into web.
  EXPECT_THAT(finder.GetTopColors(16), ElementsAre(Field(&ColorCount::color, web), Field(&ColorCount::color, similar)));
}

TEST(PopularColorFinder, CountsAllBandsOfALargePicture) {
  const GRect bounds = {0, 0, 1024, 1100};
  Tamarind::ImageTileArray image(bounds, Tamarind::RGBColorSpace::Instance(), 48, 255, true);
  image.GetChannel(0).FillRect({0, 500, 1024, 1100}, 51);  // the second colour of the first band, but the first of all
  const NativeQuad gray{48, 48, 48, 255}, reddish{.blue = 48, .green = 48, .red = 51, .alpha = 255};
  CPopularColorFinder finder(kKeepTransparent, 8, std::vector{gray, reddish});
  finder.AddImage(image, bounds);
  // Over the whole picture, reddish has 600 rows and gray 500, so the order must come from the sum
  // of the bands.
  EXPECT_THAT(finder.GetTopColors(16),
              ElementsAre(Field(&ColorCount::color, reddish), Field(&ColorCount::color, gray)));
}

}  // namespace

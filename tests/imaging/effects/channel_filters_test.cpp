#include <gmock/gmock.h>

#include <algorithm>
#include <numeric>
#include <random>

#include "foundation/regions/rect_fitting.h"
#include "framework/core/progress_scope.h"
#include "imaging/effects/channel_morphology.h"
#include "imaging/effects/combine_channels.h"
#include "imaging/effects/edge_level.h"
#include "imaging/effects/gaussian_blur.h"
#include "imaging/effects/image_blur.h"
#include "imaging/effects/range_tables.h"
#include "imaging/effects/unsharp_mask.h"
#include "imaging/pixels/colors/rgb_color_space.h"

namespace {

using namespace Tamarind;
using testing::Each;
using testing::ElementsAre;

constexpr GRect kTall{-4, -3, 16, 140};  // more than one band

template <class Level>
Channel Paint(const GRect& bounds, Level level) {
  Channel channel(bounds);
  for (int32_t y = bounds.top; y < bounds.bottom; ++y) {
    for (int32_t x = bounds.left; x < bounds.right; ++x) channel.SetPixel({x, y}, static_cast<uint8_t>(level(x, y)));
  }
  return channel;
}

Channel Speckles() {
  return Paint(kTall, [random = std::minstd_rand()](int, int) mutable { return random(); });
}

int At(const Channel& channel, int x, int y) { return channel.GetPixel({x, y}, EdgeMode::kDefault); }

std::vector<int> RowOf(const Channel& channel, int left, int right, int y = 0) {
  std::vector<int> row;
  for (int x = left; x < right; ++x) row.push_back(At(channel, x, y));
  return row;
}

// The pixel of this share of the ranks among `weigh(level, steps)` of a square around each pixel; negative ones don't
// count.
template <class Weigh>
Channel PickFromWindows(const Channel& source, const GRect& area, int radius, double share, Weigh weigh) {
  return Paint(area, [&](int x, int y) {
    std::vector<int> levels;
    for (int dy = -radius; dy <= radius; ++dy) {
      for (int dx = -radius; dx <= radius; ++dx) {
        const int level = weigh(At(source, x + dx, y + dy), std::abs(dx) + std::abs(dy));
        if (level >= 0) levels.push_back(level);
      }
    }
    std::ranges::sort(levels);
    return levels[size_t(share * double(levels.size() - 1))];
  });
}

TEST(ChannelMorphology, AgreesWithPlainWindows) {
  const Channel source = Speckles();
  const auto as_it_is = [](int level, int) { return level; };
  for (const int16_t radius : {1, 2, 5}) {
    Channel spread = source, choked = source, median = source, faded = source;
    constexpr GRect kClip{0, -100, 100, 141};
    SpreadChannel(spread, kTall, radius, kClip);
    EXPECT_EQ(spread, PickFromWindows(source, GrownBy(kTall, radius).Intersection(kClip), radius, 1, as_it_is));
    ChokeChannel(choked, GrownBy(kTall, radius), radius);
    EXPECT_EQ(choked, PickFromWindows(source, kTall, radius, 0,
                                      [=](int level, int steps) { return steps <= radius ? level : -1; }));
    MedianChannel(median, kTall, radius);
    EXPECT_EQ(median, PickFromWindows(source, kTall, radius, 0.5, as_it_is));
    const int decay = 255 / radius;
    DecaySpreadChannel(faded, kTall, uint8_t(decay));
    EXPECT_EQ(faded, PickFromWindows(source, GrownBy(kTall, radius), radius, 1,
                                     [=](int level, int steps) { return level - decay * steps; }));
  }
}

TEST(ChannelMorphology, TakesExtremeArguments) {
  const Channel flat({-200, -200, 200, 200}, 77);
  Channel channel = flat;
  DecaySpreadChannel(channel, kTall, 0);
  EdgeBandChannel(channel, kTall, 0);
  StrokeChannel(channel, kTall, 0, ChannelStrokePosition::kCentre);
  EXPECT_EQ(channel, flat);
  MedianChannel(channel, {0, 0, 2, 2}, 128);
  EXPECT_EQ(channel, Channel({0, 0, 2, 2}, 77));
  ChokeChannel(channel, channel.GetBounds(), INT32_MAX);
  EXPECT_TRUE(channel.IsEmpty());
}

TEST(StrokeChannel, RingsADisc) {
  constexpr GRect kRect{-4, -4, 5, 5};
  const struct {
    int32_t width;
    ChannelStrokePosition position;
    int32_t grown;
    std::vector<int> from_the_middle;
  } cases[] = {
      {2, ChannelStrokePosition::kInside, 0, {0, 0, 0, 255, 255, 0, 0, 0}},
      {2, ChannelStrokePosition::kOutside, 2, {0, 0, 0, 0, 0, 255, 255, 0}},
      {3, ChannelStrokePosition::kCentre, 1, {0, 0, 0, 255, 255, 255, 0, 0}},
      {5, ChannelStrokePosition::kInside, 0, {255, 255, 255, 255, 255, 0, 0, 0}},
  };
  for (const auto& [width, position, grown, from_the_middle] : cases) {
    Channel disc = Paint(GrownBy(kRect, 1), [](int x, int y) { return x * x + y * y <= 16 ? 255 : 0; });
    LProgressScope progress;
    EXPECT_EQ(StrokeChannel(disc, kRect, width, position, &progress), GrownBy(kRect, grown));
    EXPECT_EQ(disc.GetBounds(), GrownBy(kRect, grown));
    EXPECT_EQ(RowOf(disc, 0, 8), from_the_middle) << width;
    EXPECT_EQ(progress.GetProgress(), 1);
  }
}

TEST(EdgeBandChannel, MarksOneSideOrBoth) {
  const auto band = [](int16_t width) {
    Channel channel({0, -9, 20, 9}, 128);
    EdgeBandChannel(channel, channel.GetBounds(), width);
    return RowOf(channel, -3, 3);
  };
  EXPECT_THAT(band(1), ElementsAre(0, 0, 127, 255, 127, 0));
  EXPECT_THAT(band(4), ElementsAre(127, 191, 255, 255, 191, 127));
}

TEST(BlurChannel, SpreadsBeyondTheRectangle) {
  for (const double sigma : {0.0, 1.0, 4.0, 1e300}) {
    const std::vector<int32_t> weights = BuildFineGaussianWeights(sigma);
    EXPECT_EQ(std::accumulate(weights.begin(), weights.end(), 0), 1024);
    EXPECT_TRUE(weights.size() <= 501 && weights.front() > 0 &&
                std::equal(weights.begin(), weights.end(), weights.rbegin()));
  }
  EXPECT_THAT(PlanBoxPasses(6, true), ElementsAre(6, 5, 5, 2));

  const auto blurred_dot = [](double sigma) {
    Channel channel({-20, -20, 20, 20});
    channel.SetPixel({0, 0}, 255);
    channel.SetPixel({19, 0}, 255);  // out of reach
    BlurChannel(channel, {0, 0, 1, 1}, sigma);
    EXPECT_EQ(At(channel, 19, 0), 255);
    return RowOf(channel, -1, 5);
  };
  EXPECT_THAT(blurred_dot(1), ElementsAre(23, 36, 23, 7, 1, 0));
  EXPECT_THAT(blurred_dot(4), Each(testing::AllOf(testing::Ge(1), testing::Le(3))));
}

TEST(ChannelRegions, HoldThePixelsAboveTheLevel) {
  const Channel channel = Speckles();
  constexpr GRect kRect{-9, 0, 12, 20};
  const GRegion region = MakeRegionAboveLevel(channel, kRect, 100);
  EXPECT_EQ(Paint(kTall,
                  [&](int x, int y) {
                    return region.Contains(GPoint{x, y});
                  }),
            Paint(kTall, [&](int x, int y) {
              return kRect.Contains(GPoint{x, y}) && At(channel, x, y) > 100;
            }));
}

TEST(RangeTables, CoverTheSamplesWithoutOutliers) {
  LevelHistogram histogram{};
  EXPECT_THAT(BuildRangeTable(histogram, 0, 255, 0, false), Each(127));
  histogram[100] = histogram[101] = 1u << 31;  // their sum needs 33 bits
  histogram[5] = 1000;
  const auto probe = [&](double fraction, bool use_ramp) {
    const RangeTable table = BuildRangeTable(histogram, 10, 255, fraction, use_ramp);
    return std::vector<int>{table[5], table[89], table[90], table[111], table[112]};
  };
  EXPECT_THAT(probe(0, false), ElementsAre(127, 127, 127, 127, 0));
  EXPECT_THAT(probe(0.1, false), ElementsAre(0, 0, 127, 127, 0));
  EXPECT_THAT(probe(0.1, true), ElementsAre(84, 126, 127, 127, 126));
  EXPECT_THAT(probe(2, false), Each(0));
  EXPECT_THAT(probe(-1, false), Each(127));
}

TEST(RangeTables, MaskColoursAndTheirDifferences) {
  ColourRangeHistograms histograms{};
  const int levels[] = {90, 50, 30, 148, 138, 98};
  for (size_t i = 0; i < 6; ++i) histograms[i][levels[i]] = 1;
  const uint8_t pixels[] = {30, 50, 90, 0, 40, 60, 100, 9, 41, 61, 101, 0, 20, 50, 100, 0};
  uint8_t mask[4];
  ApplyColourRangeTables({pixels, 16}, {mask, 4}, 1, 4, BuildColourRangeTables(histograms, 10, 0, false));
  EXPECT_THAT(mask, ElementsAre(127, 127, 0, 0));
}

TEST(MeasureEdgeLevel, CountsAndMarksThePixelsOutside) {
  const struct {
    int32_t width;
    std::vector<int> before, after;
    int32_t level;
  } cases[] = {
      {3, {0, 127, 9}, {0, 127, 9}, 64},
      {3, {255, 0, 0}, {255, 128, 0}, 0},
      {4, {41, 200, 10, 128}, {169, 200, 138, 128}, 20},  // 10 counts twice
      {2, {255, 10, 20, 31}, {255, 138, 148, 159}, 20},   // 31 lies beside a marked one
  };
  for (const auto& row : cases) {
    const GRect bounds = GRect::FromSize(row.width, int32_t(row.before.size()) / row.width);
    Channel channel = Paint(bounds, [&](int x, int y) { return row.before[y * row.width + x]; });
    EXPECT_EQ(MeasureEdgeLevel(channel, bounds), row.level);
    EXPECT_EQ(channel, Paint(bounds, [&](int x, int y) { return row.after[y * row.width + x]; }));
  }
}

TEST(UnsharpMask, ScalesDifferences) {
  const struct {
    int32_t amount, threshold, difference, change;
  } cases[] = {{50, 0, 1, 1},      {50, 0, -1, 0},   {50, 0, -3, -1}, {100, 10, 10, 0},
               {100, 10, -15, -5}, {900, -4, 2, 10}, {-5, 0, 200, 2}};
  for (const auto& [amount, threshold, difference, change] : cases)
    EXPECT_EQ(MakeUnsharpTable(amount, threshold)[difference + 255], change) << amount << " " << difference;
}

TEST(UnsharpMask, MovesAwayFromTheBlurInsideTheRectangle) {
  ImageTileArray picture(kTall, RGBColorSpace::Instance(), 90, 255, false);
  picture.SetChannel(Speckles(), 2);
  constexpr GRect kRect{0, 0, 10, 135};
  const ImageTileArray blurred = BlurImageTileArray(picture, 1, kRect);
  ImageTileArray expected = picture;
  expected.SetChannel(Paint(kTall,
                            [&](int x, int y) {
                              const int old = At(picture.GetChannel(2), x, y);
                              return std::clamp(2 * old - At(blurred.GetChannel(2), x, y), 0, 255);
                            }),
                      2);
  EXPECT_EQ(UnsharpMask(picture, {.amount = 100}, kRect), expected);
}

TEST(UnsharpMask, IgnoresInvisibleColours) {
  ImageTileArray picture({0, 0, 4, 1}, RGBColorSpace::Instance(), 0, 0, true);
  picture.FillRect({0, 0, 2, 1}, 100, 40);
  const ImageTileArray sharp = UnsharpMask(picture, {.amount = 500}, picture.GetBounds());
  EXPECT_THAT(RowOf(sharp.GetChannel(0), 0, 4), Each(100));
  EXPECT_EQ(sharp.GetChannel(kAlphaChannel), picture.GetChannel(kAlphaChannel));
}

}  // namespace

/*
 * Checks the passes and gradient tables that put the colour and coverage of effects into pixels. A
 * pass is built around a scratch tile or a channel, run over a small rectangle and judged by
 * single pixels. The gradient tests go through MapLevel, which turns a level into the pixel the
 * tables give for it.
 */
#include <gmock/gmock.h>

#include "framework/core/progress_scope.h"
#include "imaging/effects/drawing/effect_fills.h"
#include "tests/imaging/effects/sample_buffers.h"
#include "tests/imaging/sample_layers.h"

using namespace Tamarind;

namespace {

constexpr GRect kLevels{0, 0, 256, 1};

// Column x of the ramp holds level x, so the level to look up is also the column to read back.
Pixel MapLevel(const GradientTables& tables, int level) {
  StScratchImageTile tile(kLevels, RGBColorSpace::Instance(), true);
  tables.FillFromTables(tile, Draw<uint8_t>(kLevels, [](int x, int) { return x; }));
  return PixelAt(ImageTileArray(tile), {level, 0});
}

TEST(EffectPasses, OpacityZeroPaintsNothingButReports) {
  StScratchImageTile tile(kLevels, RGBColorSpace::Instance(), true);
  tile.Clear();
  LProgressScope progress;
  ApplyFXProc pass(tile, Color(), {BlendMode::kNormal, 0}, &progress);
  FillRectWithProc(pass, kLevels);
  EXPECT_EQ(PixelAt(ImageTileArray(tile), {9, 0}), kNothing);
  EXPECT_EQ(progress.GetProgress(), 1);
}

TEST(EffectPasses, BlendingUnitesCoverageFromAThreshold) {
  // Coverages unite as a + b - a * b / 255, so 128 and 128 give 192. An added 127 is below the
  // threshold of 128 and changes nothing, while 128 itself counts.
  const struct {
    uint8_t old, added, threshold, united;
  } kCases[] = {{0, 77, 0, 77}, {255, 77, 0, 255}, {128, 128, 128, 192}, {128, 127, 128, 128}};
  for (const auto& row : kCases) {
    Channel channel(kLevels, row.old);
    StScratchChannelBuffer mask({4, 0, 8, 1});
    mask.SetConstant(row.added);
    BlendFXProc(channel, row.threshold, nullptr).ProcessTile(mask);
    EXPECT_EQ(channel.GetPixel({4, 0}), row.united);
    EXPECT_EQ(channel.GetPixel({3, 0}), row.old);
  }
}

TEST(GradientTables, APlainFadeNeedsNoOpacities) {
  const ColorSpace* space = RGBColorSpace::Instance();
  Gradient fade{Color(255, 0, 0)};
  EXPECT_FALSE(GradientTables(fade, space, {}).GetOpacityTable());
  EXPECT_TRUE(GradientTables(fade, space, {.reverse = true}).GetOpacityTable());
  const GradientTables kept(fade, space, {.keep_opacity_table = true});
  EXPECT_EQ(MapLevel(kept, 0), (Pixel{255, 0, 0, 0}));
  EXPECT_GT(MapLevel(kept, 255)[3], 250);
  fade.AddTransparencyStop({.location = 0.5, .opacity = 9});
  EXPECT_TRUE(GradientTables(fade, space, {}).GetOpacityTable());
}

TEST(GradientTables, SmoothsForFewSteps) {
  Gradient peak{Color(), Color()};
  peak.AddColorStop({.location = 0.6, .color = Color(255, 0, 0)});
  const GradientTables sharp(peak, RGBColorSpace::Instance(), {});
  GradientTables smooth = sharp;
  smooth.SmoothGradientTables(64);
  // With 64 steps a level becomes the mean of the entries from level - 4 to level + 3 that exist:
  // eight for 100, but 0 to 3 for level 0.
  for (const auto& [level, first, last] : {std::array{0, 0, 3}, {100, 96, 103}, {255, 251, 255}}) {
    int sum = 0;
    for (int i = first; i <= last; ++i) sum += MapLevel(sharp, i)[0];
    EXPECT_EQ(MapLevel(smooth, level)[0], sum / (last - first + 1)) << level;
  }
}

}  // namespace

#include <gtest/gtest.h>

#include <cmath>

#include "imaging/pixels/patterns/pattern_paint.h"
#include "imaging/pixels/tiles/channel_buffer.h"
#include "imaging/pixels/tiles/scratch_tile.h"
#include "tests/imaging/sample_pictures.h"

using namespace Tamarind;

namespace {

const ColorSpace* const kRGB = RGBColorSpace::Instance();

VDPattern MakePattern(const ImageTileArray& pixels) {
  VDPattern pattern;
  pattern.SetTile(pixels);
  return pattern;
}

ImageTileArray Paint(const VDPattern& pattern, const GRect& area, EffectsPoint origin, double scale) {
  StScratchImageTile tile(area, kRGB, true);
  FillTileWithPattern(pattern, tile, origin, scale);
  return ImageTileArray(tile);
}

TEST(Pattern, IsKnownByItsIdentifier) {
  const VDPattern pattern = MakePattern(MakePicture({0, 0, 2, 2}, 1)), twin = MakePattern(pattern.GetTile());
  VDPattern reference;
  reference.SetID(pattern.GetID());
  EXPECT_TRUE(pattern.IsEquivalent(twin));
  EXPECT_FALSE(pattern == twin);
  EXPECT_FALSE(pattern.IsEquivalent(reference));

  VDPattern repainted = pattern;
  repainted.SetTile(twin.GetTile());
  EXPECT_TRUE(repainted == pattern);
  repainted.SetTile(MakePicture({0, 0, 2, 2}, 2));
  EXPECT_FALSE(repainted.IsEquivalent(pattern));

  VDPatternList list;
  EXPECT_FALSE(AddPattern(list, reference));
  EXPECT_TRUE(AddPattern(list, pattern));
  EXPECT_FALSE(AddPattern(list, pattern));
  EXPECT_TRUE(*FindPattern(list, reference.GetID()) == pattern);
  EXPECT_EQ(FindPattern(list, twin.GetID()), nullptr);
}

TEST(PatternPaint, RepeatsFromTheRoundedOrigin) {
  const VDPattern pattern = MakePattern(MakePicture({10, 20, 15, 24}, 1));
  const auto period = ReadQuads(pattern.GetTile(), pattern.GetTile().GetBounds());
  for (const GRect& area : {GRect{-7, -6, 12, 9}, GRect{1, 2, 4, 4}}) {
    std::vector<NativeQuad> expected;
    for (int y = area.top; y < area.bottom; ++y) {
      for (int x = area.left; x < area.right; ++x)
        expected.push_back(period[size_t((y - 3 + 40) % 4 * 5 + (x + 3 + 50) % 5)]);
    }
    EXPECT_EQ(ReadQuads(Paint(pattern, area, {.x = -3.5, .y = 2.5}, 1), area), expected);
    EXPECT_EQ(ReadQuads(Paint(pattern, area, {.x = 0x1p61, .y = 3}, 1), area), expected);  // whole periods further
  }
}

TEST(PatternPaint, MixesNeighboursAcrossTheSeam) {
  ImageTileArray pixels({0, 0, 2, 2}, kRGB, 0, 0, false);
  pixels.GetChannel(0).SetPixel({0, 0}, 200);
  uint8_t painted[8];
  ChannelBuffer buffer({0, 2, 4, 4}, painted, 4);
  FillChannelFromPattern(MakePattern(pixels), buffer, 0, {}, 2);
  EXPECT_EQ(std::to_array(painted), (std::array<uint8_t, 8>{0, 0, 0, 0, 100, 50, 0, 50}));
  FillChannelFromPattern(MakePattern(pixels), buffer, kAlphaChannel, {}, 2);
  EXPECT_TRUE(buffer.IsConstant(255));
}

TEST(PatternPaint, MixesNoUnseenColoursIntoEdges) {
  ImageTileArray pixels({0, 0, 9, 9}, kRGB, 0, 0, true);
  pixels.FillRect({2, 2, 7, 7}, 200, 255);
  for (const NativeQuad& pixel : ReadQuads(Paint(MakePattern(pixels), {0, 0, 40, 40}, {}, 1.5), {0, 0, 40, 40}))
    EXPECT_EQ(pixel.red, pixel.alpha == 0 ? 0 : 200);
}

TEST(PatternPaint, ReachesSmallScalesByHalving) {
  const VDPattern pattern = MakePattern(MakePicture({0, 0, 5, 4}, 1));
  const VDPattern halved = MakePattern(Paint(pattern, {0, 0, 5, 2}, {}, 0.5));  // an odd side holds two copies
  const GRect area{-9, -9, 20, 20};
  for (const double scale : {0.25, 0.3})
    EXPECT_TRUE(Paint(pattern, area, {0.3, 1.6}, scale) == Paint(halved, area, {0.3, 1.6}, 2 * scale));
  EXPECT_THROW(Paint(pattern, area, {}, 0), NanoTrellis::AssertionFailedException);
}

TEST(PatternPaint, BlendsTheSameHoweverItIsCut) {
  const VDPattern pattern = MakePattern(MakePicture({0, 0, 150, 7}, 1));
  const GRect area{0, 0, 600, 500}, part{190, 150, 420, 333};
  const auto blend = [&](const GRect& rect) {
    StScratchImageTile tile(rect, kRGB, true);
    tile.Fill(90, 200);
    ApplyPattern(tile, BlendMode::kMultiply, 180, pattern, {3.2, -8.9}, 0.7);
    return ReadQuads(ImageTileArray(tile), part);
  };
  EXPECT_EQ(blend(area), blend(part));
}

TEST(PatternPaint, WeighsByAlphaOpacityAndMask) {
  const VDPattern pattern = MakePattern(ImageTileArray({0, 0, 3, 3}, kRGB, 0, 204, true));
  uint8_t weights[] = {0, 255};
  const ChannelBuffer mask({0, 0, 2, 1}, weights, 2);
  StScratchImageTile tile(mask.GetBounds(), kRGB, false);
  tile.Fill(100, 0);
  ApplyPattern(tile, BlendMode::kNormal, 128, pattern, {}, 1, &mask);
  EXPECT_EQ(tile.GetPlane(1)[0], 100);
  EXPECT_EQ(tile.GetPlane(1)[1], 60);
  EXPECT_EQ(pattern.GetWhiteMatteChannel().GetPixel({1, 1}), 51);
}

}  // namespace

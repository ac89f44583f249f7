// What the five colour spaces make of colours, and how they blend.
#include <gtest/gtest.h>

#include "imaging/pixels/tiles/channel_buffer.h"
#include "imaging/pixels/tiles/image_tile_array.h"
#include "imaging/pixels/tiles/scratch_tile.h"
#include "tests/imaging/color_spaces.h"

using namespace Tamarind;

namespace {

// Red has a brightness of 0.299 * 255 = 76 in the spaces that have channels. CMYK samples are
// stored inverted: 255 is no ink and 0 is full ink, so black is {255, 255, 255, 0}. In Lab the two
// colour channels are neutral at 128. Multichannel has no colour channels, so its lists are empty
// and its grey is white.
TEST(ColorSpaces, TurnColoursIntoTheirChannelsAndThoseIntoGrey) {
  const struct {
    const ColorSpace* space;
    Samples red, black, white;
    int gray_of_red;
  } cases[] = {
      {RGBSpace(), {255, 0, 0}, {0, 0, 0}, {255, 255, 255}, 76},
      {GraySpace(), {76}, {0}, {255}, 76},
      {CMYKSpace(), {255, 0, 0, 255}, {255, 255, 255, 0}, {255, 255, 255, 255}, 76},
      {LabSpace(), {76, 128, 128}, {0, 128, 128}, {255, 128, 128}, 76},
      {MultichannelSpace(), {}, {}, {}, 255},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(int(c.space->GetImageMode()));
    const PixelImageTile red(Color(255, 0, 0), c.space, true);
    EXPECT_EQ(SamplesOf(red), c.red);
    PixelImageTile black(c.space, true), white(c.space, true);
    c.space->GetBlackAndWhite(black, white);
    EXPECT_EQ(SamplesOf(black), c.black);
    EXPECT_EQ(SamplesOf(white), c.white);

    StScratchChannelBuffer gray(red.GetBounds());
    c.space->ExtractGray(red, gray);
    EXPECT_EQ(*gray.GetBase(), c.gray_of_red);
    c.space->ExtractGray(black, gray);
    EXPECT_EQ(*gray.GetBase(), c.black.empty() ? 255 : 0);

    EXPECT_EQ(c.space->GetChannelMatte(kAlphaChannel, MatteKind::kWhite), MatteKind::kNone);
    EXPECT_EQ(c.space->GetChannelMatte(0, MatteKind::kWhite), MatteKind::kWhite);
    // Channel 1 of Lab is a colour axis, whose empty value is the neutral middle and not white.
    EXPECT_EQ(c.space->GetChannelMatte(1, MatteKind::kWhite),
              c.space == LabSpace() ? MatteKind::kMiddle : MatteKind::kWhite);
  }
}

TEST(GrayColorSpace, ShowsColoursByTheirBrightness) {
  // Built without alpha, the array reads as opaque; the one gray value is repeated in the three
  // colour bytes.
  const ImageTileArray gray({0, 0, 1, 1}, GraySpace(), Color(255, 0, 0), 255, false);
  NativeQuad pixel;
  gray.ReadInterleaved({0, 0, 1, 1}, &pixel, 4);
  EXPECT_EQ(pixel, (NativeQuad{76, 76, 76, 255}));
}

TEST(GrayColorSpace, ShowsTheFirstChannelOfOtherPixels) {
  ImageTileArray pixels({0, 0, 2, 1}, RGBSpace(), 0, 127, true);
  // Only the first channel gets 90. Brightness would make that 0.299 * 90 = 27, so a result of 90
  // proves that the channel itself is copied.
  pixels.GetChannel(0).SetPixel({1, 0}, 90);
  // The tile is one pixel wider than the array; that third pixel must come out white with a mask
  // of 0.
  StScratchImageTile tile({0, 0, 3, 1}, GraySpace(), true);
  pixels.ReadTile(tile);
  const uint8_t *gray = tile.GetPlane(0), *mask = tile.GetMask();
  EXPECT_EQ((std::array{gray[0], gray[1], gray[2], mask[1], mask[2]}), (std::array<uint8_t, 5>{0, 90, 255, 127, 0}));
}

TEST(MultichannelColorSpace, AnArrayKeepsItsBoundsAndLooksWhite) {
  for (const bool with_alpha : {false, true}) {
    // Without alpha there is no channel at all, so the bounds have to survive without any plane to
    // carry them.
    ImageTileArray array({1, 2, 5, 6}, MultichannelSpace(), 0, 9, with_alpha);
    EXPECT_EQ(array.GetChannelCount(), with_alpha ? 1 : 0);
    EXPECT_EQ(array.HasAlpha(), with_alpha);
    array.SetOrigin({0, 0});
    EXPECT_EQ(array.GetBounds(), (GRect{0, 0, 4, 4}));

    NativeQuad pixel;
    array.ReadInterleaved({0, 0, 1, 1}, &pixel, 4);
    EXPECT_EQ(pixel, (NativeQuad{255, 255, 255, uint8_t(with_alpha ? 9 : 255)}));
    PixelImageTile gray(Color(), GraySpace(), true);
    array.ReadTile(gray);
    EXPECT_EQ(SamplesOf(gray), Samples{255});
  }
}

TEST(CMYKColorSpace, OnlyAllFourInksCoverUnderMultiply) {
  EXPECT_TRUE(
      CMYKSpace()->ColorCoversBackdrop(BlendMode::kMultiply, Color(ColorCode::kCMYK, {10000, 10000, 10000, 10000})));
  // RGB black does not count as full ink in all four channels, and a channel without ink
  // multiplies by 255, which lets the backdrop through.
  EXPECT_FALSE(CMYKSpace()->ColorCoversBackdrop(BlendMode::kMultiply, Color(0, 0, 0)));
  EXPECT_TRUE(CMYKSpace()->ColorCoversBackdrop(BlendMode::kScreen, Color(255, 255, 255)));
}

TEST(ColorSpaces, BlendTheChannelsThatAModeIsAbout) {
  using enum BlendMode;
  // In CMYK, kColor keeps the backdrop's black channel and kLuminosity takes the source's: 200
  // stays 200, or becomes 10. In Lab, kDarken and kMultiply work on the lightness alone, as 128 *
  // 100 / 255 = 50. kLinearDodge also adds the colour axes around their middle: 150 + 138 - 128 =
  // 160.
  const struct {
    const ColorSpace* space;
    BlendMode mode;
    Samples source, backdrop, result;
  } cases[] = {
      {GraySpace(), kMultiply, {128}, {100}, {50}},
      {CMYKSpace(), kMultiply, {128, 255, 0, 128}, {100, 100, 100, 200}, {50, 100, 0, 100}},
      {CMYKSpace(), kColor, {9, 9, 9, 10}, {255, 0, 0, 200}, {76, 76, 76, 200}},
      {CMYKSpace(), kLuminosity, {9, 9, 9, 10}, {100, 100, 100, 200}, {9, 9, 9, 10}},
      {LabSpace(), kDarken, {50, 0, 0}, {100, 150, 90}, {50, 150, 90}},
      {LabSpace(), kLuminosity, {50, 0, 0}, {100, 150, 90}, {50, 150, 90}},
      {LabSpace(), kColor, {50, 10, 20}, {100, 150, 90}, {100, 10, 20}},
      {LabSpace(), kMultiply, {128, 128, 128}, {100, 150, 90}, {50, 150, 90}},
      {LabSpace(), kLinearDodge, {50, 138, 118}, {100, 150, 90}, {150, 160, 80}},
      {LabSpace(), kHue, {50, 128, 138}, {100, 168, 128}, {100, 128, 168}},
      {LabSpace(), kSaturation, {50, 128, 138}, {100, 168, 128}, {100, 138, 128}},
  };
  // For kHue and kSaturation in Lab, the colour axes count as a vector from 128. The source (0,
  // 10) gives its direction or its length to the backdrop (40, 0), which makes (0, 40) or (10, 0),
  // stored as {128, 168} or {138, 128}.
  for (const auto& c : cases) {
    const SamplePixel source(c.space, c.source);
    SamplePixel backdrop(c.space, c.backdrop);
    StScratchChannelBuffer mask(source.GetBounds());
    // A full mask leaves the blend result unmixed with the old backdrop.
    mask.SetConstant(255);
    backdrop.CompositeTile(source, mask, c.mode);
    EXPECT_EQ(SamplesOf(backdrop), c.result) << "case " << &c - cases;
  }
}

}  // namespace

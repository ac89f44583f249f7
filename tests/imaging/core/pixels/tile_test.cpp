/*
 * Exercises tiles, the buffers on which pixel work is done, and the tile arrays that hold whole
 * pictures. A picture is filled and read back as four-byte pixels, or a part of it goes through
 * scratch tiles: ReadTile brings it in, compositing changes it and WriteTile puts it back. Random
 * pictures show that cutting the work into parts changes no pixel, while small tiles of known
 * values check the arithmetic.
 */
#include <gtest/gtest.h>

#include <random>

#include "imaging/core/pixels/channel_buffer.h"
#include "imaging/core/pixels/image_tile_array.h"
#include "imaging/core/pixels/rgb_color_space.h"
#include "imaging/core/pixels/scratch_tile.h"

using namespace Tamarind;

namespace {

const ColorSpace* const kRGB = RGBColorSpace::Instance();

// A picture whose colours and opacities all differ.
ImageTileArray MakePicture(const GRect& bounds, uint32_t seed, bool with_alpha = true) {
  // The standard fixes the numbers this generator gives for a seed, so a failure repeats on any
  // platform.
  std::mt19937 random(seed);
  std::vector<NativeQuad> pixels(size_t(bounds.Area()));
  for (NativeQuad& pixel : pixels) {
    pixel = NativeQuad::FromNumber(uint32_t(random()));
    // Pulls low opacities to 0 and high ones to 255, so that clear and opaque pixels are frequent
    // among the partly covered ones.
    if (pixel.alpha < 60) pixel.alpha = 0;
    if (pixel.alpha > 200) pixel.alpha = 255;
  }
  ImageTileArray picture(bounds, kRGB, 255, 0, with_alpha);
  picture.WriteInterleaved(bounds, pixels.data(), bounds.Width() * 4);
  return picture;
}

std::vector<NativeQuad> Read(const ImageTileArray& picture, const GRect& rect) {
  std::vector<NativeQuad> pixels(size_t(rect.Area()));
  picture.ReadInterleaved(rect, pixels.data(), rect.Width() * 4);
  return pixels;
}

TEST(ImageTile, CutsRectanglesForScratchMemory) {
  // The expected pieces stay within 147456 samples over all planes: 384 * 384 * 1, 192 * 192 * 4,
  // and 192 * 153 * 5 = 146880, where one more row would make 147840. With 80 planes, 192 * 5 * 80
  // fits but twice that width doesn't. Zero planes leave the rectangle whole.
  const struct {
    GRect rect;
    int planes;
    GRect piece;
  } cases[] = {{{0, 0, 100, 100}, 4, {0, 0, 100, 100}},     {{5, 6, 405, 406}, 1, {5, 6, 389, 390}},
               {{0, 0, 1000, 1000}, 4, {0, 0, 192, 192}},   {{0, 0, 1000, 1000}, 5, {0, 0, 192, 153}},
               {{0, 0, 1000, 1000}, 0, {0, 0, 1000, 1000}}, {{0, 0, 1000, 5}, 80, {0, 0, 192, 5}}};
  for (const auto& c : cases) EXPECT_EQ(GetTileChunkRect(c.rect, c.planes), c.piece);
}

TEST(ImageTile, CopiesPlanesWithAndWithoutMask) {
  for (const bool from_mask : {false, true}) {
    for (const bool to_mask : {false, true}) {
      StScratchImageTile source({0, 0, 5, 4}, kRGB, from_mask), target({0, 0, 5, 4}, kRGB, to_mask);
      source.Fill(10, 20);
      target.Clear();
      target.CopyPixelsFrom(source);
      EXPECT_EQ(target.GetPlane(2)[19], 10);
      // A tile without a mask counts as filled with 255. Copying from such a tile still leaves 0,
      // not 255, in the mask of a cleared target.
      EXPECT_TRUE(target.IsMaskFilledWith(!to_mask ? 255 : from_mask ? 20 : 0));
    }
  }
  StScratchImageTile small({0, 0, 4, 4}, kRGB, true), tile({0, 0, 5, 4}, kRGB, true);
  // Refused are a tile of another size, a channel past the three planes of RGB and a tile built on
  // null pointers.
  EXPECT_THROW(tile.CopyChannelFrom(small, 0), ImageTileException);
  EXPECT_THROW(tile.FillChannel(0, 3), ImageTileException);
  EXPECT_THROW(ImageTile({0, 0, 1, 1}, nullptr, true, nullptr).FillChannel(0, 0), ImageTileException);
}

TEST(ImageTile, ScalesByNearestPixels) {
  class Columns : public ImageTileSource {  // each pixel tells its column
   public:
    GRect GetBounds() const override { return {0, 0, 100, 100}; }
    void FillTile(ImageTile& tile) const override {
      // Counts from the tile's own left edge, so any piece of the source that is asked for holds
      // its true column numbers.
      for (int32_t x = 0; x < tile.GetWidth(); ++x) tile.GetPlane(0)[x] = uint8_t(tile.GetBounds().left + x);
    }
  } source;
  StScratchImageTile tile({0, 0, 4, 1}, kRGB, false);
  const auto row = [&] { return std::vector<uint8_t>(tile.GetPlane(0), tile.GetPlane(0) + 4); };
  FillScaledFromRect(tile, {10, 0, 17, 1}, source);
  EXPECT_EQ(row(), (std::vector<uint8_t>{10, 12, 14, 16}));
  // The scale runs from source to target: 0.5 takes every second column, and 2 shows each column
  // twice.
  FillScaled(tile, 0.5, 0.5, source);
  EXPECT_EQ(row(), (std::vector<uint8_t>{0, 2, 4, 6}));
  FillScaled(tile, 2, 2, source);
  EXPECT_EQ(row(), (std::vector<uint8_t>{0, 0, 1, 1}));
}

TEST(ImageTile, MergesChannelsUnderBothMasks) {
  StScratchImageTile target({0, 0, 3, 1}, kRGB, true), source({0, 0, 3, 1}, kRGB, true);
  target.Fill(100, 0);
  source.Fill(200, 0);
  target.GetMask()[1] = 128;
  source.GetMask()[1] = 255;
  target.GetMask()[2] = 255;
  source.GetMask()[2] = 128;
  ChannelBitSet red;
  red.Add(0);
  // The mask takes the greater of the two, and colours are weighed by their own old opacity
  // against it. In the second pixel green becomes 100 * 128 / 255 = 50, in the third red becomes
  // 200 * 128 / 255 = 100. Where both masks are 0, red is simply copied.
  target.CopyChannelsFrom(source, red);
  EXPECT_EQ(std::vector<uint8_t>(target.GetMask(), target.GetMask() + 3), (std::vector<uint8_t>{0, 255, 255}));
  EXPECT_EQ(std::vector<uint8_t>(target.GetPlane(0), target.GetPlane(0) + 3), (std::vector<uint8_t>{200, 200, 100}));
  EXPECT_EQ(std::vector<uint8_t>(target.GetPlane(1), target.GetPlane(1) + 3), (std::vector<uint8_t>{100, 50, 100}));
}

TEST(ImageTileArray, GivesPixelsOfFourBytes) {
  const ImageTileArray picture = MakePicture({-10, -20, 190, 180}, 1);
  // Reads one pixel more on each side, 202 by 202 in all, so the write below also has to drop what
  // lies outside the copy.
  const std::vector<NativeQuad> all = Read(picture, {-11, -21, 191, 181});
  EXPECT_EQ(all[0], (NativeQuad{255, 255, 255, 0}));  // outside
  ImageTileArray copy({-10, -20, 190, 180}, kRGB, 0, 0, true);
  copy.WriteInterleaved({-11, -21, 191, 181}, all.data(), 202 * 4);
  EXPECT_TRUE(copy == picture);

  // The bytes come out as blue, green, red, alpha. Outside a picture without alpha the pixels are
  // opaque white, not clear as above.
  ImageTileArray opaque(GRect::FromSize(2, 1), kRGB, Color(1, 2, 3), 0, false);
  EXPECT_EQ(Read(opaque, {0, 0, 3, 1}),
            (std::vector<NativeQuad>{{3, 2, 1, 255}, {3, 2, 1, 255}, {255, 255, 255, 255}}));
}

TEST(ImageTileArray, KnowsItsOpacity) {
  ImageTileArray picture({0, 0, 200, 200}, kRGB, 0, 255, true);
  EXPECT_TRUE(picture.IsOpaque());
  // Leaves an opaque border ten pixels wide along the top and left, which still spans the whole
  // picture. Clearing the top rows as well leaves columns 0 to 10 from row 10 down.
  picture.FillRect({10, 10, 200, 200}, 0, 0);
  EXPECT_FALSE(picture.IsOpaque());
  EXPECT_TRUE(picture.IsTransparent({150, 150, 160, 160}));
  EXPECT_EQ(picture.GetContentBounds(), (GRect{0, 0, 200, 200}));
  picture.FillRect({0, 0, 200, 10}, 0, 0);
  EXPECT_EQ(picture.GetContentBounds(), (GRect{0, 10, 10, 200}));
  picture.MakeAlphaOpaque();
  EXPECT_TRUE(picture.IsOpaque());

  const ImageTileArray empty(kRGB);
  EXPECT_TRUE(empty.HasAlpha());
  EXPECT_TRUE(empty.GetBounds().IsEmpty());
  // Without alpha a picture isn't transparent, even when made with opacity 0.
  EXPECT_FALSE(ImageTileArray({0, 0, 1, 1}, kRGB, 0, 0, false).IsTransparent({0, 0, 1, 1}));
}

// The last entry is a number without a mode, so that the fallback is tried as well.
constexpr BlendMode kAllModes[] = {BlendMode::kNormal,      BlendMode::kDissolve,    BlendMode::kDarken,
                                   BlendMode::kMultiply,    BlendMode::kColorBurn,   BlendMode::kLinearBurn,
                                   BlendMode::kLighten,     BlendMode::kScreen,      BlendMode::kColorDodge,
                                   BlendMode::kLinearDodge, BlendMode::kOverlay,     BlendMode::kSoftLight,
                                   BlendMode::kHardLight,   BlendMode::kVividLight,  BlendMode::kPinLight,
                                   BlendMode::kHardMix,     BlendMode::kDifference,  BlendMode::kExclusion,
                                   BlendMode::kHue,         BlendMode::kSaturation,  BlendMode::kColor,
                                   BlendMode::kLuminosity,  BlendMode::kClear,       BlendMode::kBehind,
                                   BlendMode::kReplace,     BlendMode::kLinearLight, BlendMode::kDesaturate,
                                   BlendMode::kSaturate,    BlendMode::kPassThrough, BlendMode(1)};

// Lays `over`, as far as it is opaque, over a part of `under`.
void CompositePart(ImageTileArray& under, const ImageTileArray& over, const GRect& part, BlendMode mode) {
  StScratchImageTile target(part, kRGB, under.HasAlpha()), source(part, kRGB, over.HasAlpha());
  under.ReadTile(target);
  over.ReadTile(source);
  StScratchChannelBuffer mask(part);
  source.CopyChannelToBuffer(mask, kAlphaChannel);
  target.CompositeTile(source, mask, mode);
  under.WriteTile(target);
}

TEST(TileComposite, GivesTheSamePixelsHoweverItIsCut) {
  const GRect bounds{3, 5, 303, 205};
  for (const bool under_alpha : {true, false}) {
    const ImageTileArray under = MakePicture(bounds, 2, under_alpha), over = MakePicture(bounds, 3);
    for (const BlendMode mode : kAllModes) {
      ImageTileArray whole = under, pieces = under;
      CompositePart(whole, over, bounds, mode);
      // Steps of 101 and 77 don't divide the 300 by 200 picture, so the last pieces are cut to 98
      // and 46. A mode whose result hung on a pixel's place in its tile, and not in the picture,
      // would differ between the two ways.
      for (int32_t y = bounds.top; y < bounds.bottom; y += 77) {
        for (int32_t x = bounds.left; x < bounds.right; x += 101) {
          CompositePart(pieces, over, GRect{x, y, x + 101, y + 77}.Intersection(bounds), mode);
        }
      }
      EXPECT_TRUE(whole == pieces) << int(mode);
    }
  }
}

struct Pixel {
  uint8_t color;
  int alpha;  // -1 for a tile without a mask

  friend bool operator==(const Pixel&, const Pixel&) = default;
};

// One pixel laid over another with a coverage, as a tile and as a colour.
Pixel Composite(Pixel under, Pixel over, uint8_t coverage, BlendMode mode, bool as_color) {
  StScratchImageTile target(GRect::FromSize(2, 2), kRGB, under.alpha >= 0);
  StScratchImageTile source(GRect::FromSize(2, 2), kRGB, over.alpha >= 0);
  // An opacity of -1 turns into 255 here, but such a tile has no mask to hold it.
  target.Fill(under.color, uint8_t(under.alpha));
  source.Fill(over.color, uint8_t(over.alpha));
  StScratchChannelBuffer mask(target.GetBounds());
  mask.SetConstant(coverage);
  if (as_color) {
    // The opacity of the upper pixel isn't used on this way, so cases that run both ways need -1
    // there.
    target.CompositeColor(Color(over.color, over.color, over.color), mask, mode);
  } else {
    target.CompositeTile(source, mask, mode);
  }
  return {target.GetPlane(1)[3], target.HasMask() ? target.GetMask()[3] : -1};
}

TEST(TileComposite, MixesColoursAndCoverage) {
  // Partial coverage mixes in proportion: 10 + (210 - 10) * 51 / 255 = 50, and clearing by 55
  // leaves 255 - 55 = 200. Multiply gives 100 * 51 / 255 = 20 on an opaque pixel but the plain 51
  // on a clear one. Behind changes nothing on a target without a mask, which counts as opaque.
  const struct {
    BlendMode mode;
    Pixel under, over;
    uint8_t coverage;
    Pixel result;
  } cases[] = {
      {BlendMode::kNormal, {10, 40}, {200, -1}, 255, {200, 255}},
      {BlendMode::kNormal, {10, -1}, {210, -1}, 51, {50, -1}},
      {BlendMode::kNormal, {10, 0}, {200, -1}, 128, {200, 128}},  // nothing below: the colour comes through whole
      {BlendMode::kBehind, {10, -1}, {200, -1}, 255, {10, -1}},
      {BlendMode::kBehind, {10, 0}, {200, -1}, 255, {200, 255}},
      {BlendMode::kBehind, {10, 255}, {200, -1}, 128, {10, 255}},
      {BlendMode::kClear, {10, 255}, {200, -1}, 255, {200, 0}},
      {BlendMode::kClear, {10, 255}, {200, -1}, 55, {10, 200}},
      {BlendMode::kMultiply, {100, 255}, {51, -1}, 255, {20, 255}},
      {BlendMode::kMultiply, {100, 0}, {51, -1}, 255, {51, 255}},
      {BlendMode(1), {10, 0}, {200, -1}, 255, {200, 255}},  // unknown: only behind
  };
  for (const auto& c : cases) {
    EXPECT_EQ(Composite(c.under, c.over, c.coverage, c.mode, false), c.result) << int(c.mode);
    EXPECT_EQ(Composite(c.under, c.over, c.coverage, c.mode, true), c.result) << int(c.mode);
  }
  // Replace takes over colour and opacity together, so it is tried with a source that has a mask,
  // and only as a tile.
  EXPECT_EQ(Composite({10, 40}, {200, 30}, 0, BlendMode::kReplace, false), (Pixel{10, 40}));
  EXPECT_EQ(Composite({10, 40}, {200, 30}, 255, BlendMode::kReplace, false), (Pixel{200, 30}));
}

TEST(TileComposite, PutsACheckerboardBehind) {
  StScratchImageTile tile(GRect::FromSize(16, 1), kRGB, true);
  tile.Fill(100, 0);
  tile.GetMask()[15] = 255;
  tile.CompositeOverCheckerboard(Color(255, 255, 255), Color(0, 0, 0), 8);
  EXPECT_EQ(tile.GetPlane(0)[0], 255);
  // Pixels 0 and 7 already differ, so the 8 given isn't the width of a square that starts at the
  // tile's corner.
  EXPECT_EQ(tile.GetPlane(0)[7], 0);
  EXPECT_EQ(tile.GetPlane(0)[15], 100);
  EXPECT_TRUE(tile.IsMaskFilledWith(255));
}

}  // namespace

/*
 * Checks pixel work on single tiles and on pictures stored as arrays of tiles, comparing results
 * with small numbers that can be worked out by hand or with pictures made from a fixed seed.
 * Scratch tiles are filled, changed by a call and read back through their planes, while pictures
 * are read and written as rows of four-byte pixels. Rectangles run left, top, right, bottom in
 * picture coordinates, so the first byte of a tile's plane stands for its own left and top. Two
 * helpers feed the blending tests: CompositePart blends one cut of two pictures, and Composite
 * reduces a blend to a single pixel.
 */
#include <gtest/gtest.h>

#include <random>

#include "imaging/pixels/colors/rgb_color_space.h"
#include "imaging/pixels/tiles/channel_buffer.h"
#include "imaging/pixels/tiles/image_tile_array.h"
#include "imaging/pixels/tiles/scaled_tile.h"
#include "imaging/pixels/tiles/scratch_tile.h"
#include "tests/imaging/sample_pictures.h"

using namespace Tamarind;

namespace {

const ColorSpace* const kRGB = RGBColorSpace::Instance();

TEST(ImageTile, CutsRectanglesForScratchMemory) {
  // The expected pieces agree with a limit of 147456 bytes over the planes together, which 384 x
  // 384 x 1 and 192 x 192 x 4 both reach. Five planes keep the width of 192 and get 153 rows: 192
  // x 153 x 5 is 146880, and one more row would pass the limit. A rectangle that fits, or one
  // asked for with zero planes, comes back whole, and a piece keeps the left and top of its
  // rectangle.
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
      // Byte 19 is the last of 5 x 4 packed pixels, so a copy that stops early is caught.
      EXPECT_EQ(target.GetPlane(2)[19], 10);
      // A tile without a mask answers as if it were filled with 255. A target with a mask takes
      // the 20 of a source that has one, and otherwise still holds 0 after Clear.
      EXPECT_TRUE(target.IsMaskFilledWith(!to_mask ? 255 : from_mask ? 20 : 0));
    }
  }
  // Three calls must throw: a copy between planes 4 and 5 columns wide, a fill of channel 3 where
  // the colour planes are 0 to 2, and a fill of a tile built on null pointers.
  StScratchImageTile small({0, 0, 4, 4}, kRGB, true), tile({0, 0, 5, 4}, kRGB, true);
  EXPECT_THROW(tile.CopyChannelFrom(small, 0), ImageTileException);
  EXPECT_THROW(tile.FillChannel(0, 3), ImageTileException);
  EXPECT_THROW(ImageTile({0, 0, 1, 1}, nullptr, true, nullptr).FillChannel(0, 0), ImageTileException);
}

TEST(ImageTile, ScalesByNearestPixels) {
  class Columns : public ImageTileSource {  // each pixel tells its column
   public:
    GRect GetBounds() const override { return {0, 0, 100, 100}; }
    // Writes just the first row of plane 0, which is enough here because the target is one row
    // high and its row 0 maps to row 0 of the source. Columns stay below 100, so they fit a byte.
    void FillTile(ImageTile& tile) const override {
      for (int32_t x = 0; x < tile.GetWidth(); ++x) tile.GetPlane(0)[x] = uint8_t(tile.GetBounds().left + x);
    }
  } source;
  StScratchImageTile tile({0, 0, 4, 1}, kRGB, false);
  const auto row = [&] { return std::vector<uint8_t>(tile.GetPlane(0), tile.GetPlane(0) + 4); };
  // Seven columns go into four pixels, and both end columns, 10 and 16, must appear. Plain steps
  // of 1.75 rounded down from 10 would give 10, 11, 13, 15 instead.
  FillScaledFromRect(tile, {10, 0, 17, 1}, source);
  EXPECT_EQ(row(), (std::vector<uint8_t>{10, 12, 14, 16}));
  // Here a target column x takes source column x / scale, rounded down: 3 / 0.5 is 6, and at scale
  // 2 the columns 0 to 3 give 0, 0, 1, 1.
  FillScaled(tile, 0.5, 0.5, source);
  EXPECT_EQ(row(), (std::vector<uint8_t>{0, 2, 4, 6}));
  FillScaled(tile, 2, 2, source);
  EXPECT_EQ(row(), (std::vector<uint8_t>{0, 0, 1, 1}));
}

TEST(ImageTile, ScalesPicturesOfManyTilesByNearestPixels) {
  const ImageTileArray picture = MakePicture({0, 0, 300, 270}, 1);
  for (const double scale : {0.1, 2.0 / 3, 3.0}) {
    // The tile starts at 7, 5 and not at the origin, so the scaling must work from picture
    // coordinates. At 0.1 its pixels come from about columns 70 to 280 and rows 50 to 250, still
    // inside the 300 x 270 picture.
    StScratchImageTile tile({7, 5, 29, 26}, kRGB, true);
    FillScaled(tile, scale, picture);
    for (const int channel : {0, 2, kAlphaChannel})
      for (int32_t y = 0; y < tile.GetHeight(); ++y)
        for (int32_t x = 0; x < tile.GetWidth(); ++x)
          ASSERT_EQ(tile.GetPlane(channel)[y * tile.GetRowBytes() + x],
                    picture.GetChannel(channel).GetPixel({int32_t((7 + x) / scale), int32_t((5 + y) / scale)}))
              << scale << ' ' << x << ' ' << y;
  }
}

TEST(ImageTile, ChangesOnlyItsOwnPartOfAWiderTile) {
  std::array<uint8_t, 768> tables;  // adds 1, 2 and 3
  // The sum is cut to a byte, so the ends of the tables wrap: the first one turns 255 into 0.
  for (size_t i = 0; i < tables.size(); ++i) tables[i] = uint8_t(i + i / 256 + 1);
  // Two rows of two 16-bit samples, 4 bytes to a row. The second byte of each sample, 5, goes
  // through the tables to give red 6, green 7 and blue 8; a 9 used by mistake would show at once.
  const uint8_t indexes[] = {9, 5, 9, 5, 9, 5, 9, 5};
  uint8_t halves[] = {128, 128, 128, 128};
  const GRect part{1, 1, 3, 3};
  ChannelBuffer half(part, halves, 2);
  // With a mask of 128 the results are easy to follow: 128 x 128 / 255 rounds to 64, and an
  // opacity of 51 leaves 128 x 51 / 255, which rounds to 26. The inverse is not a half mix, since
  // coverage 128 turns 200 fully into 55.
  constexpr NativeQuad kBefore{.blue = 200, .green = 100, .red = 50, .alpha = 128};
  // A matte mixes the colour with black, 128 or white by the mask and leaves the tile opaque: 200
  // x 128 / 255 is 100 over black, 164 over grey and 227 over white. Removing a matte divides by
  // the mask again and clamps: 200 x 255 / 128 is 398 and becomes 255, while taking white out of
  // 100 falls below zero and becomes 0.
  const struct {
    const char* name;
    std::function<void(ImageTile&)> change;
    NativeQuad result;
  } cases[] = {
      {"colour", [&](ImageTile& t) { t.FillFromColor(Color(1, 2, 3)); }, {3, 2, 1, 255}},
      {"colour and mask", [&](ImageTile& t) { t.FillMask(0), t.FillFromColor(Color(1, 2, 3), &half); }, {3, 2, 1, 128}},
      {"mask by buffer", [&](ImageTile& t) { t.MultiplyMaskByBuffer(half); }, {200, 100, 50, 64}},
      {"mask by opacity", [&](ImageTile& t) { t.MultiplyMaskByOpacity(51); }, {200, 100, 50, 26}},
      {"at the threshold", [&](ImageTile& t) { t.ClearMaskAtOrBelow(128); }, {200, 100, 50, 0}},
      {"above the threshold", [&](ImageTile& t) { t.ClearMaskAtOrBelow(127); }, kBefore},
      {"table", [&](ImageTile& t) { t.ApplyTableToLuminance(t, tables.data(), true); }, {201, 101, 51, 128}},
      {"tables", [&](ImageTile& t) { t.ApplyTables(t, tables.data()); }, {203, 102, 51, 128}},
      {"indexes", [&](ImageTile& t) { t.MapIndexedThroughTables(tables.data(), indexes, 16, 4); }, {8, 7, 6, 128}},
      {"inverse", [&](ImageTile& t) { t.InvertWhereMasked(half); }, {55, 155, 205, 128}},
      {"black matte", [&](ImageTile& t) { t.MatteWithMask(MatteKind::kBlack); }, {100, 50, 25, 255}},
      {"grey matte", [&](ImageTile& t) { t.MatteWithMask(MatteKind::kMiddle); }, {164, 114, 89, 255}},
      {"white matte", [&](ImageTile& t) { t.MatteWithMask(MatteKind::kWhite); }, {227, 177, 152, 255}},
      {"black removed", [&](ImageTile& t) { t.UnmatteWithMask(MatteKind::kBlack); }, {255, 199, 100, 255}},
      {"white removed", [&](ImageTile& t) { t.UnmatteWithMask(MatteKind::kWhite); }, {145, 0, 0, 255}}};
  for (const auto& c : cases) {
    StScratchImageTile wide({0, 0, 5, 4}, kRGB, true);
    std::vector<NativeQuad> pixels(20, kBefore), expected = pixels;
    wide.CopyNativeQuadFrom(pixels.data(), 20);
    // The part works on the memory of the wide tile, which is why a change made through it is read
    // back from the wide one. Rows are 20 bytes apart, five pixels of four bytes.
    ImageTile tile = wide.GetPart(part);
    c.change(tile);
    wide.CopyNativeQuadTo(pixels.data(), 20);
    // The part from 1, 1 to 3, 3 covers indexes 6 and 7 in row 1 and 11 and 12 in row 2 of a tile
    // five wide. The other sixteen pixels must keep their old value, which shows that row steps
    // follow the wide tile and not the part.
    for (const size_t i : {6, 7, 11, 12}) expected[i] = c.result;
    EXPECT_EQ(pixels, expected) << c.name;
  }
}

TEST(ImageTile, ReadsItsOwnPartOfAWiderTile) {
  // Rows are 4 bytes apart but 3 pixels wide; the 99 is padding that must not turn up in a result.
  uint8_t red[] = {1, 2, 3, 99, 4, 5, 6, 99}, alpha[] = {0, 255, 255, 99, 255, 255, 255, 99};
  const ImageTile tile({0, 0, 3, 2}, kRGB, {red, red, red}, alpha, 4);
  std::vector<uint8_t> turned(9);
  ChannelBuffer buffer({0, 0, 2, 3}, turned.data(), 3);
  tile.CopyChannelToBufferRotated(buffer, 0);
  // A quarter turn clockwise: the lower row 4, 5, 6 becomes the left column. The third byte of
  // each row lies outside the two-column buffer and stays 0.
  EXPECT_EQ(turned, (std::vector<uint8_t>{4, 1, 0, 5, 2, 0, 6, 3, 0}));

  std::vector<uint32_t> bins(768);
  uint32_t count = 10;
  tile.AccumulateHistogram(bins, count);
  // The count is added to the 10 already there, and the pixel with mask 0 is left out, so five of
  // six are counted.
  EXPECT_EQ(count, 15u);
  // The bins hold 256 entries for each of three channels, so 512 + 6 is value 6 in the last. Bin 1
  // stays empty because the pixel of value 1 is the masked one.
  EXPECT_EQ((std::array{bins[1], bins[2], bins[512 + 6], bins[99]}), (std::array<uint32_t, 4>{0, 1, 1, 0}));

  const std::array<uint8_t, 256> weights{0, 10, 20};
  for (const bool weigh_by_mask : {false, true}) {
    StScratchChannelBuffer coverage(tile.GetBounds());
    coverage.SetConstant(255);
    tile.ModulateMaskByChannel(coverage, 0, weights.data(), weigh_by_mask);
    // Full coverage becomes the weight of the pixel's value: 1 gives 10 and 2 gives 20. When
    // weighed by the mask, the first pixel has mask 0 and keeps its 255, while the second has mask
    // 255 and takes the weight whole.
    EXPECT_EQ(coverage.GetBase()[0], weigh_by_mask ? 255 : 10);
    EXPECT_EQ(coverage.GetBase()[1], 20);
  }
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
  // The expected mask is the larger of the two, and a channel is scaled by its own tile's mask
  // over that. In the third pixel red comes from the source as 200 x 128 / 255 = 100; in the
  // second, green stays the target's and sinks to 100 x 128 / 255 = 50. Where both masks are 0,
  // the bytes are taken over unscaled.
  target.CopyChannelsFrom(source, red);
  EXPECT_EQ(std::vector<uint8_t>(target.GetMask(), target.GetMask() + 3), (std::vector<uint8_t>{0, 255, 255}));
  EXPECT_EQ(std::vector<uint8_t>(target.GetPlane(0), target.GetPlane(0) + 3), (std::vector<uint8_t>{200, 200, 100}));
  EXPECT_EQ(std::vector<uint8_t>(target.GetPlane(1), target.GetPlane(1) + 3), (std::vector<uint8_t>{100, 50, 100}));
}

TEST(ImageTileArray, GivesPixelsOfFourBytes) {
  const ImageTileArray picture = MakePicture({-10, -20, 190, 180}, 1);
  // Reads one pixel more on each side than the 200 x 200 picture has, so rows are 202 pixels long.
  // Writing the same wide block back must drop that rim and leave an equal picture.
  const std::vector<NativeQuad> all = ReadQuads(picture, {-11, -21, 191, 181});
  EXPECT_EQ(all[0], (NativeQuad{255, 255, 255, 0}));  // outside
  ImageTileArray copy({-10, -20, 190, 180}, kRGB, 0, 0, true);
  copy.WriteInterleaved({-11, -21, 191, 181}, all.data(), 202 * 4);
  EXPECT_TRUE(copy == picture);

  // Without alpha the opacity of 0 passed here has no effect: the pixels read as 255, and so does
  // the white beyond the edge.
  ImageTileArray opaque(GRect::FromSize(2, 1), kRGB, Color(1, 2, 3), 0, false);
  EXPECT_EQ(ReadQuads(opaque, {0, 0, 3, 1}),
            (std::vector<NativeQuad>{{3, 2, 1, 255}, {3, 2, 1, 255}, {255, 255, 255, 255}}));
}

TEST(ImageTileArray, ReadsPixelsBeyondItsEdges) {
  const ImageTileArray picture = MakePicture({0, 0, 2, 1}, 1);
  const std::vector<NativeQuad> inside = ReadQuads(picture, {0, 0, 2, 1});
  const auto read = [&](EdgeMode edge) {
    std::vector<NativeQuad> pixels(3);
    picture.ReadInterleaved({-1, 0, 2, 1}, pixels.data(), 0, edge, {1, 2, 3, 4});
    return pixels;
  };
  // Column -1 is outside. kLeave does not touch its slot, which keeps the value the vector gave
  // it; kRepeat takes the nearest pixel; kDefault takes the quad passed in.
  EXPECT_EQ(read(EdgeMode::kLeave), (std::vector{NativeQuad{}, inside[0], inside[1]}));
  EXPECT_EQ(read(EdgeMode::kRepeat), (std::vector{inside[0], inside[0], inside[1]}));
  EXPECT_EQ(read(EdgeMode::kDefault), (std::vector{NativeQuad{1, 2, 3, 4}, inside[0], inside[1]}));
  EXPECT_THROW(read(EdgeMode::kFail), OutOfImageBounds);
}

TEST(ImageTileArray, TakesGreyAndIsProcessedThroughATile) {
  ImageTileArray picture({0, 0, 10, 10}, kRGB, 0, 127, true);
  picture.FillFromGray(Channel({0, 0, 4, 4}, 55), {0, 0, 4, 4}, {5, 5});
  StScratchImageTile tile({0, 0, 4, 3}, kRGB, true);
  // The rectangle is 7 x 7 and the tile 4 x 3, so the work must be done in several pieces. Each
  // change made to a piece has to land in the picture.
  picture.ProcessTilesThroughTile(tile, {1, 2, 8, 9}, [](ImageTile& piece) {
    piece.InvertFrom(piece);
    piece.FillMask(128);
    return true;
  });
  // The opacity was 127 before and is 128 in the processed part, so 128 counts as solid and 127
  // does not.
  EXPECT_EQ(picture.GetSolidContentBounds(), (GRect{1, 2, 8, 9}));
  // The grey square begins at 5, 5. At 7, 8 its 55 was inverted to 200; 8, 8 is grey but past the
  // processed part, and 9, 8 lies beyond both.
  EXPECT_EQ(ReadQuads(picture, {7, 8, 10, 9}),
            (std::vector<NativeQuad>{{200, 200, 200, 128}, {55, 55, 55, 127}, {0, 0, 0, 127}}));
}

TEST(ImageTileArray, KnowsItsOpacity) {
  ImageTileArray picture({0, 0, 200, 200}, kRGB, 0, 255, true);
  EXPECT_TRUE(picture.IsOpaque());
  picture.FillRect({10, 10, 200, 200}, 0, 0);
  EXPECT_FALSE(picture.IsOpaque());
  EXPECT_TRUE(picture.IsTransparent({150, 150, 160, 160}));
  // An L of ten rows and ten columns is left, whose bounds are still the whole picture. Clearing
  // the top rows next shrinks them to the left strip.
  EXPECT_EQ(picture.GetContentBounds(), (GRect{0, 0, 200, 200}));
  picture.FillRect({0, 0, 200, 10}, 0, 0);
  EXPECT_EQ(picture.GetContentBounds(), (GRect{0, 10, 10, 200}));
  picture.MakeAlphaOpaque();
  EXPECT_TRUE(picture.IsOpaque());

  const ImageTileArray empty(kRGB);
  EXPECT_TRUE(empty.HasAlpha());
  EXPECT_TRUE(empty.GetBounds().IsEmpty());
  EXPECT_FALSE(ImageTileArray({0, 0, 1, 1}, kRGB, 0, 0, false).IsTransparent({0, 0, 1, 1}));
}

// The last entry is a number that names no mode, so that the fallback is cut into pieces as well.
// A mode missing from this list is not covered by the test that loops over it.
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
  // The opacity of the upper picture serves as the coverage, so its clear pixels pass nothing on
  // to the blend.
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
      // Steps of 101 and 77 cut the 300 x 200 picture into nine pieces, trimmed at the right and
      // bottom to 98 columns and 46 rows. A mode whose result depends on a pixel's place must
      // reckon from the picture's coordinates, or the seams would differ from the whole.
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
  // For a tile without a mask the -1 turns into 255 here.
  target.Fill(under.color, uint8_t(under.alpha));
  source.Fill(over.color, uint8_t(over.alpha));
  StScratchChannelBuffer mask(target.GetBounds());
  mask.SetConstant(coverage);
  if (as_color) {
    // A colour has no opacity of its own, so the two ways can agree only for an opaque `over`; the
    // table below keeps to -1 there.
    target.CompositeColor(Color(over.color, over.color, over.color), mask, mode);
  } else {
    target.CompositeTile(source, mask, mode);
  }
  // Index 3 is the last of 2 x 2 pixels as long as the rows are two bytes apart.
  return {target.GetPlane(1)[3], target.HasMask() ? target.GetMask()[3] : -1};
}

TEST(TileComposite, MixesColoursAndCoverage) {
  // Worked through: 10 moves towards 210 by 51 / 255 and gives 50; clearing with 55 leaves an
  // opacity of 200; multiplying 100 by 51 / 255 gives 20, but over an empty pixel the 51 stays as
  // it is.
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
  EXPECT_EQ(Composite({10, 40}, {200, 30}, 0, BlendMode::kReplace, false), (Pixel{10, 40}));
  // Replacing takes the opacity too: 30 stands instead of 40, with no sum of the two.
  EXPECT_EQ(Composite({10, 40}, {200, 30}, 255, BlendMode::kReplace, false), (Pixel{200, 30}));
}

TEST(TileComposite, PutsACheckerboardBehind) {
  StScratchImageTile tile(GRect::FromSize(16, 1), kRGB, true);
  tile.Fill(100, 0);
  tile.GetMask()[15] = 255;
  // The 8 spans a light and a dark square together, as pixel 0 is white and pixel 7 already black.
  // The opaque pixel 15 keeps its 100, and the whole tile ends up opaque.
  tile.CompositeOverCheckerboard(Color(255, 255, 255), Color(0, 0, 0), 8);
  EXPECT_EQ(tile.GetPlane(0)[0], 255);
  EXPECT_EQ(tile.GetPlane(0)[7], 0);
  EXPECT_EQ(tile.GetPlane(0)[15], 100);
  EXPECT_TRUE(tile.IsMaskFilledWith(255));
}

}  // namespace

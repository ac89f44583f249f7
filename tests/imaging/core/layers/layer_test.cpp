/*
 * Runs layers through moves, cuts, masks, locks and channel writes and checks the pixels and
 * bounds that come out. The fixture gives each test a fresh image with one red layer, and results
 * are read back through tiles, channels or raw buffers. Rectangles are left, top, right, bottom,
 * with the right and bottom edges outside. Factories and extensions go into shared registries, so
 * the tests that register them also take them out again.
 */
#include "imaging/core/layers/layer.h"

#include <gtest/gtest.h>

#include "foundation/streams/read_stream.h"
#include "imaging/core/layers/indexed_layer.h"
#include "imaging/core/layers/layer_factory.h"
#include "imaging/core/layers/section_divider_layer.h"
#include "imaging/core/register_core.h"
#include "imaging/pixels/tiles/channel_buffer.h"
#include "tests/imaging/sample_layers.h"

using namespace Tamarind;

namespace {

// The image has to be declared before the layer, whose initializer calls AddLayer on it. The red
// pixels cover 10 to 50 both ways in an image of 100 by 80.
class LayerTest : public testing::Test {
 protected:
  static void SetUpTestSuite() { RegisterImagingCore(); }

  CImage image{100, 80};
  CLayer& layer = image.AddLayer(MakeLayer({10, 10, 50, 50}, kRed));
};

TEST_F(LayerTest, ReadsBeyondItsPixels) {
  // Moves the red square to 5..45, so 44 is its last row and column and 45 the first outside.
  layer.SetOrigin({-5, -5});
  StScratchImageTile tile({4, 4, 6, 6}, image.GetColorSpace(), true);
  layer.GetTile(tile);
  const ImageTileArray pixels(tile);
  EXPECT_EQ(PixelAt(pixels, {4, 4}), kNothing);
  EXPECT_EQ(PixelAt(pixels, {5, 5}), kRed);
  StScratchChannelBuffer alpha({40, 40, 60, 60});
  layer.GetChannelBuffer(alpha, kAlphaChannel);
  alpha.Materialize();
  EXPECT_EQ(*alpha.GetAddress({44, 44}), 255);
  EXPECT_EQ(*alpha.GetAddress({45, 45}), 0);
}

TEST_F(LayerTest, GivesAndTakesRowsOfSamples) {
  auto& pixels = static_cast<PixelLayer&>(layer);
  pixels.SetOrigin({-5, -5});
  std::array<uint8_t, 8> samples{1, 9, 2, 9, 3, 9, 4, 9};  // every other one, in two rows
  // Rows are 4 bytes apart and samples 2, and channel 1 is green: 1 and 2 go to row 5, 3 and 4 to
  // row 6. The nines lie between the samples and must not be taken.
  pixels.WriteRawPixels({5, 5, 7, 7}, samples.data(), 4, 2, 1);
  EXPECT_EQ(PixelAt(pixels.GetPixels(), {5, 6}), (Pixel{255, 3, 0, 255}));
  samples.fill(0);
  // Reads columns 4 to 7 of row 6. Column 4 lies outside the pixels and gives the fill value 77, 5
  // and 6 give the 3 and 4 just written, and 7 gives the untouched green 0.
  pixels.ReadRawPixels({4, 6, 8, 7}, samples.data(), 8, 2, 1, EdgeMode::kDefault, 77);
  EXPECT_EQ(samples, (std::array<uint8_t, 8>{77, 0, 3, 0, 4, 0, 0, 0}));
}

TEST_F(LayerTest, MaskLimitsTheBounds) {
  // With 0 around the mask, the bounds shrink to its white upper half: {0, 0, 100, 22} is white
  // down to 11, which leaves one row of the layer. With 255 around it, a dark patch in the middle
  // cuts nothing off; only the last case does, where everything below 40 is dark.
  const struct {
    uint8_t default_color;
    GRect mask;  // filled with 255 in its upper half
    GRect expected;
  } kCases[] = {
      {0, {20, 20, 30, 30}, {20, 20, 30, 25}},   {0, {0, 0, 100, 22}, {10, 10, 50, 11}},
      {255, {20, 20, 30, 30}, {10, 10, 50, 50}}, {255, {0, 30, 100, 80}, {10, 10, 50, 50}},
      {255, {0, 0, 100, 80}, {10, 10, 50, 40}},
  };
  for (const auto& [default_color, rect, expected] : kCases) {
    layer.CreateLayerMask(default_color);
    Channel mask(rect);
    mask.FillRect({rect.left, rect.top, rect.right, (rect.top + rect.bottom) / 2}, 255);
    layer.SetLayerMask(mask);
    EXPECT_EQ(layer.GetMaskedBounds(), expected);
    layer.SetLayerMaskEnabled(false);
    EXPECT_EQ(layer.GetMaskedBounds(), (GRect{10, 10, 50, 50}));
    layer.SetLayerMaskEnabled(true);
  }
}

TEST_F(LayerTest, WritingBeyondTheMaskGrowsIt) {
  // The mask takes in the image as well as the given rectangle, so its right and bottom edges go
  // from 20 to 100 and 80.
  layer.CreateLayerMask(255, {-10, -10, 20, 20});
  EXPECT_EQ(layer.GetMaskRect(), (GRect{-10, -10, 100, 80}));
  layer.SetLayerMask(Channel({20, 20, 30, 30}, 7));
  // Moves the small mask to 21..31 by 20..30. The write at 0..5 lies apart from it, so the mask
  // grows to the image, and what neither of them covers, such as {5, 4}, gets the default 255.
  layer.SetLayerMaskOffset({1, 0});
  StScratchChannelBuffer zeros({0, 0, 5, 5});
  zeros.SetConstant(0);
  layer.WriteLayerMask(zeros);
  const Channel mask = layer.GetLayerMask();
  EXPECT_EQ(mask.GetBounds(), image.GetBounds());
  EXPECT_EQ(mask.GetPixel({4, 4}), 0);
  EXPECT_EQ(mask.GetPixel({5, 4}), 255);
  EXPECT_EQ(mask.GetPixel({21, 20}), 7);
}

TEST_F(LayerTest, CutsAndExtendsItsPixels) {
  layer.SetOrigin({5, 0});
  // The pixels now lie at 15..55 by 10..50. The new bounds cut them at column 20 and add clear
  // pixels on the other three sides.
  layer.SetPixelBounds({0, 0, 20, 60});
  EXPECT_EQ(layer.GetBounds(), (GRect{0, 0, 20, 60}));
  EXPECT_EQ(layer.GetContentBounds(), (GRect{15, 10, 20, 50}));
  // Empty bounds leave a layer that counts as empty but still reports bounds of one pixel.
  layer.SetPixelBounds({});
  EXPECT_TRUE(layer.IsEmpty());
  EXPECT_EQ(layer.GetBounds().Area(), 1);
}

TEST_F(LayerTest, ABackgroundStaysOneOnlyWhileItLooksLikeOne) {
  image.SetHasBackground(true);
  CLayerSettings settings = layer.GetSettings();
  // Hiding alone leaves the layer a background; the opacity of 9 set afterwards ends that.
  settings.SetVisible(false);
  layer.SetSettings(settings);
  EXPECT_TRUE(layer.IsBackground());
  settings.SetOpacity(9);
  layer.SetSettings(settings);
  EXPECT_FALSE(layer.IsBackground());
}

TEST_F(LayerTest, NormalReplacesAModeThatItCantUse) {
  // Screen comes first to show that a refused mode gives Normal and doesn't just leave the earlier
  // one.
  layer.SetBlendMode(BlendMode::kScreen);
  layer.SetBlendMode(BlendMode::kPassThrough);
  EXPECT_EQ(layer.GetBlendMode(), BlendMode::kNormal);
}

TEST_F(LayerTest, AnIndexedLayerShowsItsColors) {
  Channel indexes({0, 0, 4, 1});
  indexes.SetPixel({1, 0}, 1);
  indexes.SetPixel({2, 0}, 200);  // no such colour
  IndexedLayer indexed(indexes, {{.red = 9, .alpha = 255}, {.blue = 9, .alpha = 0}});
  indexed.SetOrigin({1, 0});
  StScratchImageTile tile({0, 0, 5, 2}, indexed.GetColorSpace(), true);
  // The same tile serves for each call, so GetTile has to clear the pixels that the layer no
  // longer covers.
  const auto expect_pixels = [&](const std::vector<Pixel>& expected) {
    indexed.GetTile(tile);
    const ImageTileArray pixels(tile);
    for (int32_t x = 0; x < 5; ++x) EXPECT_EQ(PixelAt(pixels, {x, 0}), expected[size_t(x)]) << x;
    EXPECT_EQ(PixelAt(pixels, {1, 1}), kNothing);
  };
  // Origin 1 puts the indexes 0, 1, 200 and 0 at columns 1 to 4.
  expect_pixels({kNothing, {9, 0, 0, 255}, {0, 0, 9, 0}, kNothing, {9, 0, 0, 255}});
  indexed.SetPixelBounds({2, 0, 4, 1});
  expect_pixels({kNothing, kNothing, {0, 0, 9, 0}, kNothing, kNothing});
  // Rebasing leaves the origin to the caller and returns what to add to it. Here 1 plus -1 is 0,
  // and with that origin set the picture looks as before.
  EXPECT_EQ(indexed.RebasePixels(), (GPoint{-1, 0}));
  indexed.SetOrigin({});
  expect_pixels({kNothing, kNothing, {0, 0, 9, 0}, kNothing, kNothing});
  indexed = IndexedLayer(Channel({0, 0, 1, 1}), {{.green = 9, .alpha = 255}});
  expect_pixels({{0, 9, 0, 255}, kNothing, kNothing, kNothing, kNothing});
  indexed.SetPalette({{.green = 8, .alpha = 255}});
  expect_pixels({{0, 8, 0, 255}, kNothing, kNothing, kNothing, kNothing});
}

TEST_F(LayerTest, TakesChannelsAsItsKindCan) {
  const auto pixels = [] { return MakeLayer({0, 0, 2, 2}, kRed); };
  const auto indexes = [] {
    return std::make_unique<IndexedLayer>(Channel({0, 0, 2, 2}), IndexedLayer::Palette{{.red = 255, .alpha = 255}});
  };
  const auto divider = [&] {
    return std::make_unique<SectionDividerLayer>(SectionDividerLayer::Kind::kOpenFolder, image.GetColorSpace());
  };
  using enum ChannelValues;
  // The expected pixel is {5, 5}, the only one that both the 2 by 2 layer at {4, 4} and the buffer
  // cover. A pixel layer spreads gray over its three colours and ignores indexes, though its alpha
  // takes samples marked as such. An indexed layer takes indexes, and 7 is past its palette of
  // one. The divider takes nothing here but the mask. GetTile gives pixels without the mask
  // applied, so a mask of 7 still leaves plain red.
  const struct {
    std::function<std::unique_ptr<CLayer>()> make;
    int channel;
    ChannelValues values;
    Pixel pixel;
    uint8_t mask = 255;
  } kCases[] = {
      {pixels, 1, kOfChannel, {255, 7, 0, 255}},
      {pixels, 0, kGray, {7, 7, 7, 255}},
      {pixels, 0, kIndexes, kRed},
      {pixels, kAlphaChannel, kIndexes, {255, 0, 0, 7}},
      {pixels, kLayerMaskChannel, kGray, kRed, 7},
      {indexes, 0, kIndexes, kNothing},
      {indexes, 0, kGray, kRed},
      {indexes, kAlphaChannel, kIndexes, kRed},
      {divider, 0, kOfChannel, {255, 255, 255, 255}},
      {divider, kLayerMaskChannel, kOfChannel, {255, 255, 255, 255}, 7},
  };
  for (const auto& row : kCases) {
    // The row has to stay a reference, since its distance from the start of the array is the case
    // number.
    SCOPED_TRACE(&row - kCases);
    CLayer& made = image.AddLayer(row.make());
    made.CreateLayerMask(255);
    made.SetOrigin({4, 4});
    StScratchChannelBuffer buffer({5, 5, 9, 9});
    buffer.SetConstant(7);
    made.SetChannelBuffer(buffer, row.channel, row.values);
    StScratchImageTile tile({5, 5, 6, 6}, image.GetColorSpace(), true);
    made.GetTile(tile);
    EXPECT_EQ(PixelAt(ImageTileArray(tile), {5, 5}), row.pixel);
    EXPECT_EQ(made.GetLayerMask().GetPixel({5, 5}), row.mask);
  }
}

TEST_F(LayerTest, RebasingLeavesEverythingInItsPlace) {
  layer.SetLayerMask(Channel({20, 20, 30, 30}, 7));
  layer.SetOrigin({3, -4});
  layer.SetLayerMaskOffset({-1, 2});
  const ImageTileArray pixels = layer.Rasterize();
  const Channel mask = layer.GetLayerMask();
  // The origins are left to the caller, who has to add the returned offsets, here {-3, 4} and {1,
  // -2}. Until both are added, the layer or its mask is out of place.
  const CLayer::RebaseOffsets offsets = layer.RebaseMaskOrigin();
  layer.SetOrigin(layer.GetOrigin() + offsets.origin);
  layer.SetLayerMaskOffset(layer.GetLayerMaskOffset() + offsets.layer_mask);
  EXPECT_EQ(layer.GetOrigin(), GPoint{});
  EXPECT_EQ(layer.GetLayerMaskOffset(), GPoint{});
  EXPECT_TRUE(layer.Rasterize() == pixels);
  EXPECT_TRUE(layer.GetLayerMask() == mask);
}

TEST_F(LayerTest, ExpandsUpToTheLargestImage) {
  // Puts the right edge at 50 + kMaxImageSide - 49, one past the limit, so a layer reaching from
  // there to column 0 would be a pixel too wide. One step to the left makes it fit exactly.
  layer.SetOrigin({kMaxImageSide - 49, 0});
  EXPECT_THROW(layer.ExpandToImage(), NanoTrellis::OperationFailedException);
  layer.OffsetOrigins({-1, 0});
  const GRect content = layer.GetBounds();
  CLayerSettings unshaped = layer.GetSettings();
  unshaped.SetTransparencyShapesLayer(false);
  layer.SetSettings(unshaped);
  layer.TrimToContent();
  EXPECT_EQ(layer.GetBounds(), content);  // though it lies outside the image
  layer.ExpandToImage();
  EXPECT_EQ(layer.GetBounds(), (GRect{0, 0, kMaxImageSide, 80}));
}

TEST_F(LayerTest, TogglesItsLocks) {
  // Without locks, the toggle sets the transparency lock. With locks, it takes them off and
  // remembers them, so the third call brings back the position lock and not the transparency lock.
  layer.ToggleLocks();
  EXPECT_EQ(layer.GetLocks(), LayerLocks{.level = LayerLocks::Level::kTransparency});
  layer.SetLocks({.position = true});
  layer.ToggleLocks();
  EXPECT_TRUE(layer.IsMovable());
  layer.ToggleLocks();
  EXPECT_FALSE(layer.IsMovable());
  EXPECT_TRUE(layer.IsEditable());
}

TEST_F(LayerTest, AnAssignedLayerStaysInItsImage) {
  PixelLayer other(ImageTileArray({0, 0, 3, 3}, image.GetColorSpace(), 9, 255, true));
  other.SetLinkGroup(4);
  // The other layer is in no image. Its pixels and link group come over, but the target has to
  // keep its own image pointer, since the image still holds it.
  static_cast<PixelLayer&>(layer) = other;
  EXPECT_EQ(layer.GetImage(), &image);
  EXPECT_EQ(layer.GetLinkGroup(), 4);
  EXPECT_EQ(layer.GetBounds(), other.GetBounds());
}

TEST_F(LayerTest, TheLowestFactoryThatAcceptsARecordMakesItsLayer) {
  struct Factory : LayerFactory {
    explicit Factory(LayerType made) : type(made) {}
    LayerType GetLayerType() const override { return type; }
    bool Accepts(uint32_t, uint32_t key) const override { return key == 1; }
    std::unique_ptr<CLayer> CreateLayer(const CImage& target, const LayerKindRecord&, SReadStream&,
                                        LayerID) const override {
      return MakeLayer(target.GetBounds(), kRed);
    }
    LayerType type;
  };
  // Both accept key 1, and lab answers although gray was registered first. Key 2 finds no taker.
  const Factory gray(LayerType::kGray), lab(LayerType::kLab);
  RegisterLayerFactory(gray);
  RegisterLayerFactory(lab);
  EXPECT_EQ(FindLayerTypeForRecord(0, 1), LayerType::kLab);
  EXPECT_EQ(FindLayerTypeForRecord(0, 2), std::nullopt);
  UnregisterLayerFactory(lab);
  // The stream may be empty because this factory makes its layer without reading it.
  SReadStream stream(std::span<const uint8_t>{}, std::endian::big);
  EXPECT_EQ(CreateLayerOfType(LayerType::kGray, image, {}, stream, kNoLayer)->GetBounds(), image.GetBounds());
  EXPECT_ANY_THROW(CreateLayerOfType(LayerType::kLab, image, {}, stream, kNoLayer));
  UnregisterLayerFactory(gray);
}

// Notes what it is told as text, so one string shows both the order and the number of reports. A
// clone starts with an empty string.
struct Extension : LayerExtension {
  using LayerExtension::LayerExtension;
  std::unique_ptr<LayerExtension> Clone(CLayer& layer) const override { return std::make_unique<Extension>(layer); }
  void Assign(const LayerExtension&) override {}
  void LayerDidChange(bool pixels_changed) override { heard += pixels_changed ? "pixels " : "layer "; }
  void LayerSettingsDidChange(const CLayerSettings& before, const CLayerSettings& now) override {
    heard += std::to_string(before.GetOpacity()) + ">" + std::to_string(now.GetOpacity()) + " ";
  }
  std::string heard;
};

// Extensions hear of changes at once, or once when the image has stopped deferring its reports.
TEST_F(LayerTest, TellsItsExtensions) {
  // The maker has to be registered before MakeLayer runs, because a layer gets its extensions
  // while it is made.
  const size_t slot = GetLayerExtensions().Register([](CLayer& layer) { return std::make_unique<Extension>(layer); });
  CLayer& added = image.AddLayer(MakeLayer({0, 0, 5, 5}, kRed));
  auto& extension = static_cast<Extension&>(*added.GetExtension(slot));
  // Drops whatever adding the layer may have reported.
  extension.heard.clear();
  added.SetOpacity(9);
  {
    // Two changes in one deferral are told as a single step from 9 to 7. In the next block
    // clipping changes along with the opacity, and one report of changed pixels stands for both.
    const StInvalDefer defer(image);
    added.SetOpacity(8);
    added.SetOpacity(7);
  }
  {
    const StInvalDefer defer(image);
    added.SetClipped(true);
    added.SetOpacity(6);
  }
  EXPECT_EQ(extension.heard, "255>9 9>7 pixels ");
  GetLayerExtensions().Unregister(slot);
}

TEST_F(LayerTest, AKindOfLayerCanHaveAnExtensionOfItsOwn) {
  struct ForIndexes : Extension {
    using Extension::Extension;
  };
  auto& registry = GetLayerExtensions();
  const size_t slot = registry.Register([](CLayer& layer) { return std::make_unique<Extension>(layer); });
  // This maker goes before the general one for indexed layers. ForIndexes is an Extension too, so
  // the casts below tell which of the two makers ran.
  registry.RegisterForKind(slot, LayerType::kIndexed,
                           [](CLayer& layer) { return std::make_unique<ForIndexes>(layer); });
  EXPECT_FALSE(dynamic_cast<ForIndexes*>(MakeLayer({0, 0, 1, 1}, kRed)->GetExtension(slot)));
  EXPECT_TRUE(dynamic_cast<ForIndexes*>(IndexedLayer({}, {}).GetExtension(slot)));

  // With the general maker gone, the kind's maker still holds the slot, and a pixel layer, which
  // finds no maker for itself there, throws. Once both are gone the slot is empty, and the next
  // Register hands it out again.
  registry.Unregister(slot);
  EXPECT_THROW(MakeLayer({0, 0, 1, 1}, kRed), NanoTrellis::NullPointerException);
  registry.UnregisterForKind(slot, LayerType::kIndexed);
  EXPECT_EQ(MakeLayer({0, 0, 1, 1}, kRed)->GetExtension(slot), nullptr);
  EXPECT_EQ(registry.Register([](CLayer& layer) { return std::make_unique<Extension>(layer); }), slot);
  registry.Unregister(slot);
}

TEST_F(LayerTest, AnIndexedLayerGrowsToTheImageWithItsFirstColor) {
  const IndexedLayer::Palette palette{{.red = 255, .alpha = 255}, {.blue = 9, .alpha = 255}};
  CLayer& indexed = image.AddLayer(std::make_unique<IndexedLayer>(Channel({0, 0, 4, 1}, 1), palette));
  indexed.SetOrigin({-2, 0});
  indexed.ExpandToImage();
  // The old pixels end at column 2 and show index 1, blue. The added ones hold index 0 and show
  // red.
  EXPECT_EQ(indexed.GetBounds(), (GRect{-2, 0, 100, 80}));
  const ImageTileArray pixels = image.ReadLayerTiles({0, 0, 3, 1}, indexed.GetLayerID());
  EXPECT_EQ(PixelAt(pixels, {1, 0}), (Pixel{0, 0, 9, 255}));
  EXPECT_EQ(PixelAt(pixels, {2, 0}), kRed);
}

}  // namespace

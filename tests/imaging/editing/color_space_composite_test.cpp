// Images of every colour space composite, in every blend mode.
#include <gtest/gtest.h>

#include "foundation/parallel.h"
#include "imaging/core/image/layer_renderer.h"
#include "imaging/core/layers/indexed_layer.h"
#include "imaging/core/layers/section_divider_layer.h"
#include "imaging/core/register_core.h"
#include "imaging/editing/register_editing.h"
#include "imaging/suites/blend/blend_suite.h"
#include "tests/imaging/color_spaces.h"
#include "tests/imaging/sample_layers.h"

using namespace Tamarind;

namespace {

// Gives the tests two overlapping noise layers in the colour space under test, and two ways to
// draw them: through the composite of an image, or straight through the layer renderer.
class ColorSpaceComposite : public testing::TestWithParam<const ColorSpace*> {
 protected:
  static void SetUpTestSuite() {
    RegisterImagingCore();
    RegisterEditing();
  }
  // A thread count set by one test must not carry over to the next.
  void TearDown() override { SetParallelThreads(0); }

  ImageTileArray Noise(const GRect& bounds) {
    StScratchImageTile tile(bounds, GetParam(), true);
    FillWithNoise(tile, random);
    // Rows above 140 become opaque and the rest keep their random alpha, so both kinds occur in
    // one layer. This draws from `random`, so the pixels depend on the order of calls.
    tile.GetPart({bounds.left, bounds.top, bounds.right, 140})
        .SetMaskOpaque();  // whole tiles, which have ways of their own
    return ImageTileArray(tile);
  }

  std::unique_ptr<CImage> MakeImage(BlendMode mode, uint8_t opacity) const {
    auto image = std::make_unique<CImage>(kBounds.right, kBounds.bottom, GetParam());
    image->AddLayer(std::make_unique<PixelLayer>(below));
    CLayer& top = image->AddLayer(std::make_unique<PixelLayer>(above));
    top.SetBlendMode(mode);
    top.SetOpacity(opacity);
    return image;
  }

  // Draws the layer stack directly, without asking the image for its composite.
  static ImageTileArray Render(const CImage& image, const GRect& rect) {
    StScratchImageTile tile(rect, image.GetColorSpace(), true);
    GetLayerRenderer().RenderTile(image.GetLayerStack(), tile);
    return ImageTileArray(tile);
  }

  static constexpr GRect kBounds{0, 0, 400, 200};
  // Has to stay above the two layers, whose initialisers draw from it; the fixed seed repeats the
  // same noise in each run.
  std::mt19937 random{3};
  // `below` ends at column 380 and `above` at row 190, which leaves an area with one layer and a
  // corner with none.
  const ImageTileArray below = Noise({0, 0, 380, 200}), above = Noise({-9, 0, 400, 190});
};

TEST_P(ColorSpaceComposite, IsTheSameWholeAndInPiecesOnOneThreadAndOnEight) {
  for (int32_t code = int32_t(BlendMode::kNormal); code <= int32_t(BlendMode::kHardMix); ++code) {
    // Codes without a blend procedure are passed over.
    if (!BlendSuite::ProcedureFor(BlendMode{code})) continue;
    for (const uint8_t opacity : {255, 150}) {
      SCOPED_TRACE(testing::Message() << "mode " << code << ", opacity " << int(opacity));
      const auto image = MakeImage(BlendMode{code}, opacity);
      const ImageTileArray whole = Render(*image, kBounds);
      for (const int threads : {1, 8}) {
        SetParallelThreads(threads);
        // A new image is made for each count, so the composite cannot come from an earlier one.
        EXPECT_TRUE(MakeImage(BlendMode{code}, opacity)->GetComposite() == whole) << threads;
      }
      // Two single pixels, one in the opaque rows and one below them, and a larger piece that
      // crosses row 140.
      for (const GRect& piece : {GRect{5, 7, 6, 8}, GRect{77, 170, 78, 171}, GRect{301, 101, 399, 197}})
        EXPECT_TRUE(Render(*image, piece).Equals(whole, piece));
    }
  }
}

TEST_P(ColorSpaceComposite, ShowsAnOpaqueLayerAndNothingWhereNoneIs) {
  const ImageTileArray composite = MakeImage(BlendMode::kNormal, 255)->GetComposite();
  // Down to row 140 `above` is opaque and hides the other layer; row 190 is the first one it no
  // longer reaches.
  EXPECT_TRUE(composite.Equals(above, {0, 0, 400, 140}));
  EXPECT_TRUE(composite.Equals(below, {0, 190, 1, 191}));
  EXPECT_TRUE(composite.IsTransparent({380, 190, 400, 200}));
}

TEST_P(ColorSpaceComposite, TakesGroupsMasksClippingAndBlendRanges) {
  const auto image = MakeImage(BlendMode::kMultiply, 200);
  const ImageTileArray plain = image->GetComposite();
  image->AddLayer(std::make_unique<SectionDividerLayer>(SectionDividerLayer::Kind::kGroupEnd, GetParam()));
  image->AddLayer(std::make_unique<PixelLayer>(Noise({20, 0, 400, 200}))).CreateLayerMask(200);
  CLayer& clipped = image->AddLayer(std::make_unique<PixelLayer>(below));
  clipped.SetClipped(true);
  // The settings are read after SetClipped, so writing them back below keeps the clipping.
  CLayerSettings settings = clipped.GetSettings();
  BlendRanges ranges;
  for (size_t i = 0; i < 2; ++i) ranges[i].underlying.white_low = 100;
  settings.SetBlendRanges(ranges);
  ChannelBitSet first;
  first.Add(0);
  settings.SetDisabledChannels(first);
  clipped.SetSettings(settings);
  image->AddLayer(std::make_unique<SectionDividerLayer>(SectionDividerLayer::Kind::kOpenFolder, GetParam()))
      .SetOpacity(200);

  const ImageTileArray composite = image->GetComposite();
  EXPECT_TRUE(composite == Render(*image, kBounds));
  // The group starts at column 20, and `below`, which starts at 0, is clipped to it. The columns
  // to the left must therefore look as they did before, while the last check makes sure that the
  // group shows at all.
  EXPECT_TRUE(composite.Equals(plain, {0, 0, 20, 140}));
  EXPECT_FALSE(composite == plain);
}

// Each test above runs once for every space that AllSpaces() returns.
INSTANTIATE_TEST_SUITE_P(Spaces, ColorSpaceComposite, testing::ValuesIn(AllSpaces()));

TEST(IndexedLayerInCMYK, HasNoBlackInk) {
  const IndexedLayer layer(Channel({0, 0, 1, 1}, 0), {NativeQuad{30, 20, 10, 255}});
  SamplePixel pixel(CMYKSpace(), {0, 0, 0, 0});
  layer.GetTile(pixel);
  // Red 10, green 20 and blue 30 become the samples for cyan, magenta and yellow. Samples count
  // backwards from ink, so 255 in the last one means no black.
  EXPECT_EQ(SamplesOf(pixel), (Samples{10, 20, 30, 255}));
}

}  // namespace

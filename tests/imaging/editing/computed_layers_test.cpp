// Adjustments and fills in a stack of layers.
#include <gtest/gtest.h>

#include "foundation/regions/grect_tile_iterator.h"
#include "imaging/colors/layers/adjustment_factory.h"
#include "imaging/colors/layers/generated_layer.h"
#include "imaging/core/register_core.h"
#include "imaging/editing/register_editing.h"
#include "tests/imaging/color_spaces.h"
#include "tests/imaging/record_layers.h"
#include "tests/imaging/sample_layers.h"

namespace Tamarind {
namespace {

constexpr GRect kAll{0, 0, 300, 150}, kBase{20, 10, 200, 140}, kMask{100, 30, 260, 120};
constexpr uint8_t kOpacity = 200, kMaskValue = 220;

ImageTileArray MakeNoise(const GRect& bounds, std::optional<uint8_t> alpha) {
  std::mt19937 random(unsigned(bounds.Area()));
  StScratchImageTile tile(bounds, RGBSpace(), true);
  FillWithNoise(tile, random);
  if (alpha) tile.FillMask(*alpha);
  return ImageTileArray(tile);
}

std::vector<std::unique_ptr<CLayer>> MakeAdjustments() {
  std::vector<std::unique_ptr<CLayer>> layers;
  for (const LayerRecord& record : GetSampleAdjustments())
    layers.push_back(ReadLayer(AdjustmentLayerFactory(), record));
  return layers;
}

std::vector<std::unique_ptr<CLayer>> MakeFills() {
  GradientPaint gradient;
  gradient.gradient = Gradient(Color(255, 0, 0), Color(0, 80, 255));
  gradient.style = GradientStyle::kRadial;
  PatternPaint pattern{.pattern = {}, .scale = kHundredPercent * 3 / 2, .phase = {2.5, 1}};
  pattern.pattern.SetTile(MakeNoise({0, 0, 7, 5}, 255));

  std::vector<std::unique_ptr<CLayer>> layers;
  const auto add = [&](std::shared_ptr<const LayerContentGenerator> generator) {
    layers.push_back(std::make_unique<GeneratedLayer>(LayerBasics{RGBSpace()}, generator));
  };
  add(std::make_shared<SolidColorGenerator>(Color(10, 200, 90)));
  add(std::make_shared<GradientGenerator>(gradient, true));
  add(std::make_shared<PatternGenerator>(pattern));
  return layers;
}

class ComputedLayers : public testing::Test {
 protected:
  static void SetUpTestSuite() {
    RegisterImagingCore();
    RegisterEditing();
  }

  static CLayer& AddMasked(CImage& image, const CLayer& original) {
    CLayer& layer = image.AddLayer(original.Clone());
    layer.SetOpacity(kOpacity);
    layer.SetLayerMaskDefaultColor(0);
    layer.SetLayerMask(Channel(kMask, kMaskValue));
    return layer;
  }

  static ImageTileArray RenderInPieces(const CImage& image, int32_t width, int32_t height) {
    ImageTileArray result(kAll, RGBSpace(), 255, 0, true);
    for (GRectTileIterator piece(kAll, width, height); piece.More(); piece.Next()) {
      StScratchImageTile tile(*piece, RGBSpace(), true);
      image.RenderCompositeTile(tile);
      result.WriteTile(tile);
    }
    return result;
  }

  // Inside `area`, the layer on top moves the colours below towards its own as far as mask and opacity say.
  static void ExpectMixedIn(const CImage& image, const ImageTileArray& below, const GRect& area) {
    const CLayer& layer = image.GetLayer(image.GetLayerCount() - 1);
    SCOPED_TRACE(testing::Message() << std::hex << layer.AdditionalInfoKey() << (layer.IsClipped() ? " clipped" : ""));
    StScratchImageTile before(kAll, RGBSpace(), true), full(kAll, RGBSpace(), true), after(kAll, RGBSpace(), true);
    below.ReadTile(before);
    layer.HasPixels() ? layer.GetTile(full) : layer.ApplyToTile(before, full);
    const ImageTileArray composite = image.GetCompositeArea(kAll);
    composite.ReadTile(after);

    double worst = 0;
    int changed = 0;
    for (int channel = 0; channel < 3; ++channel) {
      for (int32_t i = 0; i < kAll.Area(); ++i) {
        if (before.GetMask()[i] == 0) continue;
        const double share = area.Contains(GPoint{i % kAll.right, i / kAll.right}) * kOpacity * kMaskValue / 65025.0;
        const double from = before.GetPlane(channel)[i], got = after.GetPlane(channel)[i];
        worst = std::max(worst, std::abs(got - std::lerp(from, full.GetPlane(channel)[i], share)));
        changed += got != from;
      }
    }
    EXPECT_LE(worst, 1.5);
    EXPECT_GT(changed, area.Area());
    EXPECT_TRUE(composite.GetChannel(kAlphaChannel) == below.GetChannel(kAlphaChannel));
    EXPECT_TRUE(RenderInPieces(image, 37, 53) == RenderInPieces(image, kAll.right, kAll.bottom));
  }
};

TEST_F(ComputedLayers, ShowThroughMaskOpacityAndClipping) {
  CImage stack(kAll.right, kAll.bottom);
  stack.AddLayer(std::make_unique<PixelLayer>(MakeNoise(kAll, 255)));
  stack.AddLayer(std::make_unique<PixelLayer>(MakeNoise(kBase, 255)));
  const ImageTileArray below = stack.GetCompositeArea(kAll);
  for (const auto& layers : {MakeAdjustments(), MakeFills()}) {
    for (const auto& original : layers) {
      CImage image = stack;
      CLayer& layer = AddMasked(image, *original);
      ExpectMixedIn(image, below, kMask);
      layer.SetClipped(true);
      ExpectMixedIn(image, below, kMask.Intersection(kBase));
    }
  }
}

TEST_F(ComputedLayers, ThatAdjustLeaveTransparencyAlone) {
  CImage stack(kAll.right, kAll.bottom);
  stack.AddLayer(std::make_unique<PixelLayer>(MakeNoise(kBase, std::nullopt)));
  for (const auto& original : MakeAdjustments()) {
    CImage image = stack;
    AddMasked(image, *original);
    ExpectMixedIn(image, stack.GetCompositeArea(kAll), kMask.Intersection(kBase));
  }
}

}  // namespace
}  // namespace Tamarind

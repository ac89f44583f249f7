#include "imaging/editing/layer_editor.h"

#include <gtest/gtest.h>

#include "imaging/core/animation/animation.h"
#include "imaging/core/layers/indexed_layer.h"
#include "imaging/core/register_core.h"
#include "imaging/editing/register_editing.h"
#include "imaging/pixels/scaling/resample_channel.h"
#include "imaging/pixels/scaling/transform_handles.h"
#include "tests/imaging/sample_layers.h"
#include "tests/imaging/sample_paths.h"

using namespace Tamarind;

namespace {

constexpr GRect kSquare{10, 10, 30, 30};

class LayerEditorTest : public testing::Test {
 protected:
  static void SetUpTestSuite() {
    RegisterImagingCore();
    RegisterEditing();
  }

  CLayer& AddMaskedLayer() {
    CLayer& masked = image.AddLayer(MakeLayer(kSquare, kRed));
    masked.SetLayerMask(Channel(kSquare, 200));
    masked.SetVectorMask(MakeRectPath(kSquare));
    return masked;
  }
  IndexedLayer& AddIndexedLayer() {
    const IndexedLayer::Palette palette{{.red = 255, .alpha = 255}, {.blue = 250, .alpha = 255}, {.alpha = 0}};
    return static_cast<IndexedLayer&>(image.AddLayer(std::make_unique<IndexedLayer>(Channel(kSquare), palette)));
  }

  // Full at (10, 10), half beside it.
  static Channel MakeCoverage() {
    Channel coverage({0, 0, 12, 12});
    coverage.SetPixel({10, 10}, 255);
    coverage.SetPixel({11, 10}, 128);
    return coverage;
  }
  static std::vector<Pixel> FirstPixelsOf(const CLayer& source) {
    const ImageTileArray pixels = source.Rasterize();
    return {PixelAt(pixels, {10, 10}), PixelAt(pixels, {11, 10}), PixelAt(pixels, {12, 10})};
  }

  CImage image{100, 80};
  const Color blue{0, 0, 255};
};

// The letters stand for the content, the layer mask and the vector mask.
TEST_F(LayerEditorTest, TargetAndLinksDecideWhatFollows) {
  const struct {
    char target;
    std::string linked, moved, transformed;
  } kCases[] = {
      {'c', "lv", "clv", "clv"}, {'c', "v", "cv", "cv"}, {'c', "", "c", "c"},   {'l', "l", "cl", "clv"},
      {'l', "v", "lv", "l"},     {'l', "", "l", "l"},    {'v', "v", "cv", "v"}, {'v', "l", "lv", "v"},
  };
  for (const auto& row : kCases) {
    SCOPED_TRACE(&row - kCases);
    const auto changed_by = [&](const std::function<void(CLayer&)>& edit) {
      CLayer& layer = AddMaskedLayer();
      layer.SetLayerMaskTarget(row.target == 'l');
      layer.SetVectorMaskTarget(row.target == 'v');
      layer.SetLayerMaskLinked(row.linked.starts_with('l'));
      layer.SetVectorMaskLinked(row.linked.ends_with('v'));
      edit(layer);
      const std::pair<char, GRect> parts[] = {
          {'c', layer.GetBounds()}, {'l', layer.GetMaskRect()}, {'v', layer.GetVectorMaskBounds(true)}};
      std::string changed;
      for (const auto& [letter, rect] : parts)
        if (rect != kSquare) changed += rect == kSquare.MovedBy({60, 0}) ? letter : '?';
      return changed;
    };
    const PixelFlip flip(image.GetBounds(), true, false);
    EXPECT_EQ(changed_by([](CLayer& layer) { GetLayerEditor(layer).Offset({60, 0}); }), row.moved);
    EXPECT_EQ(changed_by([&](CLayer& layer) {
                CLayerSettings settings = layer.GetSettings();
                OffsetLayerSettings(image, settings, {60, 0});
                layer.SetSettings(settings);
              }),
              row.moved);
    EXPECT_EQ(changed_by([](CLayer& layer) { GetLayerEditor(layer).OffsetAll({60, 0}); }), "clv");
    EXPECT_EQ(changed_by([&](CLayer& layer) { GetLayerEditor(layer).Transform(flip, 2, false); }), row.transformed);
    EXPECT_EQ(changed_by([&](CLayer& layer) { GetLayerEditor(layer).Transform(flip, 2, true); }), "clv");
  }
}

TEST_F(LayerEditorTest, AnExpandedLayerCoversTheImageAfterAMove) {
  CLayer& layer = AddMaskedLayer();
  LayerEditor& editor = GetLayerEditor(layer);
  editor.ExpandToImage();
  editor.BeginEdit();
  editor.Offset({5, 0});
  editor.EndEdit();
  EXPECT_EQ(layer.GetBounds(), image.GetBounds());
  EXPECT_EQ(layer.GetMaskRect(), image.GetBounds());
  editor.TrimToContent();
  editor.EndEdit();
  EXPECT_EQ(layer.GetBounds(), kSquare.MovedBy({5, 0}));
}

TEST_F(LayerEditorTest, CropsPixelsAndMask) {
  CLayer& layer = AddMaskedLayer();
  image.GetComposite();
  GetLayerEditor(layer).SetBounds({0, 0, 20, 20});
  EXPECT_EQ(layer.GetContentBounds(), (GRect{10, 10, 20, 20}));
  EXPECT_EQ(layer.GetMaskRect(), (GRect{0, 0, 20, 20}));
  EXPECT_EQ(layer.GetMaskNonDefaultBounds(), (GRect{10, 10, 20, 20}));
  EXPECT_EQ(PixelAt(image.GetComposite(), {25, 25})[3], 0);

  CLayer& whole = image.AddLayer(MakeLayer(image.GetBounds(), kRed));
  GetLayerEditor(whole).SetBounds({5, 5, 5, 9});
  EXPECT_TRUE(whole.GetContentBounds().IsEmpty());
}

TEST_F(LayerEditorTest, TurnsAndScalesPixelsAndIndexes) {
  IndexedLayer& indexed = AddIndexedLayer();
  indexed.FillIndexRect({10, 10, 11, 30}, 2);
  for (CLayer* layer : {&image.AddLayer(MakeLayer(kSquare, kRed)), static_cast<CLayer*>(&indexed)}) {
    GetLayerEditor(*layer).Resample(2, 0.5, ResampleMethod::kBicubic);
    EXPECT_EQ(layer->GetBounds(), (GRect{20, 5, 60, 15}));
    GetLayerEditor(*layer).Rotate({0, 0}, 90, true);
    EXPECT_EQ(layer->GetBounds(), (GRect{-15, 20, -5, 60}));
  }
  EXPECT_EQ(indexed.GetIndexChannel().FindUniformValue({-15, 20, -5, 22}), 2);
  EXPECT_EQ(indexed.GetIndexChannel().FindUniformValue({-15, 22, -5, 60}), 0);
}

TEST_F(LayerEditorTest, ATurnedLayerHasNoRimOfUnseenColours) {
  ImageTileArray pixels(image.GetBounds(), image.GetColorSpace(), 0, 0, true);
  pixels.FillRect(kSquare, 255, 255);
  auto& layer = static_cast<PixelLayer&>(image.AddLayer(std::make_unique<PixelLayer>(pixels)));
  GetLayerEditor(layer).Rotate({20, 20}, 30, true);
  const ImageTileArray turned = layer.GetPixels();
  const GRect& bounds = turned.GetBounds();
  EXPECT_TRUE(turned.GetChannel(0).Equals(Channel(bounds, 255), bounds, &turned.GetChannel(kAlphaChannel)));
}

TEST_F(LayerEditorTest, AnUnlinkedVectorMaskStaysWhetherThereIsALayerMaskOrNot) {
  CLayer& layer = AddMaskedLayer();
  layer.SetLayerMask({});
  layer.SetVectorMaskLinked(false);
  GetLayerEditor(layer).Transform(PixelFlip(image.GetBounds(), true, false), 2, false);
  EXPECT_EQ(layer.GetVectorMaskBounds(true), kSquare);
}

TEST_F(LayerEditorTest, AVectorMaskKeepsItsPlaceInEveryFrame) {
  CLayer& layer = image.AddLayer(MakeLayer(kSquare, kRed));
  Animation& animation = GetAnimation(image);
  animation.InsertNewFrame();
  layer.SetVectorMask(MakeRectPath(kSquare));
  GetLayerEditor(layer).Offset({5, 0});
  const ScalingTransform twice(image.GetBounds(), {0, 0, 200, 160});
  GetLayerEditor(layer).Transform(twice, 0, true);
  image.SetSize(200, 160);
  image.BroadcastSizeChange(*twice.GetMatrix());
  EXPECT_EQ(layer.GetVectorMaskBounds(true), (GRect{30, 20, 70, 60}));
  animation.SetCurrentFrame(0);
  EXPECT_EQ(layer.GetVectorMaskBounds(true), (GRect{20, 20, 60, 60}));
  EXPECT_EQ(layer.GetContentBounds(), (GRect{20, 20, 60, 60}));
}

TEST_F(LayerEditorTest, TrackedBoundsStandStill) {
  CLayer& layer = image.AddLayer(MakeLayer(kSquare, kRed));
  LayerEditor& editor = GetLayerEditor(layer);
  editor.BeginBoundsTracking();
  editor.Erase({20, 0, 100, 80}, Channel(image.GetBounds(), 255), blue, 255);
  EXPECT_EQ(layer.ComputeBounds(false, true), kSquare);
  editor.EndBoundsTracking();
  EXPECT_EQ(layer.ComputeBounds(false, true), (GRect{10, 10, 20, 30}));
}

TEST_F(LayerEditorTest, FillsAndErasesPixels) {
  constexpr Pixel kFaint{255, 0, 0, 100};
  const std::vector<Pixel> tinted{{0, 0, 255, 100}, {127, 0, 128, 100}, kFaint};
  const auto result_of = [&](bool locked, const std::function<void(LayerEditor&)>& edit) {
    CLayer& layer = image.AddLayer(MakeLayer(kSquare, kFaint));
    if (locked) layer.ToggleLocks();
    edit(GetLayerEditor(layer));
    return FirstPixelsOf(layer);
  };
  const auto fill = [&](bool preserve) {
    return [&, preserve](LayerEditor& editor) {
      editor.Fill(image.GetBounds(), MakeCoverage(), blue, BlendMode::kNormal, 255, preserve);
    };
  };
  const auto erase = [&](LayerEditor& editor) { editor.Erase(image.GetBounds(), MakeCoverage(), blue, 255); };
  EXPECT_EQ(result_of(false, fill(false))[0], kBlue);
  EXPECT_EQ(result_of(false, fill(true)), tinted);
  EXPECT_EQ(result_of(true, fill(false)), tinted);
  EXPECT_EQ(result_of(true, erase), tinted);
  const std::vector<Pixel> erased = result_of(false, erase);
  EXPECT_EQ(erased[0][3], 0);
  EXPECT_EQ(erased[1], (Pixel{255, 0, 0, 50}));
  EXPECT_EQ(erased[2], kFaint);
}

TEST_F(LayerEditorTest, PaintsAMaskThatIsTheTarget) {
  CLayer& layer = AddMaskedLayer();
  LayerEditor& editor = GetLayerEditor(layer);
  layer.SetLocks({.level = LayerLocks::Level::kPixels});
  EXPECT_FALSE(editor.CanErase());
  layer.SetLayerMaskTarget(true);
  EXPECT_TRUE(editor.CanErase());
  editor.Fill(image.GetBounds(), MakeCoverage(), Color(), BlendMode::kNormal, 128, false);
  EXPECT_EQ(layer.GetLayerMask().GetPixel({10, 10}), 100);
  editor.Erase(image.GetBounds(), MakeCoverage(), Color(255, 255, 255), 0);
  EXPECT_EQ(layer.GetLayerMask().GetPixel({10, 10}), 255);
  EXPECT_EQ(layer.GetLayerMask().GetPixel({12, 10}), 200);
  EXPECT_EQ(FirstPixelsOf(layer), std::vector(3, kRed));
}

TEST_F(LayerEditorTest, CoveredIndexesTakeTheNearestColor) {
  IndexedLayer& layer = AddIndexedLayer();
  GetLayerEditor(layer).Fill(image.GetBounds(), MakeCoverage(), blue, BlendMode::kMultiply, 255, false);
  EXPECT_EQ(FirstPixelsOf(layer), (std::vector<Pixel>{{0, 0, 250, 255}, {0, 0, 250, 255}, kRed}));
  GetLayerEditor(layer).Erase({0, 0, 50, 11}, Channel(image.GetBounds(), 1), blue, 0);
  EXPECT_EQ(layer.GetIndexChannel().FindBoundsAbove(kSquare, 1), (GRect{10, 10, 30, 11}));
}

}  // namespace

#include "webdoc/hot_spots/image_map_fitting.h"

#include <gmock/gmock.h>

#include <random>

#include "imaging/core/styles/kinds/stroke_fx.h"
#include "imaging/editing/image_editor.h"
#include "imaging/editing/image_geometry.h"
#include "tests/imaging/sample_effects.h"
#include "tests/webdoc/layered_document.h"
#include "webdoc/hot_spots/enclosing_circle.h"
#include "webdoc/hot_spots/shape_raster.h"
#include "webdoc/layers/layer_image_map.h"

using Tamarind::Channel;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

constexpr GRect kSquare{10, 10, 20, 20}, kDiscBox{20, 30, 61, 71};

Channel Covering(std::initializer_list<GRect> rects) {
  Channel shape(kPage);
  for (const GRect& rect : rects) shape.FillRect(rect, 1);
  return shape;
}

Channel MakeDisc() {
  Channel shape(kPage);
  DrawShape(shape, GEllipse(kDiscBox));
  return shape;
}

std::vector<GRect> BoundsOfShapes(const CImageMapShapes& shapes) {
  std::vector<GRect> bounds;
  for (size_t index = 0; index < shapes.GetCount(); ++index) bounds.push_back(shapes.GetBounds(index));
  return bounds;
}

class LayerImageMaps : public LayeredDocument {
 protected:
  CLayer& AddShape(const Channel& shape) {
    Tamarind::ImageTileArray pixels = MakePixels(kPage, kRed);
    pixels.SetChannel(shape, Tamarind::kAlphaChannel);
    return image_.AddLayer(std::make_unique<Tamarind::PixelLayer>(pixels));
  }
  CImageMapShapes Fit(EImageMapShape kind, const CLayer& layer, float quality = 100) {
    CImageMap map = MakeLayerBasedImageMap(kind, layer.GetLayerID());
    map.quality = quality;
    return GetFittedShapes(map, &image_);
  }
  GPolygon FitPolygon(const CLayer& layer, float quality) {
    return std::get<CImageMapShapes::Polygons>(Fit(EImageMapShape::kPolygon, layer, quality).Get()).at(0);
  }
  ImageMapID AddMapOf(const CLayer& layer) {
    CImageMapList maps = document_.GetImageMaps();
    const ImageMapID id = maps.AddImageMap(MakeLayerBasedImageMap(EImageMapShape::kRectangle, layer.GetLayerID()));
    document_.SetImageMaps(maps, true);
    LinkLayersToImageMaps(document_);
    return id;
  }
};

TEST_F(LayerImageMaps, EachPatchGetsAShape) {
  const struct {
    const char* name;
    Channel shape;
    std::vector<GRect> rects, circles, polygons;
  } layers[] = {
      {"nothing", Covering({}), {}, {}, {}},
      {"a pixel", Covering({{5, 5, 6, 6}}), {}, {}, {}},
      {"2 x 2", Covering({{5, 5, 7, 7}}), {}, {}, {{5, 5, 6, 6}}},
      {"3 x 2", Covering({{5, 5, 8, 7}}), {{5, 5, 7, 6}}, {{5, 4, 7, 6}}, {{5, 5, 7, 6}}},
      {"a square", Covering({kSquare}), {{10, 10, 19, 19}}, {{8, 8, 21, 21}}, {{10, 10, 19, 19}}},
      {"two squares",
       Covering({kSquare, {50, 5, 60, 15}}),
       {{50, 5, 59, 14}, {10, 10, 19, 19}},
       {{48, 3, 61, 16}, {8, 8, 21, 21}},
       {{50, 5, 59, 14}, {10, 10, 19, 19}}},
      {"a square in a cup",
       Covering({kSquare, {25, 10, 30, 30}, {0, 25, 30, 30}, {0, 12, 5, 30}}),
       {{0, 10, 29, 29}},
       {{-3, 2, 32, 37}},
       {{10, 10, 19, 19}, {0, 10, 29, 29}}},
      {"a disc", MakeDisc(), {{20, 30, 60, 70}}, {{20, 30, 61, 71}}, {{20, 30, 60, 70}}},
  };
  for (const auto& [name, shape, rects, circles, polygons] : layers) {
    const CLayer& layer = AddShape(shape);
    EXPECT_EQ(BoundsOfShapes(Fit(EImageMapShape::kRectangle, layer)), rects) << name;
    EXPECT_EQ(BoundsOfShapes(Fit(EImageMapShape::kCircle, layer)), circles) << name;
    EXPECT_EQ(BoundsOfShapes(Fit(EImageMapShape::kPolygon, layer)), polygons) << name;
  }
}

TEST_F(LayerImageMaps, ALargeDitheredAreaIsOnePatch) {
  constexpr int32_t kSide = 400;
  Channel dots(GRect::FromSize(kSide, kSide));
  for (int32_t y = 0; y < kSide; ++y)
    for (int32_t x = y % 2; x < kSide; x += 2) dots.FillRect({x, y, x + 1, y + 1}, 255);
  Tamarind::ImageTileArray pixels = MakePixels(dots.GetBounds(), kRed);
  pixels.SetChannel(dots, Tamarind::kAlphaChannel);
  const CLayer& layer = image_.AddLayer(std::make_unique<Tamarind::PixelLayer>(pixels));
  for (const EImageMapShape kind : {EImageMapShape::kCircle, EImageMapShape::kPolygon}) {
    const CImageMapShapes shapes = Fit(kind, layer);
    EXPECT_EQ(shapes.GetCount(), 1u);
    EXPECT_TRUE(shapes.HitTest({kSide / 2, kSide / 2}));
  }
}

TEST_F(LayerImageMaps, LowerQualityKeepsFewerPoints) {
  const CLayer& square = AddLayer({10, 10, 50, 50});
  EXPECT_EQ(FitPolygon(square, 100).GetPoints().size(), 4u * 39);
  const GPolygon simple = FitPolygon(square, 80);
  EXPECT_EQ(simple.GetPoints().size(), 4u);
  EXPECT_TRUE(simple.Contains({15, 15}) && simple.Contains({44, 44}));
  EXPECT_EQ(FitPolygon(AddLayer(kSquare), 0).GetPoints().size(), 4u * 9);  // rather than too few for an area
}

TEST_F(LayerImageMaps, MasksTakeAwayAndEffectsAdd) {
  CLayer& layer = AddShape(Covering({kSquare}));
  image_.AddLayerMask(layer.GetLayerID(), 0);
  Channel mask(kPage);
  mask.FillRect({15, 0, 100, 100}, 255);
  layer.SetLayerMask(mask);
  EXPECT_THAT(BoundsOfShapes(Fit(EImageMapShape::kRectangle, layer)), ElementsAre(GRect{15, 10, 19, 19}));

  CLayer& stroked = AddLayer(kSquare);
  CLayerFX stroke = EffectsWith({EffectIndex::kStroke});
  stroke.SetStrokePosition(StrokePosition::kOutside);
  stroke.SetStrokeSize(3);
  stroked.SetLayerEffects(stroke);
  EXPECT_EQ(FitPolygon(stroked, 100).GetBounds(), (GRect{7, 7, 22, 22}));
}

TEST_F(LayerImageMaps, OnlyCirclesDoWithoutTheirLayer) {
  CImageMap rects = MakeLayerBasedImageMap(EImageMapShape::kRectangle, image_.NewLayerID());
  CImageMap circles = MakeLayerBasedImageMap(EImageMapShape::kCircle, image_.NewLayerID());
  circles.shapes.Add(GEllipse(kSquare));
  EXPECT_THROW(FitToLayer(rects, &image_), NanoTrellis::NullPointerException);
  EXPECT_EQ(GetFittedShapes(circles, nullptr).GetCount(), 1u);
  EXPECT_EQ(GetFittedShapes(circles, &image_).GetCount(), 0u);
}

TEST_F(LayerImageMaps, ShapesBecomeMapsOfTheirOwnOrASelection) {
  const CLayer& layer = AddShape(Covering({kSquare, {50, 50, 60, 60}}));
  for (const EImageMapShape kind : {EImageMapShape::kRectangle, EImageMapShape::kCircle, EImageMapShape::kPolygon}) {
    CImageMap map = MakeLayerBasedImageMap(kind, layer.GetLayerID());
    const CImageMapList maps = MakeImageMaps(map, &image_);
    ASSERT_EQ(maps.GetCount(), 2u);
    EXPECT_FALSE(maps.GetMaps()[1]->IsLayerBased());
    EXPECT_TRUE(maps.GetMaps()[1]->shapes.HitTest({55, 55}));

    Tamarind::ImageEditor& editor = Tamarind::GetImageEditor(image_);
    editor.DeselectAll();
    AddToSelection(map, layer);
    EXPECT_EQ(editor.GetSelectionBounds(), map.shapes.GetBounds(0).Union(map.shapes.GetBounds(1)));
    EXPECT_EQ(editor.GetSelectionPixel({15, 15}), 255);
    EXPECT_EQ(editor.GetSelectionPixel({35, 35}), 0);
  }
}

TEST_F(LayerImageMaps, AMapFollowsItsLayerAsTheFirstFrameShowsIt) {
  CLayer& layer = AddLayer(kSquare);
  const ImageMapID id = AddMapOf(layer);
  {
    const StSuspendImageMapChanges suspended;
    layer.OffsetOrigins({5, 0});
  }
  EXPECT_THAT(document_.GetPendingLayerChanges().image_maps, IsEmpty());
  Frames().InsertNewFrame();
  layer.OffsetOrigins({50, 0});
  EXPECT_THAT(document_.GetPendingLayerChanges().image_maps, ElementsAre(id));

  ImageRecorder recorder;
  document_.AddListener(&recorder);
  FlushPendingImageMapChanges(document_);
  EXPECT_THAT(document_.GetPendingLayerChanges().image_maps, IsEmpty());
  EXPECT_THAT(BoundsOfShapes(document_.GetImageMaps().FindImageMap(id)->shapes), ElementsAre(GRect{15, 10, 24, 19}));
  RefitImageMaps(document_, {id, id}, image_);
  RefitImageMaps(document_, {id}, CImage(1, 1));
  EXPECT_THAT(recorder.messages, ElementsAre(CImageDocData::kImageMapListChangedMessage));

  ResizeImage(image_, 2 * kPage.Width(), kPage.Height(), ResampleMethod::kNearest);
  FlushPendingImageMapChanges(document_);
  EXPECT_THAT(BoundsOfShapes(document_.GetImageMaps().FindImageMap(id)->shapes), ElementsAre(GRect{30, 10, 49, 19}));
}

TEST_F(LayerImageMaps, AMapFollowsWhatTakesItsLayersPlace) {
  const CLayer& layer = AddLayer(kSquare);
  const ImageMapID id = AddMapOf(layer);
  image_.ReplaceLayer(layer.GetLayerID(), MakeLayer({0, 0, 8, 9}, kRed), false);
  FlushPendingImageMapChanges(document_);
  EXPECT_THAT(BoundsOfShapes(document_.GetImageMaps().FindImageMap(id)->shapes), ElementsAre(GRect{0, 0, 7, 8}));
}

TEST_F(LayerImageMaps, AMapFollowsItsLayerWhenFramesBeginToShareItsPlace) {
  CLayer& layer = AddLayer(kSquare);
  const ImageMapID id = AddMapOf(layer);
  layer.SetLayerEffects(EffectsWith({EffectIndex::kOuterGlow}));
  Frames().InsertNewFrame();
  layer.SetOrigin({30, 0});
  Tamarind::GetImageEditor(image_).SelectOnlyLayer(layer.GetLayerID());  // makes it as large as the page
  for (const bool shared : {true, false}) {
    layer.SetFlagBits(kUnifyPosition, shared);
    FlushPendingImageMapChanges(document_);
    EXPECT_THAT(BoundsOfShapes(document_.GetImageMaps().FindImageMap(id)->shapes),
                ElementsAre(GRect{10, 10, 19, 19}.MovedBy({shared ? 30 : 0, 0})));
  }
}

TEST_F(LayerImageMaps, AMapGoesWithItsLayerButNotWithADuplicate) {
  CLayer& layer = AddLayer(kSquare);
  const ImageMapID first = AddMapOf(layer), second = AddMapOf(image_.GetLayer(0));
  std::unique_ptr<CLayer> duplicate = layer.Clone();
  EXPECT_EQ(GetLayerImageMap(*duplicate)->GetImageMapID(), first);
  image_.RemoveLayer(image_.AddLayer(std::move(duplicate)));
  EXPECT_EQ(document_.GetImageMaps().GetCount(), 2u);

  const FrameSetID over = Frames().DuplicateFrameSet();
  Vireo::Rollover rollover;
  rollover.AddState({over, u"", {}, EWhichState::kOver});
  document_.SetRollover(first, rollover);
  EXPECT_FALSE(GetLayerImageMap(*image_.RemoveLayer(layer))->HasLink());
  EXPECT_EQ(document_.GetImageMaps().FindImageMap(second)->number, 1u);
  EXPECT_FALSE(document_.HasRollovers());
  EXPECT_FALSE(Frames().HasFrameSet(over));

  CImageMapList maps = document_.GetImageMaps();
  CImageMap users = CImageMap::FromShape(kSquare);
  users.id = second;
  maps.ReplaceImageMap(users);
  document_.SetImageMaps(maps, true);
  AddLayer(kPage);
  image_.RemoveLayer(image_.GetLayer(0));
  EXPECT_EQ(document_.GetImageMaps().GetCount(), 1u);  // the user's map stays
}

TEST_F(LayerImageMaps, AMapFollowsToTheNextFrameThatBecomesTheFirst) {
  CLayer& layer = AddLayer(kSquare);
  const ImageMapID id = AddMapOf(layer);
  Frames().InsertNewFrame();
  layer.OffsetOrigins({50, 0});
  FlushPendingImageMapChanges(document_);
  Frames().DeleteFrame(0);
  FlushPendingImageMapChanges(document_);
  EXPECT_THAT(BoundsOfShapes(document_.GetImageMaps().FindImageMap(id)->shapes), ElementsAre(GRect{60, 10, 69, 19}));
}

TEST(EnclosingCircle, HoldsAllPointsAndCannotBeMovedToBeSmaller) {
  std::minstd_rand random;
  for (size_t count = 1; count < 300; ++count) {
    std::vector<GPoint> points(count % 30 + 1);
    for (GPoint& point : points) point = {int32_t(random() % 12), int32_t(random() % 12)};
    const auto reach_from = [&](double x, double y) {
      double reach = 0;
      for (const GPoint point : points) reach = std::max(reach, std::hypot(point.x - x, point.y - y));
      return reach;
    };
    const Circle circle = FindEnclosingCircle(points);
    ASSERT_NEAR(reach_from(circle.x, circle.y), circle.radius, 1e-6);
    for (double angle = 0; angle < 6.3; angle += 0.1)
      ASSERT_GE(reach_from(circle.x + std::cos(angle) / 100, circle.y + std::sin(angle) / 100), circle.radius - 1e-6);
  }
}

TEST(ShapeRaster, PolygonsKeepTheirRuleAndMayHaveSmoothEdges) {
  const GPolygon twice_round({{0, 0}, {9, 0}, {9, 9}, {0, 9}, {0, 0}, {6, 0}, {6, 6}, {0, 6}});
  for (const WindingRule rule : {WindingRule::kNonZero, WindingRule::kEvenOdd}) {
    Channel drawn({2, 2, 20, 20}), expected = drawn;
    DrawShape(drawn, twice_round, ShapeEdges::kHard, rule);
    expected.FillRect({0, 0, 9, 9}, 255);
    if (rule == WindingRule::kEvenOdd) expected.FillRect({0, 0, 6, 6}, 0);
    EXPECT_TRUE(drawn == expected);
  }
  Channel smooth(kPage);
  DrawShape(smooth, GPolygon({{0, 0}, {10, 10}, {0, 10}}), ShapeEdges::kSmooth);
  EXPECT_EQ(smooth.GetPixel({4, 5}), 255);
  EXPECT_NEAR(smooth.GetPixel({5, 5}), 128, 5);
  EXPECT_EQ(smooth.GetPixel({6, 5}), 0);
}

}  // namespace

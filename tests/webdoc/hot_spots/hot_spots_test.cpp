#include <gtest/gtest.h>

#include "foundation/exceptions.h"
#include "imaging/geometry/float_matrix.h"
#include "webdoc/hot_spots/image_map_list.h"
#include "webdoc/hot_spots/rollover.h"

using Vireo::Rollover;

namespace {

Rollover MakeRollover(std::initializer_list<int32_t> frame_sets) {
  Rollover rollover;
  for (int32_t frame_set : frame_sets)
    rollover.AddState({.frame_set = FrameSetID(frame_set), .name = {}, .remote_slices = {}});
  return rollover;
}

TEST(Rollover, KindMovesFromStateToState) {
  Rollover rollover = MakeRollover({1, 2});
  rollover.SetStateKind(EWhichState::kOver, FrameSetID(1));
  Rollover copy = rollover;
  rollover.SetStateKind(EWhichState::kOver, FrameSetID(2));
  EXPECT_EQ(rollover.GetStateFrameSet(EWhichState::kOver), FrameSetID(2));
  EXPECT_EQ(rollover.CountStates(), 1u);
  rollover.SetStateKind(EWhichState::kOver, kNoFrameSet);
  EXPECT_EQ(rollover.CountStates(), 0u);
  EXPECT_EQ(copy.GetStateFrameSet(EWhichState::kOver), FrameSetID(1));
}

TEST(Rollover, ActiveStateHandsOverToItsNeighbour) {
  const struct {
    int32_t active;
    size_t removed;
    int32_t active_then;
  } cases[] = {{1, 0, 2}, {3, 2, 2}, {3, 0, 3}};
  for (const auto& [active, removed, active_then] : cases) {
    Rollover rollover = MakeRollover({1, 2, 3});
    rollover.SetActiveFrameSet(FrameSetID(active));
    rollover.RemoveStateAt(removed);
    EXPECT_EQ(rollover.GetActiveFrameSet(), FrameSetID(active_then));
  }
}

TEST(ImageMapShapes, HitTest) {
  CImageMapShapes rect(CImageMapShapes::Rects{{10, 10, 20, 20}});
  CImageMapShapes circle(CImageMapShapes::Ellipses{GEllipse({0, 0, 10, 10})});
  CImageMapShapes square(CImageMapShapes::Polygons{GPolygon({{0, 0}, {10, 0}, {10, 10}, {0, 10}})});
  CImageMapShapes flat(CImageMapShapes::Polygons{GPolygon({{0, 5}, {10, 5}, {20, 5}})});
  // Products of these coordinates don't fit into 32 bits.
  CImageMapShapes huge(CImageMapShapes::Polygons{GPolygon({{0, 0}, {1000000, 0}, {0, 1000000}})});
  const struct {
    const CImageMapShapes& shapes;
    GPoint point;
    bool hits;
  } cases[] = {
      {rect, {10, 10}, true}, {rect, {20, 20}, true},         {rect, {21, 15}, false},
      {circle, {5, 0}, true}, {circle, {10, 5}, true},        {circle, {1, 1}, false},
      {square, {5, 5}, true}, {square, {5, 10}, false},       {square, {15, 5}, false},
      {flat, {5, 5}, false},  {huge, {400000, 500000}, true}, {huge, {600000, 500000}, false},
  };
  for (const auto& [shapes, point, hits] : cases) EXPECT_EQ(shapes.HitTest(point), hits) << point.x << ' ' << point.y;
}

TEST(ImageMapShapes, CircleThatTouchesDoesNotIntersect) {
  GEllipse circle({0, 0, 10, 10});
  EXPECT_FALSE(circle.IntersectsRect({10, 0, 20, 10}));
  EXPECT_TRUE(circle.IntersectsRect({9, 0, 20, 10}));
  EXPECT_FALSE(circle.IntersectsRect({9, 9, 20, 20}));
}

TEST(Rollover, ActiveStateMoves) {
  Rollover rollover = MakeRollover({1, 2, 3});
  rollover.SetActiveFrameSet(FrameSetID(1));
  rollover.MoveState(FrameSetID(1), 3);
  EXPECT_EQ(rollover.FindStateIndex(FrameSetID(1)), 2u);
  EXPECT_EQ(rollover.GetActiveFrameSet(), FrameSetID(2));
  rollover.RemoveState(FrameSetID(2));
  EXPECT_EQ(rollover.GetActiveFrameSet(), FrameSetID(3));
  EXPECT_THROW(rollover.ReplaceState(FrameSetID(2), {}), NanoTrellis::AssertionFailedException);
}

TEST(ImageMapShapes, Transform) {
  const struct {
    CImageMap map;
    FloatMatrix matrix;
    GRect bounds;
  } cases[] = {
      {CImageMap::FromShape(GEllipse({0, 0, 10, 20})), FloatMatrix::Scale(2, 2), {0, 10, 20, 30}},
      {CImageMap::FromShape(GRect{0, 0, 5, 5}), FloatMatrix::Scale(-0.5, 0.5), {-3, 0, 0, 3}},
      {CImageMap::FromShape(GPolygon({{0, 0}, {4, 0}, {0, 2}})), FloatMatrix::Rotate(180), {-4, -2, 0, 0}},
  };
  for (auto [map, matrix, bounds] : cases) {
    map.shapes.Transform(matrix);
    map.shapes.Offset({1, 2});
    EXPECT_EQ(map.shapes.GetBounds(0), bounds.MovedBy({1, 2}));
  }
}

TEST(ImageMapShapes, PolygonMeetsRect) {
  const GRect rect{10, 10, 20, 20};
  EXPECT_TRUE(GPolygon({{INT32_MIN, INT32_MIN}, {INT32_MAX, 0}, {0, INT32_MAX}}).MeetsRect(rect));  // around it
  EXPECT_TRUE(GPolygon({{11, 11}, {15, 11}, {11, 15}}).MeetsRect(rect));
  EXPECT_TRUE(GPolygon({{0, 14}, {30, 15}, {0, 16}}).MeetsRect(rect));
  EXPECT_FALSE(GPolygon({{0, 0}, {15, 0}, {0, 15}}).MeetsRect(rect));  // only its bounds do
}

TEST(ImageMapList, NumbersFollowPlaces) {
  CImageMapList first;
  std::vector<ImageMapID> ids;
  for (const char16_t* url : {u"a", u"b", u"c"}) {
    CImageMap map;
    map.url = url;
    ids.push_back(first.AddImageMap(map));
  }
  const auto spell = [](const CImageMapList& maps) {
    std::string text;
    for (const auto& map : maps) text += map->number == text.size() + 1 ? (map->url.UTF8() + "?").substr(0, 1) : "!";
    return text;
  };
  const std::pair<std::function<void(CImageMapList&)>, const char*> edits[] = {
      {[&](CImageMapList& maps) { maps.RemoveImageMap(ids[0]); }, "bc"},
      {[&](CImageMapList& maps) { maps.InsertImageMap({}, ids[1]); }, "a?bc"},
      {[&](CImageMapList& maps) { maps.MoveImageMapAfter(ids[0], ids[1]); }, "bac"},
      {[&](CImageMapList& maps) { maps.MoveImageMapBefore(ids[2], ids[1]); }, "acb"},
      {[&](CImageMapList& maps) { maps.ArrangeImageMaps({ids[0]}, ImageMapMove::kToEnd); }, "bca"},
      {[&](CImageMapList& maps) {
         maps.ArrangeImageMaps({ids[0], ids[1]}, ImageMapMove::kForward);
       },
       "cab"},
      {[&](CImageMapList& maps) { maps.ArrangeImageMaps({ids[0]}, ImageMapMove::kBack); }, "abc"},
      {[&](CImageMapList& maps) {
         CImageMap map;
         map.id = ImageMapID(5);
         maps.ReplaceImageMap(ids[1], map);
       },
       "a?c"},
  };
  for (const auto& [edit, order] : edits) {
    CImageMapList maps = first;
    edit(maps);
    EXPECT_EQ(spell(maps), order);
  }
  EXPECT_EQ(spell(first), "abc");
  EXPECT_EQ(first.FindImageMap(ids[1])->GetName().UTF8(), "ImageMap_02");
}

}  // namespace

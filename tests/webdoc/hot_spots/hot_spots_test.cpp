#include <gtest/gtest.h>

#include "foundation/exceptions.h"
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

TEST(ImageMapList, NumbersFollowPlaces) {
  CImageMapList maps;
  CImageMap map;
  map.id = ImageMapID(8);
  maps.AddImageMap(map);
  map.id = ImageMapID(9);
  maps.AddImageMap(map);
  CImageMapList copy = maps;
  EXPECT_EQ(copy, maps);
  maps.RemoveImageMap(ImageMapID(8));
  EXPECT_EQ(maps.FindImageMap(ImageMapID(9))->GetName(), u"ImageMap_01");
  EXPECT_EQ(copy.FindImageMap(ImageMapID(9))->GetName(), u"ImageMap_02");
  EXPECT_NE(copy, maps);
}

}  // namespace

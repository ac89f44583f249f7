/*
 * Checks rectangle arithmetic: union, overlap and containment with empty rectangles, distances too
 * large for 32 bits, tiles cut off at the far edges, and the helpers that centre, pin, scale and
 * map rectangles.
 */
#include <gtest/gtest.h>

#include <vector>

#include "foundation/regions/grect.h"
#include "foundation/regions/grect_tile_iterator.h"
#include "foundation/regions/rect_fitting.h"

TEST(GRect, CombinesWithOthers) {
  const GRect empty{5, 5, 5, 9}, square{0, 0, 10, 10};
  EXPECT_EQ(empty.Union({1, 2, 3, 4}), (GRect{1, 2, 3, 4}));
  EXPECT_EQ(square.Union(empty), square);
  EXPECT_EQ(square.Intersection({5, -5, 20, 5}), (GRect{5, 0, 10, 5}));
  EXPECT_FALSE(square.Overlaps({10, 0, 20, 10}));  // they only touch
  EXPECT_TRUE(square.Overlaps({9, 9, 20, 20}));
  EXPECT_FALSE(square.Overlaps(empty));
  // An empty rectangle counts as contained wherever it lies.
  EXPECT_TRUE(square.Contains(GRect{50, 50, 50, 50}));
  EXPECT_FALSE(square.Contains(GRect{5, 5, 11, 6}));
  EXPECT_EQ((GPoint{0, 0}.SquaredDistanceTo({100000, 0})), 10'000'000'000);
  EXPECT_EQ((GPoint{INT32_MIN, 3}.ManhattanDistanceTo({INT32_MAX, 1})), int64_t{UINT32_MAX} + 2);
}

TEST(GRectTileIterator, WalksRowByRow) {
  std::vector<GRect> tiles;
  GRectTileIterator tile({0, 0, 250, 130}, 128, 128);
  EXPECT_EQ(tile.CountTiles(), 4);
  for (; tile.More(); tile.Next()) tiles.push_back(*tile);
  EXPECT_EQ(tiles,
            (std::vector<GRect>{{0, 0, 128, 128}, {128, 0, 250, 128}, {0, 128, 128, 130}, {128, 128, 250, 130}}));
  EXPECT_FALSE(GRectTileIterator({3, 3, 3, 9}, 8, 8).More());
}

TEST(RectFitting, PlacesRectangles) {
  const GRect bounds{0, 0, 100, 100};
  // Half of the width 11 is taken as 5, so the left edge is -3 - 5 = -8.
  EXPECT_EQ(CenterOnPoint({0, 0, 11, 10}, {-3, 20}), (GRect{-8, 15, 3, 25}));
  EXPECT_EQ(CenterIn({5, 5, 15, 15}, {0, 0, 11, 12}), (GRect{0, 1, 10, 11}));
  EXPECT_EQ(PinInside({-5, 0, 5, 10}, bounds), (GRect{0, 0, 10, 10}));
  // Already wider than the bounds and covering them sideways, it moves only up, by 5.
  EXPECT_EQ(PinInside({-5, 95, 200, 105}, bounds), (GRect{-5, 90, 200, 100}));
  // Too large to fit, it is moved only until it covers the bounds: right by 50 and up by 10.
  EXPECT_EQ(PinInside({-150, 10, 50, 210}, bounds), (GRect{-100, 0, 100, 200}));
  EXPECT_EQ(ScaleToFit({0, 0, 200, 100}, bounds, false), (GRect{0, 0, 100, 50}));
  EXPECT_EQ(ScaleToFit({0, 0, 200, 100}, bounds, true), (GRect{0, 25, 100, 75}));
  EXPECT_EQ(ScaleToFit({7, 7, 57, 57}, bounds, false), (GRect{0, 0, 50, 50}));
  // The scale of 0.1 would leave no height, so it is held at 1.
  EXPECT_EQ(ScaleToFit({0, 0, 1000, 1}, bounds, false), (GRect{0, 0, 100, 1}));
  EXPECT_EQ(MapPoint({15, 7}, {10, 5, 20, 5}, {0, 40, 100, 80}), (GPoint{50, 40}));  // no height
  // The scale is 2.5. The left offset -2.5 rounds to -3 and gives 7; the right offset 7.5 rounds
  // to 8 and gives 18.
  EXPECT_EQ(MapRect({-1, 0, 3, 4}, {0, 0, 4, 4}, {10, 10, 20, 20}), (GRect{7, 10, 18, 20}));
}

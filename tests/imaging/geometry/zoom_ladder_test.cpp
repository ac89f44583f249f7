/*
 * Steps zooms in and out from rungs, from between them and from beyond the ends, where 16 and 0.01
 * are the limits.
 */
#include "imaging/geometry/zoom_ladder.h"

#include <gtest/gtest.h>

TEST(ZoomLadder, StepsFromAnyZoomAndStopsAtTheEnds) {
  const struct {
    double zoom, in, out;
  } cases[] = {{1, 2, 2.0 / 3}, {0.7, 1, 2.0 / 3},    {16, 16, 12},
               {40, 16, 16},    {0.012, 0.015, 0.01}, {0.01, 0.015, 0.01}};
  for (const auto& [zoom, in, out] : cases) {
    EXPECT_EQ(GetNextZoomIn(zoom), in) << zoom;
    EXPECT_EQ(GetNextZoomOut(zoom), out) << zoom;
  }
}

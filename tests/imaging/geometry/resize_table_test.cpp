#include "imaging/geometry/resize_table.h"

#include <gmock/gmock.h>

#include "imaging/geometry/rect_mapping.h"

using testing::ElementsAre;

namespace {

TEST(ScaleCoordinate, RoundsTheSameWayOnBothSidesOfZero) {
  const struct {
    int32_t value, source, target;
    std::array<int32_t, 4> results;  // down, up, nearest, by the pixel's centre
  } cases[] = {
      {1, 3, 2, {0, 1, 1, 1}},
      {-1, 3, 2, {-1, 0, -1, -1}},
      {1, 2, 1, {0, 1, 1, 0}},
      {-1, 2, 1, {-1, 0, 0, -1}},
      {3, 2, 4, {6, 6, 6, 7}},
      {5, 0, 0, {5, 5, 5, 5}},
      {2000000000, 1, 2000000000, {INT32_MAX, INT32_MAX, INT32_MAX, INT32_MAX}},
      {-5, 0, 1, {INT32_MIN, INT32_MIN, INT32_MIN, INT32_MIN}},
  };
  for (const auto& c : cases) {
    EXPECT_THAT(c.results, ElementsAre(ScaleCoordinate(c.value, c.source, c.target, ScaleRounding::kDown),
                                       ScaleCoordinate(c.value, c.source, c.target, ScaleRounding::kUp),
                                       ScaleCoordinate(c.value, c.source, c.target, ScaleRounding::kNearest),
                                       ScaleCoordinate(c.value, c.source, c.target, ScaleRounding::kPixelCenter)))
        << c.value;
  }
  const RectMapping mapping{{0, 0, 3, 3}, {10, 20, 12, 22}};
  EXPECT_EQ(mapping.MapRect({1, 1, 2, 2}), (GRect{10, 20, 12, 22}));
}

TEST(ResampleKernel, HoldsTheEditorsWeights) {
  EXPECT_THAT(MakeResampleKernel(Interpolation::kLinear).GetWeights(127), ElementsAre(128, 16256));
  EXPECT_THAT(MakeResampleKernel(Interpolation::kCubic).GetWeights(0), ElementsAre(0, 16384, 0, 0));
  EXPECT_THAT(MakeResampleKernel(Interpolation::kCubic).GetWeights(64), ElementsAre(-1536, 9728, 9728, -1536));
  EXPECT_THAT(MakeResampleKernel(Interpolation::kSmoothCubic).GetWeights(0),
              ElementsAre(-446, 1537, 14202, 1537, -446, 0));
  EXPECT_EQ(MakeResampleKernel(Interpolation::kCubic, 0.25, 0.25).taps, 16);
  EXPECT_EQ(MakeResampleKernel(Interpolation::kSmoothCubic, 0.25, 0.25).taps, 20);
  EXPECT_EQ(MakeResampleKernel(Interpolation::kSharpCubic, 0.25, 0.25).taps, 18);
}

ResizeTable MakeTable(int32_t from, int32_t to, Interpolation interpolation) {
  return MakeResizeTable({0, from, 0, to, 0, double(to)}, interpolation);
}

TEST(ResizeTable, PlacesSamples) {
  const ResizeTable cubic = MakeTable(10, 4, Interpolation::kCubic);
  EXPECT_THAT(cubic.positions, ElementsAre(0, 3, 5, 8));
  EXPECT_THAT(cubic.phases, ElementsAre(96, 32, 96, 32));
  EXPECT_TRUE(cubic.boxes.empty());

  const ResizeTable linear = MakeTable(10, 4, Interpolation::kLinear);
  EXPECT_THAT(linear.boxes, ElementsAre(2, 3, 2, 3));
  EXPECT_TRUE(linear.phases.empty());

  const ResizeTable half = MakeTable(100, 50, Interpolation::kLinear);
  EXPECT_TRUE(half.boxes.empty());
  EXPECT_EQ(half.positions[1], 2);
  EXPECT_EQ(half.phases[1], 64);

  const ResizeTable strong = MakeTable(9, 2, Interpolation::kCubic);
  EXPECT_THAT(strong.boxes, ElementsAre(1, 1, 1, 1, 1, 1, 1, 2));
  EXPECT_THAT(strong.positions, ElementsAre(1, 5));
  EXPECT_THAT(strong.phases, ElementsAre(64, 64));

  EXPECT_THAT(MakeTable(7, 3, Interpolation::kNearest).positions, ElementsAre(1, 3, 5));
  EXPECT_THAT(MakeTable(7, 1, Interpolation::kCubic).boxes, ElementsAre(7));
}

}  // namespace

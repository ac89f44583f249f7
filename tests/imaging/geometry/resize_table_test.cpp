/*
 * Fixes how coordinates are scaled and how resize tables choose source samples, weights and
 * averaging boxes. ScaleCoordinate carries the four roundings; MakeTable then builds tables for an
 * axis that starts at zero, and the perspective cases build theirs from a shifted one. A table
 * gives a position and a phase in 128ths for each output pixel, or box lengths of source pixels to
 * average, or both when a strong reduction averages first and filters afterwards. Many
 * expectations can be recomputed from the pixel centres.
 */
#include "imaging/geometry/resize_table.h"

#include <gmock/gmock.h>

#include "foundation/exceptions.h"
#include "imaging/geometry/quarter_turns.h"
#include "imaging/geometry/rect_mapping.h"

using testing::ElementsAre;

namespace {

TEST(ScaleCoordinate, RoundsTheSameWayOnBothSidesOfZero) {
  const struct {
    int32_t value, source, target;
    // Halves go up on both sides of zero, 0.5 to 1 and -0.5 to 0. Equal lengths leave the value
    // alone even when both are zero, and a zero source otherwise gives the limit on the value's
    // side.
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
  // The default rounding is outwards: 1 * 2 / 3 goes down to 0 and 2 * 2 / 3 up to 2, before the
  // target's origin is added.
  EXPECT_EQ(mapping.MapRect({1, 1, 2, 2}), (GRect{10, 20, 12, 22}));
}

TEST(ResampleKernel, HoldsTheEditorsWeights) {
  // Weights are in units of 1 / 16384, so at phase 127 of 128 the first sample keeps 16384 / 128 =
  // 128.
  EXPECT_THAT(MakeResampleKernel(Interpolation::kLinear).GetWeights(127), ElementsAre(128, 16256));
  EXPECT_THAT(MakeResampleKernel(Interpolation::kCubic).GetWeights(0), ElementsAre(0, 16384, 0, 0));
  EXPECT_THAT(MakeResampleKernel(Interpolation::kCubic).GetWeights(64), ElementsAre(-1536, 9728, 9728, -1536));
  // Even at phase 0 the neighbours have weight, so this kernel changes an image that keeps its
  // size.
  EXPECT_THAT(MakeResampleKernel(Interpolation::kSmoothCubic).GetWeights(0),
              ElementsAre(-446, 1537, 14202, 1537, -446, 0));
  // Reducing to a quarter widens the cubic from 4 taps to 4 / 0.25 = 16.
  EXPECT_EQ(MakeResampleKernel(Interpolation::kCubic, 0.25, 0.25).taps, 16);
  EXPECT_EQ(MakeResampleKernel(Interpolation::kSmoothCubic, 0.25, 0.25).taps, 20);
  EXPECT_EQ(MakeResampleKernel(Interpolation::kSharpCubic, 0.25, 0.25).taps, 18);
}

ResizeTable MakeTable(int32_t from, int32_t to, Interpolation interpolation) {
  return MakeResizeTable({0, from, 0, to, {0, double(to)}}, interpolation);
}

TEST(ResizeTable, PlacesSamples) {
  const ResizeTable cubic = MakeTable(10, 4, Interpolation::kCubic);
  // The centre of output pixel 0 lies at 0.5 * 2.5 - 0.5 = 0.75, hence position 0 and phase 0.75 *
  // 128 = 96; the next lies at 3.25.
  EXPECT_THAT(cubic.positions, ElementsAre(0, 3, 5, 8));
  EXPECT_THAT(cubic.phases, ElementsAre(96, 32, 96, 32));
  EXPECT_TRUE(cubic.boxes.empty());

  const ResizeTable linear = MakeTable(10, 4, Interpolation::kLinear);
  // The boxes end at 2, 5, 7 and 10, so together they use each source pixel once.
  EXPECT_THAT(linear.boxes, ElementsAre(2, 3, 2, 3));
  EXPECT_TRUE(linear.phases.empty());

  const ResizeTable half = MakeTable(100, 50, Interpolation::kLinear);
  // At exactly a half there are no boxes: pixel 1 lies at 2.5, midway between samples 2 and 3.
  EXPECT_TRUE(half.boxes.empty());
  EXPECT_EQ(half.positions[1], 2);
  EXPECT_EQ(half.phases[1], 64);

  const ResizeTable strong = MakeTable(9, 2, Interpolation::kCubic);
  // Eight boxes first bring 9 pixels down to 8, and the cubic then reduces 8 to 2, with centres at
  // 1.5 and 5.5.
  EXPECT_THAT(strong.boxes, ElementsAre(1, 1, 1, 1, 1, 1, 1, 2));
  EXPECT_THAT(strong.positions, ElementsAre(1, 5));
  EXPECT_THAT(strong.phases, ElementsAre(64, 64));

  EXPECT_THAT(MakeTable(7, 3, Interpolation::kNearest).positions, ElementsAre(1, 3, 5));
  EXPECT_THAT(MakeTable(7, 1, Interpolation::kCubic).boxes, ElementsAre(7));
}

TEST(ResampleKernel, HasThreeKindsBeyondTheUsers) {
  EXPECT_THAT(MakeResampleKernel(Interpolation::kSoftCubic).GetWeights(0),
              ElementsAre(-510, 1816, 13770, 1816, -510, 0));
  EXPECT_THAT(MakeResampleKernel(Interpolation::kSpline, 0.3).GetWeights(64),
              ElementsAre(323, -1940, 9808, 9808, -1940, 323));
  const ResampleKernel sinc = MakeResampleKernel(Interpolation::kSinc, 0.3);
  EXPECT_EQ(sinc.taps, 16);
  EXPECT_NEAR(sinc.GetWeights(64)[7], 16384 * 0.6325, 5);
  // Zero is no kind either, so a value that was never set is refused like one out of range.
  for (const int32_t code : {-1, 0, 8})
    EXPECT_THROW(MakeResampleKernel(Interpolation(code)), NanoTrellis::AssertionFailedException) << code;
}

TEST(ResizeTable, FollowsAPerspective) {
  const ResizeAxis axis{100, 200, 0, 50, {0, 50}};
  // A ratio of 0.98 is near enough to 1 to be treated as linear.
  EXPECT_TRUE(MakeAxisResizeTable(1, 0.98, axis, Interpolation::kCubic).axis.perspective.IsLinear());
  EXPECT_TRUE(PerspectiveRatio(0, 0).IsLinear());
  EXPECT_EQ(PerspectiveRatio(1, -90).ratio, 7);

  const ResizeTable table = MakeAxisResizeTable(1, 3, axis, Interpolation::kNearest);
  // Halfway along the source, the ratio of 3 gives 0.5 / (0.5 + 0.5 * 3) = 0.25 of the 50, not
  // half.
  EXPECT_EQ(PerspectiveMap(150, axis.source, axis.mapped, table.axis.perspective), 12.5);
  EXPECT_EQ(InversePerspectiveMap(12.5, axis.source, axis.mapped, table.axis.perspective), 150);
  EXPECT_EQ(table.GetSourceSpan({12, 13}).low, 150);
  EXPECT_EQ(table.GetDestSpan({150, 200}).low, 12);
  // The factors are 1 / 3 and 1 with 30 fractional bits.
  EXPECT_THAT(table.GetStepper(0).end_factors, ElementsAre(357913941, 1 << 30));
  EXPECT_EQ(MakeAxisResizeTable(1, 3, axis, Interpolation::kCubic).kernel.taps, 4);  // never widened
}

TEST(QuarterTurns, LeaveAnEighthAtMost) {
  // Angles are in hundredths of a degree. Exactly 45 degrees stays as a rest, while 45.01 becomes
  // a quarter turn and -44.99; 450 degrees equals a single quarter turn.
  const std::tuple<int32_t, Orientation, int32_t> cases[] = {
      {18000, {true, true, false}, 0},    {-18000, {true, true, false}, 0},
      {45000, {false, true, true}, 0},    {4500, {}, 4500},
      {4501, {false, true, true}, -4499}, {-4501, {true, false, true}, 4499},
  };
  for (const auto& [angle, orientation, rest] : cases) {
    EXPECT_EQ(NormalizeQuarterTurns(angle).orientation, orientation) << angle;
    EXPECT_EQ(NormalizeQuarterTurns(angle).rest, rest) << angle;
  }
  // Both sides are (100 + 200) * 0.7071 = 212.13, rounded up to 213.
  EXPECT_EQ(RotatedSize({100, 200}, 4500), (VPoint{213, 213}));
}

}  // namespace

/*
 * Pins down rectangles, matrices, quads and mappings by exact values. A VRect lists top, left,
 * bottom, right and a FloatPoint its row before its column, while a GRect starts with its left
 * edge and a CornerQuad::Point with the horizontal value; swapped arguments would still compile
 * but mean something else. The iterators run to their end to fix the order of their pieces, and
 * the steppers are held against direct mapping.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <climits>

#include "foundation/exceptions.h"
#include "imaging/geometry/corner_quad.h"
#include "imaging/geometry/rect_mapping.h"
#include "imaging/geometry/rect_pieces.h"
#include "imaging/suites/short_rect.h"

namespace {

using testing::ElementsAre;

TEST(VRect, KeepsItsOwnRules) {
  // Rectangles that touch at a corner meet in an empty one at that corner, while a gap gives the
  // zero rectangle.
  EXPECT_EQ(IntersectRect({0, 0, 10, 10}, {10, 10, 20, 20}), (VRect{10, 10, 10, 10}));
  EXPECT_EQ(IntersectRect({0, 0, 10, 10}, {11, 0, 20, 10}), VRect{});
  // The empty rectangle is not skipped: its corner at zero stretches the union to {0, 0, 7, 8}.
  EXPECT_EQ(UnionRect({}, {5, 6, 7, 8}), (VRect{0, 0, 7, 8}));
  EXPECT_FALSE((VRect{0, 0, 5, 5}).Contains({9, 9, 9, 9}));

  const VRect huge{-2000000000, 0, 2000000000, 1};
  // The height of 4000000000 stops at INT_MAX, and ToShort clamps too, whereas the CRect sum below
  // wraps from 32767 to -32768.
  EXPECT_EQ(huge.GetSize(), (VPoint{INT_MAX, 1}));
  EXPECT_EQ(huge.ToShort().ToString(), "CRect(0, -32768, 1, 32767)");
  EXPECT_EQ((VPoint{5, 6}).ToString(), "VPoint(6, 5)");
  EXPECT_EQ((CRect{32767, 1, 2, 3} + CRect{1, 1, 1, 1}), (CRect{-32768, 2, 3, 4}));
  // For these two points neither < nor >= holds, so one can't stand for the negation of the other.
  EXPECT_FALSE((CPoint{1, 2} < CPoint{2, 1}) || (CPoint{1, 2} >= CPoint{2, 1}));

  // Going from level 1 to 0 halves the edges and rounds outwards, -1.5 to -2 and 2.5 to 3.
  EXPECT_EQ(ScaleRectByLevel(1, {-3, -3, 5, 5}, 0), (VRect{-2, -2, 3, 3}));
  EXPECT_EQ(ScaleRectByLevel(0, {1, 2, 3, 4}, 2), (VRect{4, 8, 12, 16}));
  EXPECT_THAT((std::array{GridFloor(-1, 0, 384), GridFloor(383, 0, 384), GridCeil(1, 0, 384)}),
              ElementsAre(-384, 0, 384));
}

TEST(FloatRect, HoldsItsEdgesAndRoundsHalvesUp) {
  FloatRect rect = FloatRect::Absent();
  // Growing an absent rectangle leaves it absent, so the point included next sets all four edges.
  rect.Outset(5);
  rect.Include({2.5, -3.5});
  EXPECT_TRUE(rect.Touches({2.5, -9, 9, 9}));
  EXPECT_EQ(rect.GetEnclosingVRect(), (VRect{2, -4, 3, -3}));
  EXPECT_EQ((FloatPoint{-2.5, 1e300}).Round(), (VPoint{-2, INT_MAX}));
  // A value below both neighbours goes down (1.7 to 1), one above both goes up (1.2 to 2), and the
  // others go to the nearest.
  EXPECT_THAT((std::array{RoundBetween(9, 1.7, 9), RoundBetween(0, 1.2, 0), RoundBetween(0, 1.7, 9),
                          RoundBetween(1.2, 1.2, 1.2)}),
              ElementsAre(1, 2, 2, 1));
}

TEST(FloatMatrix, ChainsAndInverts) {
  const FloatMatrix matrix = FloatMatrix::MakeRectToRect({0, 0, 10, 20}, {5, 5, 25, 45});
  EXPECT_EQ(matrix.Map({10, 20}), (FloatPoint{25, 45}));
  const FloatMatrix turned = matrix.Concat(FloatMatrix::Rotate(90));
  // The matrix acts first and the turn second: (10, 20) becomes (25, 45), then (45, -25).
  EXPECT_EQ(turned.Map({10, 20}), (FloatPoint{45, -25}));
  EXPECT_EQ(turned.Concat(turned.Invert()), FloatMatrix{});
  // A scale this small counts as having no inverse and gives zeros, but a source rectangle without
  // height throws.
  EXPECT_EQ(FloatMatrix::Scale(1e-4, 1e-4).Invert(), (FloatMatrix{0, 0, 0, 0}));
  EXPECT_THROW(FloatMatrix::MakeRectToRect({1, 0, 1, 5}, {}), NanoTrellis::OperationFailedException);
}

TEST(Quad, HasHandlesBoundsAndAMatrix) {
  const Quad quad = RectToQuad({0, 0, 10, 20});
  EXPECT_EQ(QuadHandlePoint(quad, 7, {}), (FloatPoint{10, 10}));
  EXPECT_EQ((QuadHandles{quad, 2, 0, {}}).HandlePoint(true), (FloatPoint{5, 10}));
  // The first is 30000 high, yet from -0.5 to 29999.5 it touches 30001 rows.
  EXPECT_TRUE(QuadTooBig({-0.5, 0, 29999.5, 1}) && !QuadTooBig({0, 0, 30000, 30000}));

  CornerQuad corners = QuadFromRect(GRect{0, 0, 10, 5});
  corners.TransformQuad(FloatMatrix::Rotate(90));
  EXPECT_EQ(corners[2], (CornerQuad::Point{-5, 10}));
  EXPECT_EQ(ToGRect(corners.GetBounds().GetEnclosingVRect()), (GRect{-5, 0, 0, 10}));
  EXPECT_EQ(QuadToAffine(VRect{1, 1, 3, 5}, corners.GetQuad()).Map({3, 5}), (FloatPoint{10, -5}));
}

TEST(RectMapping, RoundsRectanglesInEveryWay) {
  const RectMapping mapping = RectMapping::FromRects({0, 0, 4, 2}, {0, 0, 2, 5});
  // The unrounded result is {-0.5, 2.5, 1.5, 7.5}. Mode 0 rounds down, 1 up, 2 to the nearest, 5
  // outwards and 6 inwards.
  const VRect expected[] = {{-1, 2, 1, 7}, {0, 3, 2, 8},  {0, 3, 2, 8}, {-1, 3, 2, 7},
                            {-1, 2, 1, 7}, {-1, 2, 2, 8}, {0, 3, 1, 7}, {-1, 2, 2, 6}};
  for (int mode = 0; mode < 8; ++mode)
    EXPECT_EQ(mapping.MapRect({-1, 1, 3, 3}, RectRounding(mode)), expected[mode]) << mode;
  EXPECT_EQ(mapping.MapRectFloat({-1, 1, 3, 3}), (FloatRect{-0.5, 2.5, 1.5, 7.5}));
  EXPECT_TRUE(mapping.IsEquivalent(RectMapping::FromSizes({8, 4}, {4, 10})) && !mapping.IsEquivalent(kIdentityMapping));

  EXPECT_EQ(RectMapping{}.MapPoint({-7, 9}, ScaleRounding::kUp), (VPoint{-7, 9}));
  // The scale is a half: (2147483647 + 9) / 2 = 1073741828, so the sum before halving exceeds an
  // int.
  EXPECT_EQ(RectMapping::FromRects({-9, 0, 1, 1}, {0, 0, 5, 1}).MapCoordinate(INT_MAX, false, ScaleRounding::kDown),
            1073741828);
}

TEST(RectMapping, SteppersFollowThePixelCentres) {
  const RectMapping mapping = RectMapping::FromRects({3, 3, 10, 10}, {-5, 1, 12, 4});
  EdgeStepper down, across;
  VPoint point = mapping.SetUpPointSteppers({-20, -20}, down, across);
  // Each stepper moves once a pixel, so an error in any step would carry on into the later points.
  for (int32_t i = -20; i < 20; ++i, point = point + VPoint{down.Step(), across.Step()}) {
    ASSERT_EQ(point, mapping.MapPoint({i, i}, ScaleRounding::kPixelCenter));
  }
}

TEST(RectPieces, ComeInTheirOrder) {
  const auto split = [](const VRect& cut) {
    std::vector<VRect> pieces;
    RectSplitIterator iterator({0, 0, 10, 10}, cut);
    bool is_inside = false;
    for (VRect piece; iterator.Next(piece, is_inside); pieces.push_back(piece))
      EXPECT_EQ(is_inside, cut.Contains(piece));
    return pieces;
  };
  // The cut is first clipped to {2, 0, 10, 5}; pieces come row by row, each from the left.
  EXPECT_THAT(split({2, -2, 15, 5}),
              ElementsAre(VRect{0, 0, 2, 5}, VRect{0, 5, 2, 10}, VRect{2, 0, 10, 5}, VRect{2, 5, 10, 10}));
  EXPECT_THAT(split({10, 0, 20, 5}), ElementsAre(VRect{0, 0, 10, 10}));

  std::vector<VRect> strips;
  RectDifferenceIterator iterator({2, 2, 5, 5}, {0, 0, 10, 10});
  for (VRect strip; iterator.Next(strip);) strips.push_back(strip);
  // The left and right strips take the full height, and those above and below fill the columns
  // between.
  EXPECT_THAT(strips, ElementsAre(VRect{0, 0, 10, 2}, VRect{0, 5, 10, 10}, VRect{0, 2, 2, 5}, VRect{5, 2, 10, 5}));
}

TEST(Quad, CountsThePixelsThatItTouches) {
  Quad quad = RectToQuad({0, 0, 30000, 20});
  EXPECT_FALSE(QuadBoundsTooBig(quad));
  QuadOffset(quad, {-0.5, 0.25});
  EXPECT_TRUE(QuadBoundsTooBig(quad));
  // Subpixels are 32 to a pixel: -0.5 gives -16 and 20.25 gives 648.
  EXPECT_EQ(QuadCornerSubpixel(quad, 1), (VPoint{-16, 648}));
}

}  // namespace

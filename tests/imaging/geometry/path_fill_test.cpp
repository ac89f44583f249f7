/*
 * Checks path rendering from curve pieces up to finished coverage. Curves are split into monotone
 * pieces, polygon edges become crossings per row in a SpanBuffer, and components are combined in
 * order into 8-bit levels. Results are compared with rows worked out by hand, known areas, a
 * second way of stepping the same edges, or the same path rendered in pieces or moved. The last
 * tests cover bounds, knots and the builder.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <numeric>
#include <random>

#include "imaging/geometry/paths/path_builder.h"
#include "tests/imaging/geometry/test_paths.h"

namespace {

using enum PathOperation;
using testing::Each;
using testing::ElementsAre;

TEST(Bezier, PiecesAreMonotone) {
  // v turns at t = 0.25 and 0.75 and h near 0.26 and 0.74, which makes four cuts and so five
  // pieces.
  const CurvePieces pieces = MakeMonotoneSegments(Cubic{{{0, 0}, {90, 200}, {-60, -120}, {30, 80}}});
  EXPECT_EQ(pieces.size(), 5u);
  for (const SubpixelCubic& piece : pieces) {
    const Cubic curve{FloatPoint::From(piece[0]), FloatPoint::From(piece[1]), FloatPoint::From(piece[2]),
                      FloatPoint::From(piece[3])};
    // A monotone piece cannot leave the box of its end points; the margin of 1 absorbs rounded
    // coordinates.
    FloatRect ends = FloatRect::Absent();
    for (const FloatPoint end : {curve[0], curve[3]}) ends.Include(end);
    ends.Outset(1);
    for (double t = 0; t < 1; t += 0.05) {
      const FloatPoint point = EvaluateBezier(curve, t);
      EXPECT_TRUE(ends.Touches({point.v, point.h, point.v, point.h}));
    }
  }
}

TEST(Bezier, RefittingFollowsAPerspective) {
  struct Perspective : FloatPointMapper {
    void Map(FloatPoint& point, double) const override { point = point * (1 / (1 + point.h / 300)); }
  } perspective;
  const Cubic arch{{{0, 0}, {200, 50}, {200, 250}, {0, 300}}};
  Cubic fitted = arch, plain = arch;
  for (FloatPoint& point : plain) perspective.Map(point, 0);
  ASSERT_TRUE(MapBezierThrough(fitted, perspective));
  // The middle of arch, (150, 150), maps to (100, 100). A curve is judged by how near it passes to
  // that point, at whatever t.
  FloatPoint top = EvaluateBezier(arch, 0.5);
  perspective.Map(top, 0.5);
  const auto distance = [&](const Cubic& curve) {
    double nearest = 1e9;
    for (double t = 0; t < 1; t += 0.001)
      nearest = std::min(nearest, std::hypot(EvaluateBezier(curve, t).v - top.v, EvaluateBezier(curve, t).h - top.h));
    return nearest;
  };
  EXPECT_LT(distance(fitted), distance(plain) / 3);
  EXPECT_EQ(fitted[3], plain[3]);
}

TEST(Shape, AMappingWithoutSizesLeavesASmoothPathInPlace) {
  const VDPath circle = FilledPath({CircleOutline({5, 5}, 4)});
  std::vector<uint8_t> mask(100);
  RenderShapeIntoBuffer(circle, mask.data(), {0, 0, 10, 10}, 10, RectMapping{});
  EXPECT_EQ(mask, RenderMask(circle, {0, 0, 10, 10}));
}

TEST(SpanBuffer, EdgesCrossRowsWhereTheCellWalkDoes) {
  std::mt19937 random(1);
  const auto coordinate = [&] { return int32_t(random() % 40 * 16 + random() % 2); };
  for (int round = 0; round < 500; ++round) {
    const LineSegment edge{{coordinate(), coordinate()}, {coordinate(), coordinate()}};
    if (!edge.IsShallow() || edge.Run() < 0 || edge.Rise() <= 0) continue;
    const VRect band{0, -1, 30, 30};
    SpanBuffer buffer(band, kIdentityMapping, {1, 1});
    // A lone edge crosses a row at most once, so a row's list holds a single position.
    buffer.AddPolygonEdges(std::array{edge.start, edge.end}, false);
    buffer.Resolve(kUnion, false);

    LineSegment line = edge.Shifted({16, 16}), cells, clipped;
    ASSERT_TRUE(PrepareLineSegment(line, band, cells, clipped));
    std::array<int32_t, 32> runs{};
    int32_t* cursor = runs.data();
    StepLineRowRuns(line, cells, cursor);
    // Each run is the step from the previous row's crossing, so x adds them up, beginning at the
    // first cell counted from the band's left edge.
    for (int32_t row = cells.start.v, x = cells.start.h - band.left; row < cells.end.v; ++row)
      EXPECT_THAT(buffer.GetSpans(row), ElementsAre(x += runs[size_t(row - cells.start.v)]));
  }
}

TEST(PathFill, CombinesComponents) {
  // Along a row: outside, the first square alone, both, the second alone.
  const auto row = [](PathOperation first, PathOperation second, bool initial_fill = false) {
    const VDPath path({{{SquareOutline(0, 1, 2)}, false, first}, {{SquareOutline(0, 2, 2)}, false, second}},
                      initial_fill);
    std::string text;
    for (const uint8_t value : RenderMask(path, {1, 0, 2, 4})) text += value == 255 ? '#' : value == 0 ? '.' : '?';
    return text;
  };
  // A leading union starts from empty even with initial fill, while a leading subtract or
  // intersect starts from full: everything minus the first square is #..#, and adding the second
  // gives #.##. Xor follows the flag.
  EXPECT_EQ(row(kUnion, kUnion, true), ".###");
  EXPECT_EQ(row(kUnion, kSubtract), ".#..");
  EXPECT_EQ(row(kUnion, kIntersect), "..#.");
  EXPECT_EQ(row(kXor, kXor), ".#.#");
  EXPECT_EQ(row(kXor, kXor, true), "#.#.");
  EXPECT_EQ(row(kSubtract, kUnion), "#.##");
  EXPECT_EQ(row(kIntersect, kUnion), ".###");
}

TEST(PathFill, RulesAndEdgeCases) {
  const VDSubPath square = SquareOutline(0, -500, 510);
  const VRect inside{2, 2, 4, 4}, far{900, 900, 902, 902};
  EXPECT_THAT(RenderMask(FilledPath({square, square}, true), inside), Each(255));
  EXPECT_THAT(RenderMask(FilledPath({square, square}, false), inside), Each(0));
  // An open outline is filled as though it were closed.
  EXPECT_THAT(RenderMask(FilledPath({PolygonOutline({{0, 0}, {0, 20}, {20, 0}}, false)}), inside), Each(255));
  EXPECT_THAT(RenderMask(FilledPath({SquareOutline(-1e30, -1e30, 1e31)}), inside), Each(255));
  // The NaN corner must still leave a triangle over these rows, as a v of 0 there would.
  EXPECT_THAT(RenderMask(FilledPath({PolygonOutline({{50, -20}, {50, 20}, {NAN, 3}})}), {30, 2, 32, 4}), Each(255));
  EXPECT_THAT(RenderMask(FilledPath({square}), far), Each(0));
  // Far from every edge the answer is what the components leave outside: full minus a distant
  // square, or the bare initial fill.
  EXPECT_THAT(RenderMask(VDPath({{{square}, false, kSubtract}}), far), Each(255));
  EXPECT_THAT(RenderMask(VDPath({}, true), far), Each(255));
  // A single point encloses nothing, so intersecting with it clears the square.
  const VDPathComponent point({PolygonOutline({{3, 3}}, false)}, false, kIntersect);
  EXPECT_THAT(RenderMask(VDPath({{{square}, false, kUnion}, point}), inside), Each(0));
  // A unit square moved by 2/17 covers 15/17 of the first pixel and 2/17 of the second: 225 and 30
  // of 255.
  EXPECT_THAT(RenderMask(FilledPath({SquareOutline(0, 2.0 / 17, 1)}), {0, 0, 1, 2}), ElementsAre(225, 30));
}

TEST(PathFill, IsTheSameWholeInPiecesAndMoved) {
  const VDSubPath outer = CircleOutline({40.3, 50.6}, 37), inner = CircleOutline({40.3, 50.6}, 20);
  VDPath path({{{outer}, false, kUnion}, {{inner}, false, kSubtract}, {{StarOutline({40, 70}, 60)}, true, kXor}});
  const VRect area{-30, -7, 300, 140};
  const std::vector<uint8_t> whole = RenderMask(path, area);
  std::vector<uint8_t> pieces(whole.size());
  const MaskTile tile{pieces.data(), area, area.Width()};
  for (int32_t v = area.top; v < area.bottom; v += 7) {
    for (int32_t h = area.left; h < area.right; h += 13) {
      const MaskTile part = tile.GetPart(area.Intersection({v, h, v + 7, h + 13}));
      RenderShapeIntoBuffer(path, part.pixels, part.rect, part.row_bytes);
    }
  }
  EXPECT_TRUE(pieces == whole);
  // Shift takes h before v, while the offset below has v first. A move by whole pixels must change
  // no coverage.
  path.TransformFrom(path, PathSelection::kEverything, FloatMatrix::Shift(40, 900));
  EXPECT_TRUE(RenderMask(path, area.Offsetted({900, 40})) == whole);
  // inner lies within outer, so subtracting it equals the even-odd fill of both.
  EXPECT_TRUE(RenderMask(VDPath({{{outer}, false, kUnion}, {{inner}, false, kSubtract}}), area) ==
              RenderMask(FilledPath({outer, inner}), area));
}

TEST(Shapes, CoverTheirAreaThroughAMapping) {
  const auto area_of = [](const VDShape& shape, bool antialias) {
    std::vector<uint8_t> mask(100 * 100);
    // One unit becomes 2 by 3 pixels, so dividing by 6 gives the area in units again.
    RenderShapeIntoBuffer(shape, mask.data(), {0, 0, 100, 100}, 100, RectMapping::FromSizes({1, 1}, {2, 3}), antialias);
    return std::accumulate(mask.begin(), mask.end(), 0.0) / 255 / 6;
  };
  for (const bool antialias : {true, false}) {
    EXPECT_NEAR(area_of(*MakeEllipseShape({5, 5, 25, 25}), antialias), 314, 3);
    EXPECT_NEAR(area_of(FilledPath({CircleOutline({15, 15}, 10)}), antialias), 314, antialias ? 2 : 8);
    // 12 is 3 by 4: the top of 1.5 counts as 1 before the mapping, where 2.5 by 4 would give 10.
    EXPECT_EQ(area_of(*MakeRectangleShape({1.5, 2, 4, 6}), antialias), 12);
  }
}

TEST(VectorPath, Bounds) {
  const VDSubPath arch({{{0, 0}, {0, 0}, {40, 0}}, {{40, 10}, {0, 10}, {0, 10}}}, false);
  const VDPath path = FilledPath({arch});
  // These bounds take in the control points, up to v 40, and 1 unit more, while the curve itself
  // peaks at three quarters of 40, which is 30.
  EXPECT_EQ(path.GetBounds().rect, (FloatRect{-1, -1, 41, 11}));
  EXPECT_NEAR(path.GetExactBounds(PathSelection::kEverything, true).rect.bottom, 30, 0.1);
  EXPECT_TRUE(path.GetExactBounds(PathSelection::kSelectedComponents, true).rect.IsEmpty());

  const VDPath cut({{{SquareOutline(0, 0, 8)}, false, kIntersect}, {{SquareOutline(4, 2, 8)}, false, kIntersect}});
  FloatRect rect{0, 0, 6, 50};
  // The squares share {4, 2, 8, 8}, taken here without a margin, so only the bottom of 6 remains
  // from rect.
  ClipRectToPathBounds(rect, &cut);
  EXPECT_EQ(rect, (FloatRect{4, 2, 6, 8}));
  EXPECT_EQ(cut.CountEdges(0, 20), 6);
}

TEST(VectorPath, KnotsWrapAndAreSelected) {
  EXPECT_EQ(SquareOutline(0, 0, 1).GetKnot(-1).anchor, (FloatPoint{1, 0}));
  EXPECT_EQ(FailureOf([] { VDSubPath::Make(2, false).GetKnot(2); }), "An internal error occurred.");

  const VDSubPath line({VDPathKnot::At({0, 0}, VDPathKnot::kSelected), VDPathKnot::At({5, 5})}, false);
  VDPath path = *MakeVDPathWithSubPath({}, false, line, false, kUnion, true);
  path.TransformFrom(path, PathSelection::kSelectedKnots, FloatMatrix::Shift(1, 2));
  const VDSubPath& moved = path.GetComponent(0).GetSubPath(0);
  EXPECT_EQ(moved.GetKnot(0).anchor, (FloatPoint{2, 1}));
  EXPECT_EQ(moved.GetKnot(1).anchor, (FloatPoint{5, 5}));
  EXPECT_FALSE(path.CopyWithName(u"new").GetComponent(0).GetSubPath(0).GetKnot(0).IsSelected());
}

TEST(PathBuilder, MergesTheClosingKnotAndRemembersAFailure) {
  // The repeated corner and the return to the start each collapse into one knot, which leaves
  // three of five.
  const FloatPoint corners[] = {{0, 0}, {0, 10}, {0, 10}, {10, 10}, {0, 0}};
  EXPECT_EQ(MakePolygonPath(corners)->GetComponent(0).GetSubPath(0), PolygonOutline({{0, 0}, {0, 10}, {10, 10}}));

  VDPathBuilder builder;
  // A line without a starting point is an error that stays: the later MoveTo does not clear it,
  // and MakePath throws.
  builder.LineTo(1, 1);
  builder.MoveTo(0, 0);
  EXPECT_THROW(builder.MakePath(), NanoTrellis::AssertionFailedException);
}

}  // namespace

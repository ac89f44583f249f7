/*
 * Finds a chain of horizontal and vertical passes that carries a rectangle onto a quadrilateral.
 * ChooseDistortPasses tries the builders from the simplest to the most general, and
 * BuildBestOrientation offers each of them all mirrored and transposed forms of the corners. The
 * first builder that fits wins, and costs decide only between its own candidates. The functions at
 * the end work separately: they turn scale, skew and rotation into a matrix and a quadrilateral.
 */
#include "imaging/geometry/distort_setup.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <numbers>

#include "foundation/angle.h"

namespace {

struct Candidate {
  std::vector<DistortPass> passes;
  double cost = 0;  // comparable only with those of the same builder
  bool is_twisted = false;
};

using Builder = std::function<std::optional<Candidate>(const FloatRect& source, const Quad& quad)>;

bool IsWithinAPixel(double a, double b) { return std::abs(a - b) < 1; }
Interval RowsOf(const FloatRect& rect) { return {rect.top, rect.bottom}; }
Interval ColumnsOf(const FloatRect& rect) { return {rect.left, rect.right}; }

// The edge from one corner to another, at the column `h`.
double EdgeAt(FloatPoint from, FloatPoint to, double h) { return Remap(from.h, from.v, to.h, to.v, h); }

// Every builder is written for one direction; this makes its twin for the other.
Builder Transposed(Builder build) {
  return [build](const FloatRect& source, const Quad& quad) {
    // The corners are reordered and their coordinates swapped, so the builder takes columns for
    // rows. Its passes must then be flipped back, or they would run the wrong way.
    Quad turned = ReorderQuadCorners(quad, {.transpose = true});
    for (FloatPoint& corner : turned) std::swap(corner.v, corner.h);
    std::optional<Candidate> candidate = build(TransposeRect(source), turned);
    if (candidate) {
      for (DistortPass& pass : candidate->passes) pass.horizontal = !pass.horizontal;
    }
    return candidate;
  };
}

// The twin wins only when it is cheaper.
Builder EitherWay(Builder build) {
  return [build](const FloatRect& source, const Quad& quad) {
    const auto first = build(source, quad), second = Transposed(build)(source, quad);
    // FitLevelEdges leaves its cost at 0, so there the twin counts only when the first fails.
    return second && (!first || second->cost < first->cost) ? second : first;
  };
}

// For an upright rectangle.
std::optional<Candidate> BuildScalePasses(const FloatRect& source, const Quad& quad) {
  const FloatRect target{quad[0].v, quad[0].h, quad[2].v, quad[2].h};
  if (quad != RectToQuad(target) || target.Width() <= 0 || target.Height() <= 0) return std::nullopt;
  // The cost is the size of the plane between the passes. Taking 200 rows of 100 columns to 50 by
  // 50 costs 200 * 50 = 10000 this way and 100 * 50 = 5000 for the twin, which therefore wins.
  Candidate candidate{{{true, 0, PerspectiveLaw{ColumnsOf(source), ColumnsOf(target)}},
                       {false, 0, PerspectiveLaw{RowsOf(source), RowsOf(target)}}},
                      source.Height() * target.Width()};
  // A direction that maps onto itself needs no pass. If neither changes, the list is empty but the
  // candidate still counts as found.
  std::erase_if(candidate.passes, [](const DistortPass& pass) {
    const auto& law = std::get<PerspectiveLaw>(pass.law);
    return law.source == law.target;
  });
  return candidate;
}

// For a quadrilateral whose top and bottom are level: the rows are spaced, then each is stretched between its sides.
struct FitLevelEdges {
  bool allows_twist = false;
  bool allows_perspective = false;

  std::optional<Candidate> operator()(const FloatRect& source, const Quad& quad) const {
    const Interval rows{(quad[0].v + quad[1].v) / 2, (quad[2].v + quad[3].v) / 2};
    if (!IsWithinAPixel(quad[0].v, quad[1].v) || !IsWithinAPixel(quad[3].v, quad[2].v) || !(rows.Length() > 0))
      return std::nullopt;
    const double top_length = quad[1].h - quad[0].h, bottom_length = quad[2].h - quad[3].h;
    // Counts the level edges that run from left to right. Both must, unless a twist is allowed;
    // then one may be reversed or have no length, and the candidate is marked as twisted.
    const int forward_edges = (top_length > 0) + (bottom_length > 0);
    if (forward_edges < (allows_twist ? 1 : 2)) return std::nullopt;
    if (!allows_perspective && !IsWithinAPixel(top_length, bottom_length)) return std::nullopt;

    Candidate candidate{.passes = {}, .is_twisted = forward_edges < 2};
    Interval columns = ColumnsOf(source);
    double row_shift = rows.start - source.top;
    // The rows can stay as they are only if their number is the same, they move by a whole number
    // and both edges are equally long. The horizontal pass then does the move as well.
    const bool keeps_rows = rows.Length() == source.Height() && row_shift == std::floor(row_shift) &&
                            IsWithinAPixel(std::abs(top_length), std::abs(bottom_length));
    if (!keeps_rows) {
      // Brings the columns near the middle of the left side, in whole pixels: corners at 10 and 21
      // with a source from 0 give 16. The next pass must start from the columns moved in this way.
      const int32_t shift = FloorAndClampToLong((quad[0].h + quad[3].h) / 2 - source.left + 0.5);
      candidate.passes.push_back({false, shift, PerspectiveLaw{RowsOf(source), rows, top_length, bottom_length}});
      columns = {source.left + shift, source.right + shift};
      // The vertical pass has already put the rows in place.
      row_shift = 0;
    }
    candidate.passes.push_back(
        {true, RoundToLong(row_shift), TrapezoidLaw{rows, {quad[0].h, quad[3].h}, {quad[1].h, quad[2].h}, columns}});
    return candidate;
  }
};

// For a parallelogram: the rows are sheared, then the columns.
std::optional<Candidate> BuildTrapezoidPasses(const FloatRect& source, const Quad& quad) {
  // In a parallelogram the two diagonals share their middle, so this sum is 0; less than a pixel
  // is let through. The comparisons are negated as a whole, so that NaN is refused too.
  const FloatPoint gap = quad[0] + quad[2] - quad[1] - quad[3];
  if (!(std::abs(gap.h) < 1 && std::abs(gap.v) < 1 && quad[0].v < quad[3].v && quad[0].h < quad[1].h &&
        quad[3].h < quad[2].h))
    return std::nullopt;
  // After the first pass the picture spans these columns, so the slanted top and bottom are
  // extended to both ends of them for the second.
  const Interval columns{std::min(quad[0].h, quad[3].h), std::max(quad[1].h, quad[2].h)};
  const auto edge = [&](FloatPoint from, FloatPoint to) {
    return Interval{EdgeAt(from, to, columns.start), EdgeAt(from, to, columns.end)};
  };
  // The cost tells how much the first pass squeezes the width: 100 columns onto a top edge that
  // spans 50 cost 2. The orientation with the least squeeze wins.
  return Candidate{
      {{true, 0, TrapezoidLaw{RowsOf(source), {quad[0].h, quad[3].h}, {quad[1].h, quad[2].h}, ColumnsOf(source)}},
       {false, 0, TrapezoidLaw{columns, edge(quad[0], quad[1]), edge(quad[3], quad[2]), RowsOf(source)}}},
      source.Width() / (quad[1].h - quad[0].h)};
}

// For any quadrilateral. Its top and bottom, drawn out to its whole width, make one with upright sides. The second
// stage maps a rectangle onto that; the first brings the source to where the quadrilateral lies in this rectangle.
struct BuildPerspectivePasses {
  bool allows_twist = false;

  std::optional<Candidate> operator()(const FloatRect& source, const Quad& quad) const {
    // EdgeAt interpolates over the columns of an edge, which an upright edge doesn't have.
    if (!(std::abs(quad[0].h - quad[1].h) >= 1e-6 && std::abs(quad[2].h - quad[3].h) >= 1e-6)) return std::nullopt;
    const Interval columns = ColumnsOf(QuadBounds(quad));
    const auto on_top = [&](double h) { return FloatPoint{EdgeAt(quad[0], quad[1], h), h}; };
    const auto on_bottom = [&](double h) { return FloatPoint{EdgeAt(quad[3], quad[2], h), h}; };
    const Quad outer{on_top(columns.start), on_top(columns.end), on_bottom(columns.end), on_bottom(columns.start)};
    const double left_height = outer[3].v - outer[0].v, right_height = outer[2].v - outer[1].v;
    const FloatRect between{source.top, columns.start, source.top + std::max(left_height, right_height), columns.end};
    // The upright sides become level ones when transposed, which is the case FitLevelEdges
    // handles. It fails unless both sides have a height above 0, so the ratio further down is
    // taken from positive heights only.
    const auto second = Transposed(FitLevelEdges{.allows_perspective = true})(between, outer);
    if (!second) return std::nullopt;

    // The rows are those of the rectangle; only the columns are mapped back, so that the second
    // stage carries them to the columns of the wanted corners.
    Quad inner = RectToQuad(between);
    for (size_t i = 0; i < inner.size(); ++i)
      inner[i].h = InversePerspectiveMap(quad[i].h, columns, columns, PerspectiveRatio(left_height, right_height));
    auto candidate = FitLevelEdges{allows_twist, true}(source, inner);
    if (!candidate) return std::nullopt;
    // The first stage's passes have to stay in front, since the second stage starts from their
    // result.
    candidate->passes.insert(candidate->passes.end(), second->passes.begin(), second->passes.end());
    // Replaces the 0 from FitLevelEdges with the area around the extended shape, so that
    // orientations can be compared.
    candidate->cost = columns.Length() * QuadBounds(outer).Height();
    return candidate;
  }
};

// A later orientation wins only when it is cheaper.
std::optional<DistortSetup> BuildBestOrientation(const FloatRect& source, const Quad& quad, const Builder& build,
                                                 bool is_affine) {
  std::optional<DistortSetup> best;
  double best_cost = 0;
  // The three bits stand for two mirrorings and the transposition. 0 is the unchanged orientation
  // and comes first, so it wins a tie.
  for (int bits = 0; bits < 8; ++bits) {
    const Orientation orientation{(bits & 1) != 0, (bits & 2) != 0, (bits & 4) != 0};
    const auto candidate = build(AsRows(source, !orientation.transpose), ReorderQuadCorners(quad, orientation));
    if (!candidate || (best && !(candidate->cost < best_cost))) continue;
    best = DistortSetup{{orientation, source.GetEnclosingVRect(), candidate->passes}, is_affine, candidate->is_twisted};
    best_cost = candidate->cost;
  }
  return best;
}

}  // namespace

std::optional<DistortSetup> ChooseDistortPasses(const FloatRect& source, const Quad& quad, DistortMode mode) {
  const auto meet = [](FloatPoint a, FloatPoint b) { return IsWithinAPixel(a.v, b.v) && IsWithinAPixel(a.h, b.h); };
  // Opposite corners within a pixel of each other leave no usable shape.
  if (meet(quad[0], quad[2]) || meet(quad[1], quad[3])) return std::nullopt;
  const bool allows_twist = mode == DistortMode::kFree;
  const struct {
    Builder build;
    bool is_affine;
  } kinds[] = {{EitherWay(BuildScalePasses), true},
               {EitherWay(FitLevelEdges{}), true},
               {EitherWay(FitLevelEdges{allows_twist, true}), false},
               {BuildTrapezoidPasses, true},
               {EitherWay(BuildPerspectivePasses{allows_twist}), false}};
  // The order matters: a later kind is reached only when no orientation suits the earlier ones,
  // even if it would cost less.
  for (const auto& kind : kinds) {
    if (mode == DistortMode::kAffine && !kind.is_affine) continue;
    if (auto setup = BuildBestOrientation(source, quad, kind.build, kind.is_affine)) return setup;
  }
  return std::nullopt;
}

bool IsQuadDegenerate(const Quad& quad) {
  const FloatRect bounds = QuadBounds(quad);
  return bounds.Height() < 1 || bounds.Width() < 1;
}

FloatMatrix SkewScaleMatrix(const SkewScaleParameters& parameters) {
  const auto slope = [](double degrees) { return std::tan(NormalizeAngleDegrees(degrees) * (std::numbers::pi / 180)); };
  // The translation has to stay last in this chain, since FixPointOfParameters corrects a point's
  // place by adding to it.
  return FloatMatrix::Scale(parameters.scale_h, parameters.scale_v)
      .Concat({.b = slope(parameters.skew_y), .c = slope(parameters.skew_x)})
      .Concat(FloatMatrix::Rotate(parameters.rotation))
      .Concat(FloatMatrix::MakeTranslation(parameters.translation));
}

void FixPointOfParameters(SkewScaleParameters& parameters, FloatPoint point) {
  // Adds the distance by which the point misses itself. If a scale of 2 takes 10 to 20, the
  // translation becomes -10; one of 3 that was there before gives 3 + 10 - 23, again -10.
  parameters.translation = parameters.translation + (point - SkewScaleMatrix(parameters).Map(point));
}

Quad QuadFromParameters(const FloatRect& rect, SkewScaleParameters parameters) {
  Quad quad = RectToQuad(rect);
  // Works on the function's own copy of the parameters. The centre stays where it is, whatever
  // translation was passed in.
  FixPointOfParameters(parameters, QuadCenter(quad));
  const FloatMatrix matrix = SkewScaleMatrix(parameters);
  for (FloatPoint& corner : quad) corner = matrix.Map(corner);
  return quad;
}

// Cubic Bezier curves: cutting them into monotone pieces, flattening them, and bending them through a mapping.
#pragma once

#include <array>
#include <cstddef>
#include <functional>
#include <span>

#include "imaging/geometry/fixed_point.h"
#include "imaging/geometry/float_rect.h"
#include "imaging/geometry/rect_mapping.h"

// The start, both control points, the end.
using Cubic = std::array<FloatPoint, 4>;
using SubpixelCubic = std::array<VPoint, 4>;  // in 1/32 pixels

FloatPoint EvaluateBezier(const Cubic& curve, double t);
SubpixelCubic ToSubpixel(const Cubic& curve, const RectMapping& subpixel_mapping = kIdentityMapping);
std::array<SubpixelCubic, 2> SplitAtFraction(const SubpixelCubic& curve, Fract t);

// A curve in pieces, each of which begins where the one before it ends.
class CurvePieces {
 public:
  void Add(const SubpixelCubic& piece) { pieces_.at(count_++) = piece; }
  size_t size() const { return count_; }
  const SubpixelCubic* begin() const { return pieces_.data(); }
  const SubpixelCubic* end() const { return pieces_.data() + count_; }

 private:
  std::array<SubpixelCubic, 9> pieces_;
  size_t count_ = 0;
};

// Cuts up to three curves where they turn in one direction.
CurvePieces SplitAtExtrema(std::span<const SubpixelCubic> curves, bool horizontal);
CurvePieces MakeMonotoneSegments(const SubpixelCubic& curve);  // in both directions
inline CurvePieces MakeMonotoneSegments(const Cubic& curve) { return MakeMonotoneSegments(ToSubpixel(curve)); }

// Appends points along a monotone piece, without its start, that keep within about a cell of it. Where it runs outside
// the clip (in 1/32 cells) they don't follow it.
inline constexpr size_t kMaxFlattenedPoints = 128;
void FlattenCubic(const SubpixelCubic& piece, const VRect& clip, VPoint*& cursor);

// Any curve, as one polyline for each monotone piece. The clip is in whole cells.
using PolylineProcedure = std::function<void(std::span<const VPoint> points)>;
void FlattenCubicToCallback(const VRect& clip, const SubpixelCubic& curve, const PolylineProcedure& take);

// Any mapping of the plane. `t` says where on its curve the point lies.
class FloatPointMapper {
 public:
  virtual ~FloatPointMapper() = default;
  virtual void Map(FloatPoint& point, double t) const = 0;
};

// Changes the lengths of both tangents so that the curve comes closer to samples taken at even steps of t. Answers
// false and changes nothing when it is within the tolerance already, or can't be bettered.
bool FitBezierToSamples(Cubic& curve, std::span<const FloatPoint> samples, double tolerance);

// Maps the four points, then fits the curve to its true image; answers whether that changed it.
bool MapBezierThrough(Cubic& curve, const FloatPointMapper& mapper);

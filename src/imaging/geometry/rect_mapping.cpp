/*
 * Scales coordinates between rectangles in whole-number arithmetic, with floating-point
 * counterparts that don't round. ScaleCoordinate does the exact division; RectMapping takes the
 * source origin off before it and adds the target origin after it. SetUpEdgeStepper gives the same
 * results as the pixel-centre rounding, but lets a loop go on by additions alone. Results are
 * limited to 32 bits instead of wrapping.
 */
#include "imaging/geometry/rect_mapping.h"

#include <limits>

#include "foundation/rounding.h"

int32_t ScaleCoordinate(int64_t value, int32_t source_size, int32_t target_size, ScaleRounding rounding) {
  // Has to come first, since the divisor below would be 0.
  if (source_size == 0) {
    if (target_size == 0 || value == 0) return Saturate<int32_t>(value);
    return value > 0 ? std::numeric_limits<int32_t>::max() : std::numeric_limits<int32_t>::min();
  }
  // In halves of a pixel, so that centres are whole numbers.
  const int64_t divisor = 2 * int64_t{source_size};
  // The share is added before rounding down, and so decides the rounding. Scaling 1 from size 2 to
  // size 3 gives 1.5, or 6 / 4 in halves: kNearest makes it 8 / 4 = 2, kNearestDown 7 / 4 = 1, and
  // kUp 9 / 4 = 2.
  int64_t share = 0;
  if (rounding == ScaleRounding::kUp) share = divisor - 1;
  if (rounding == ScaleRounding::kNearest) share = source_size;
  if (rounding == ScaleRounding::kNearestDown) share = int64_t{source_size} - 1;
  if (rounding == ScaleRounding::kPixelCenter) share = target_size;
  const __int128 product = __int128{2} * value * target_size + share;
  // Division cuts towards zero, so a negative remainder takes one more off to round down: -5 / 4
  // gives -1 with remainder -1, and becomes -2.
  const __int128 quotient = product / divisor - (product % divisor < 0 ? 1 : 0);
  const __int128 limit = std::numeric_limits<int64_t>::max();
  // The quotient can exceed 64 bits, and must be limited before the cast or it would wrap.
  return Saturate<int32_t>(int64_t(quotient > limit ? limit : quotient < -limit ? -limit : quotient));
}

int32_t SetUpEdgeStepper(int32_t source_start, int32_t source_end, int32_t target_start, int32_t target_end, int32_t x,
                         EdgeStepper& stepper) {
  const int32_t source_size = SaturatedDifference(source_end, source_start);
  const int32_t target_size = SaturatedDifference(target_end, target_start);
  const int64_t distance = int64_t{x} - source_start;
  // A source without size keeps this state, in which Step() returns 0 each time.
  stepper = {};
  if (source_size > 0) {
    // One source pixel is 2 * target_size steps of 1 / denominator. From 4 to 10 pixels that is 20
    // / 8: quotient 2, remainder 4. The first pixel lands on 1 with error 2, and the next ones on
    // 3 and 6.
    const int64_t denominator = 2 * int64_t{source_size}, step = 2 * int64_t{target_size};
    const auto error = int64_t((__int128{distance} * step + target_size) % denominator);
    // Step() counts on an error from 0 up to below the denominator, but the remainder is negative
    // for an `x` before the source.
    stepper = {step / denominator, step % denominator, error < 0 ? error + denominator : error, denominator};
  }
  return Saturate<int32_t>(int64_t{target_start} +
                           ScaleCoordinate(distance, source_size, target_size, ScaleRounding::kPixelCenter));
}

int32_t RectMapping::MapCoordinate(int64_t value, bool horizontal, ScaleRounding rounding) const {
  const VRect from = GetSourceRect(), to = GetTargetRect();
  const int64_t scaled = ScaleCoordinate(value - from.TopLeft().Coordinate(horizontal), from.GetExtent(horizontal),
                                         to.GetExtent(horizontal), rounding);
  return Saturate<int32_t>(scaled + to.TopLeft().Coordinate(horizontal));
}

VPoint RectMapping::MapPoint(VPoint point, ScaleRounding rounding) const {
  return {MapCoordinate(point.v, false, rounding), MapCoordinate(point.h, true, rounding)};
}

VRect RectMapping::MapRect(const VRect& rect, RectRounding rounding) const {
  using enum ScaleRounding;
  struct Rule {
    ScaleRounding first;
    ScaleRounding last;
    int64_t back = 0;  // 1: the last pixel is mapped instead of the edge behind it
  };
  // Indexed by the number of the RectRounding, so the rows must stay in the order of that enum.
  static constexpr Rule kRules[] = {{kDown, kDown},
                                    {kNearest, kNearest},
                                    {kUp, kUp},
                                    {kPixelCenter, kPixelCenter, 1},
                                    {kNearestDown, kNearestDown},
                                    {kDown, kUp},
                                    {kUp, kDown},
                                    {kDown, kDown, 1}};
  const Rule& rule = kRules[size_t(rounding)];
  // Halving the range from 0 to 3 shows what `back` does: kDown maps the edge 3 to 1, while
  // kPixelsDown maps the last pixel, 2, to 1 and ends behind it, at 2.
  const auto map_end = [&](int32_t end, bool horizontal) {
    return Saturate<int32_t>(MapCoordinate(end - rule.back, horizontal, rule.last) + rule.back);
  };
  return VRect::FromCorners(MapPoint(rect.TopLeft(), rule.first),
                            {map_end(rect.bottom, false), map_end(rect.right, true)});
}

VPoint RectMapping::SetUpPointSteppers(VPoint point, EdgeStepper& vertical, EdgeStepper& horizontal) const {
  return {SetUpEdgeStepper(source.top, source.bottom, target.top, target.bottom, point.v, vertical),
          SetUpEdgeStepper(source.left, source.right, target.left, target.right, point.h, horizontal)};
}

double RectMapping::MapCoordinateFloat(double value, bool horizontal) const {
  const VRect from = GetSourceRect(), to = GetTargetRect();
  return ScaleFloat(value - from.TopLeft().Coordinate(horizontal), from.GetExtent(horizontal),
                    to.GetExtent(horizontal)) +
         to.TopLeft().Coordinate(horizontal);
}

FloatPoint RectMapping::MapPointFloat(FloatPoint point) const {
  return {MapCoordinateFloat(point.v, false), MapCoordinateFloat(point.h, true)};
}

FloatRect RectMapping::MapRectFloat(const FloatRect& rect) const {
  const FloatPoint first = MapPointFloat({rect.top, rect.left}), last = MapPointFloat({rect.bottom, rect.right});
  return {first.v, first.h, last.v, last.h};
}

FloatMatrix RectMapping::GetMatrix() const {
  const VPoint from = GetSourceSize(), to = GetTargetSize();
  const double scale_x = double(to.h) / from.h, scale_y = double(to.v) / from.v;
  return {
      .a = scale_x, .d = scale_y, .tx = target.left - source.left * scale_x, .ty = target.top - source.top * scale_y};
}

bool RectMapping::IsEquivalent(const RectMapping& other) const {
  const auto scales_alike = [&](bool horizontal) {
    // Ratios are compared by cross-multiplying in 64 bits, so nothing is rounded: 100 to 50 equals
    // 200 to 100. Zero sizes are turned down first, because their products could match by
    // accident; a mapping with an empty source therefore isn't equivalent even to itself.
    const int64_t ours = GetSourceSize().Coordinate(horizontal), theirs = other.GetSourceSize().Coordinate(horizontal);
    return ours != 0 && theirs != 0 &&
           ours * other.GetTargetSize().Coordinate(horizontal) == theirs * GetTargetSize().Coordinate(horizontal);
  };
  return scales_alike(false) && scales_alike(true) && source.Origin() == other.source.Origin() &&
         target.Origin() == other.target.Origin();
}

// Multiplies the target's origin as well as its size, so a target that doesn't start at 0 also
// moves.
void RectMapping::ScaleDestination(VPoint factors) {
  const auto times = [](int64_t coordinate, int32_t factor) { return Saturate<int32_t>(coordinate * factor); };
  target = {times(target.left, factors.h), times(target.top, factors.v), times(target.right, factors.h),
            times(target.bottom, factors.v)};
}

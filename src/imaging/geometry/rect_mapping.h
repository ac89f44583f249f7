// Exact scaling of coordinates from one rectangle to another: a coordinate comes to the same pixel wherever it is
// mapped.
#pragma once

#include <cstdint>
#include <utility>

#include "foundation/regions/grect.h"
#include "imaging/geometry/float_matrix.h"
#include "imaging/geometry/float_rect.h"

enum class ScaleRounding {
  kDown,
  kUp,
  kNearest,      // halves go up, also below 0
  kPixelCenter,  // the pixel that the centre falls into
  kNearestDown,  // halves go down
};

// Ways with the name of a `ScaleRounding` treat both corners so.
enum class RectRounding {
  kDown,
  kNearest,
  kUp,
  kPixelCenters,  // from the first pixel to the last, each by its centre
  kNearestDown,
  kOuter,       // every pixel that is touched
  kInner,       // every pixel that is covered
  kPixelsDown,  // from the first pixel to the last, each rounded down
};

// `value` scaled from `source_size` to `target_size`, and limited to 32 bits. A source without size leaves 0 and
// nothing else in reach, unless the target has none either.
int32_t ScaleCoordinate(int64_t value, int32_t source_size, int32_t target_size, ScaleRounding rounding);

constexpr double ScaleFloat(double value, double source_size, double target_size) {
  return value * target_size / source_size;
}

// Walks along an axis, pixel by pixel of the source, as `ScaleRounding::kPixelCenter` maps them.
struct EdgeStepper {
  int64_t quotient = 0;
  int64_t remainder = 0;
  int64_t error = 0;
  int64_t denominator = 1;

  // How far the next pixel comes behind this one.
  int32_t Step() {
    error += remainder;
    const bool carries = error >= denominator;
    if (carries) error -= denominator;
    return int32_t(quotient + carries);
  }
};

// Answers where `x` comes to, and makes the stepper go on from there.
int32_t SetUpEdgeStepper(int32_t source_start, int32_t source_end, int32_t target_start, int32_t target_end, int32_t x,
                         EdgeStepper& stepper);

// Takes coordinates from one rectangle to another, as scaling a picture does. Between two zero rectangles whole
// coordinates stay as they are.
struct RectMapping {
  GRect source;
  GRect target;

  static constexpr RectMapping FromRects(const VRect& source, const VRect& target) {
    return {ToGRect(source), ToGRect(target)};
  }
  static constexpr RectMapping FromSizes(VPoint source, VPoint target) {
    return {GRect::FromSize(source.h, source.v), GRect::FromSize(target.h, target.v)};
  }

  constexpr VRect GetSourceRect() const { return ToVRect(source); }
  constexpr VRect GetTargetRect() const { return ToVRect(target); }
  constexpr VPoint GetSourceSize() const { return GetSourceRect().GetSize(); }
  constexpr VPoint GetTargetSize() const { return GetTargetRect().GetSize(); }

  int32_t MapCoordinate(int64_t value, bool horizontal, ScaleRounding rounding) const;
  VPoint MapPoint(VPoint point, ScaleRounding rounding) const;
  VRect MapRect(const VRect& rect, RectRounding rounding) const;
  GRect MapRect(const GRect& rect) const { return ToGRect(MapRect(ToVRect(rect), RectRounding::kOuter)); }
  VPoint SetUpPointSteppers(VPoint point, EdgeStepper& vertical, EdgeStepper& horizontal) const;

  // These don't round.
  double MapCoordinateFloat(double value, bool horizontal) const;
  FloatPoint MapPointFloat(FloatPoint point) const;
  FloatRect MapRectFloat(const FloatRect& rect) const;
  FloatMatrix GetMatrix() const;

  constexpr bool IsIdentity() const { return source == target; }
  bool IsEquivalent(const RectMapping& other) const;  // the same origins and the same scales

  void Invert() { std::swap(source, target); }
  void ScaleDestination(VPoint factors);

  friend constexpr bool operator==(const RectMapping&, const RectMapping&) = default;
};

inline constexpr RectMapping kIdentityMapping = RectMapping::FromSizes({1, 1}, {1, 1});

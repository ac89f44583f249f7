/*
 * Builds, chains and inverts affine mappings as plain values, without changing an operand. Points
 * count as row vectors, so a chain reads from left to right in the order in which it applies.
 */
#include "imaging/geometry/float_matrix.h"

#include <cmath>
#include <numbers>

#include "foundation/angle.h"
#include "imaging/geometry/float_rect.h"
#include "imaging/suites/support_error.h"

FloatMatrix FloatMatrix::Rotate(double degrees) {
  // `0 - sine` keeps a zero sine from becoming -0.
  const auto turn = [](double cosine, double sine) { return FloatMatrix{cosine, sine, 0 - sine, cosine}; };
  const double angle = NormalizeAngleDegrees(degrees);
  if (angle == 0) return {};
  if (angle == 90) return turn(0, 1);
  if (angle == 180) return turn(-1, 0);
  if (angle == -90) return turn(0, -1);
  return MakeRotation(angle * (std::numbers::pi / 180));
}

FloatMatrix FloatMatrix::MakeRotation(double radians) {
  const double cosine = std::cos(radians), sine = std::sin(radians);
  return {cosine, sine, -sine, cosine};
}

FloatMatrix FloatMatrix::MakeTranslation(const FloatPoint& by) { return Shift(by.h, by.v); }

FloatMatrix FloatMatrix::MakeRectToRect(const FloatRect& source, const FloatRect& destination) {
  // A flat source would divide by 0 below; a flat destination is fine and gives a scale of 0.
  if (source.top == source.bottom || source.left == source.right) ThrowVDSupportError(SupportError::kSourceEmpty);
  return Shift(-source.left, -source.top)
      .Concat(Scale(destination.Width() / source.Width(), destination.Height() / source.Height()))
      .Concat(Shift(destination.left, destination.top));
}

// The translation goes through all of `then`, so order matters: a shift by 1 and then a doubling
// has a tx of 2, the reverse 1.
FloatMatrix FloatMatrix::Concat(const FloatMatrix& then) const {
  return {a * then.a + b * then.c, a * then.b + b * then.d, c * then.a + d * then.c,
          c * then.b + d * then.d, then.MapX(tx, ty),       then.MapY(tx, ty)};
}

FloatMatrix FloatMatrix::Invert() const {
  constexpr double kSmallestDeterminant = 1e-6;
  const double det = a * d - b * c;
  // Scaling both axes by 0.0005 has a determinant of 0.00000025 and already counts as flat. The
  // zeros send every point to the origin.
  if (std::abs(det) <= kSmallestDeterminant) return {0, 0, 0, 0};
  return {d / det, -b / det, -c / det, a / det, (c * ty - d * tx) / det, (b * tx - a * ty) / det};
}

FloatPoint FloatMatrix::Map(const FloatPoint& point) const {
  return {.v = MapY(point.h, point.v), .h = MapX(point.h, point.v)};
}

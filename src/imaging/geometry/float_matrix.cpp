#include "imaging/geometry/float_matrix.h"

#include <cmath>
#include <numbers>

#include "foundation/angle.h"

FloatMatrix FloatMatrix::Rotate(double degrees) {
  const auto turn = [](double cosine, double sine) { return FloatMatrix{cosine, sine, 0 - sine, cosine}; };
  const double angle = NormalizeAngleDegrees(degrees);
  if (angle == 0) return {};
  if (angle == 90) return turn(0, 1);
  if (angle == 180) return turn(-1, 0);
  if (angle == -90) return turn(0, -1);
  const double radians = angle * (std::numbers::pi / 180);
  return turn(std::cos(radians), std::sin(radians));
}

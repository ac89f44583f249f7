#pragma once

#include <cmath>

// The same angle above -180 and up to 180 degrees; what is no finite number gives 0.
inline double NormalizeAngleDegrees(double degrees) {
  if (!std::isfinite(degrees)) return 0;
  double angle = std::remainder(degrees, 360.0);
  return angle == -180 ? 180 : angle;
}

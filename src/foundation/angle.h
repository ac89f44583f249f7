#pragma once

#include <cmath>

// The same angle above -180 and up to 180 degrees; what is no finite number gives 0.
inline double NormalizeAngleDegrees(double degrees) {
  if (!std::isfinite(degrees)) return 0;
  double angle = std::remainder(degrees, 360.0);
  return angle == -180 ? 180 : angle;
}

// The same angle from 0 to below 360 degrees.
inline double NormalizeAngle360(double degrees) {
  double angle = NormalizeAngleDegrees(degrees);
  if (angle < 0) angle += 360;
  return angle < 360 ? angle : 0;  // a tiny angle below 0 rounds up to 360
}

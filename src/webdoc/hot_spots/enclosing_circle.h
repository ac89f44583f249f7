#pragma once

#include <vector>

#include "foundation/regions/grect.h"

struct Circle {
  double x = 0;
  double y = 0;
  double radius = 0;
};

// The smallest circle that holds all the points, found in time linear in their number. The same points give the very
// same circle.
Circle FindEnclosingCircle(std::vector<GPoint> points);

#pragma once

#include <cstdint>

#include "foundation/text/atom.h"
#include "imaging/geometry/vrect.h"

// What a picture's measures refer to.
struct UnitGeometry {
  VRect bounds;
  int32_t resolution = 72 << 16;  // pixels per inch, with 16 bits of fraction
  VPoint origin;
};

// Takes a measure along one axis to pixels: from "pixelsUnit", "percentUnit", or points for any other unit.
struct UnitMapping {
  UnitMapping(Atom unit, const UnitGeometry& geometry, bool horizontal, bool scale_only);

  double ToPixels(double measure) const { return measure * scale + offset; }

  double offset = 0;
  double scale = 1;
};

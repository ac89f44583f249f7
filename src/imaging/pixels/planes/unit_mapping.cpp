#include "imaging/pixels/planes/unit_mapping.h"

UnitMapping::UnitMapping(Atom unit, const UnitGeometry& geometry, bool horizontal, bool scale_only) {
  constexpr double kPointsPerInch = 72;
  if (unit == Atom("percentUnit")) {
    scale = geometry.bounds.GetExtent(horizontal) / 100.0;
  } else if (unit != Atom("pixelsUnit")) {
    scale = geometry.resolution / 65536.0 / kPointsPerInch;
  }
  if (!scale_only) offset -= geometry.origin.Coordinate(horizontal);
}

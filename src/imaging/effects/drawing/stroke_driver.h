// The mask of a stroke: a band along the edge of the shape, found by measuring distances.
#pragma once

#include "imaging/core/styles/kinds/stroke_fx.h"
#include "imaging/effects/drawing/effect_layout.h"
#include "imaging/effects/drawing/gradient_passes.h"

// A band outside takes in all of the shape, and one inside all that lies around the shape, as far as it is made.
struct StrokeBand {
  Fixed size;  // on each side, if it is centred; rounded up to 1 to 250 whole pixels
  StrokePosition position;
  bool grow_reference = false;  // a gradient spans the band, too

  int32_t GetWidth() const;
  int32_t GetReferenceGrowth() const { return grow_reference ? GetWidth() : 0; }
};

StrokeBand DescribeBand(const StrokeFX& stroke);  // the whole stroke

bool IsShapeBurst(const StrokeFX& stroke);
GradientTables MakeShapeBurstTables(const StrokeFX& stroke, const StrokeBand& band, const Tamarind::ColorSpace* space);

// The source that the pass gets runs from 0 at the inner side of the band to 255 at the outer. False when the band
// misses the area; then the pass gets neither bounds nor tiles.
bool RenderStrokeMask(const EffectShapeSource& shape, const GRect& area, const StrokeBand& band, CFXProc& pass);

// A picture of the band in the paint of the layer's stroke.
void RenderStrokeToArray(const EffectLayout& layout, const GRect& area, const StrokeBand& band,
                         Tamarind::ImageTileArray& pixels, LProgressScope* progress);

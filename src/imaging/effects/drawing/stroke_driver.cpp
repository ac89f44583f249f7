/*
 * A stroke is made by measuring distances from the shape's edge, chunk by chunk. MeasureBand
 * yields the band's coverage and the position across it, and RenderStrokeMask passes both to a
 * pass that needs the position, or the coverage alone to one that doesn't. RenderStrokeToArray
 * picks the pass by the stroke's paint. Bounds and geometry must reach the pass before its first
 * tile.
 */
#include "imaging/effects/drawing/stroke_driver.h"

#include <algorithm>

#include "foundation/regions/rect_fitting.h"
#include "imaging/core/layers/layer_fx.h"
#include "imaging/core/styles/kinds/overlay_fx.h"
#include "imaging/effects/drawing/effect_fills.h"
#include "imaging/effects/drawing/mask_steps.h"

using namespace Tamarind;

namespace {

struct BandChunk {
  EffectBuffer<uint8_t> mask;
  EffectBuffer<uint8_t> distance;
};

// The transforms measure into what is covered, and their ramp is what lies beyond the band. So for all but an inside
// band they are given what lies around the shape.
BandChunk MeasureBand(const EffectShapeSource& shape, const GRect& chunk, const StrokeBand& band) {
  const Fixed size = LongToFixed(band.GetWidth());
  const bool is_centered = band.position == StrokePosition::kCenter,
             is_inside = band.position == StrokePosition::kInside;
  EffectBuffer<uint8_t> coverage =
      shape.GetShape(is_centered ? GetSignedChamferSource(chunk, size) : GrownBy(chunk, GetChamferMargin(size)));
  if (!is_inside) InvertCoverage(coverage);

  BandChunk result;
  // Without an edge nearby the planes are constant. Take an outside band deep within the shape:
  // 255 is inverted to 0, the mask then becomes 255, and the distance stays 0, the inner side. A
  // centred band has nothing here, so its mask is set to 255 for the inversion below to clear.
  if (HasNoEdge(coverage)) {
    result.mask = result.distance = coverage.CopyPart(chunk);
    if (is_centered) std::ranges::fill(result.mask.GetSamples(), 255);
  } else if (is_centered) {
    SignedChamferDistance(coverage, size, {.distance8 = &result.distance, .ramp = &result.mask});
    // The signed transform fills the whole enlarged source, so both planes are cut back to the
    // chunk.
    result = {result.mask.CopyPart(chunk), result.distance.CopyPart(chunk)};
  } else {
    result.mask = ChamferDistance16(coverage, size, true, &result.distance);
  }
  InvertCoverage(result.mask);
  // An inside band is measured from the edge inwards. Flipping it makes 255 the outer side, as it
  // already is for the other positions.
  if (is_inside) InvertCoverage(result.distance);
  return result;
}

}  // namespace

int32_t StrokeBand::GetWidth() const { return GetWholePixels(RoundUpNonZero16(ClampEffectSize(size))); }

// A centred stroke keeps half its size for each side, and GetWidth() rounds that half up: 5 pixels
// become 2.5, then 3 on either side.
StrokeBand DescribeBand(const StrokeFX& stroke) {
  return {.size = stroke.ClampedSize() >> (stroke.position == StrokePosition::kCenter ? 1 : 0),
          .position = stroke.position,
          .grow_reference = stroke.position != StrokePosition::kInside};
}

bool IsShapeBurst(const StrokeFX& stroke) {
  return stroke.paint == StrokePaint::kGradient && stroke.gradient.style == GradientStyle::kShapeBurst;
}

GradientTables MakeShapeBurstTables(const StrokeFX& stroke, const StrokeBand& band, const ColorSpace* space) {
  const Gradient& gradient = stroke.gradient.gradient;
  GradientTables tables(gradient, space,
                        {.reverse = stroke.gradient.reverse, .keep_opacity_table = !gradient.IsOpaque()});
  tables.SmoothGradientTables(band.GetWidth());
  return tables;
}

bool RenderStrokeMask(const EffectShapeSource& shape, const GRect& area, const StrokeBand& band, CFXProc& pass) {
  // The direction is ignored because distance reaches equally far both ways.
  const GRect target = FindReachedArea(
      shape, area, [&](const GRect& rect, BoundsDirection) { return GrowByDistance(rect, band.GetWidth()); });
  if (target.IsEmpty()) return false;
  pass.ShiftGeometry(band.GetReferenceGrowth());
  pass.SetBounds(target);
  ForEachChunk(target, [&](const GRect& chunk) {
    BandChunk measured = MeasureBand(shape, chunk, band);
    ChannelBuffer tile = MakeChannelView(measured.mask);
    pass.NeedsProcessing() ? pass.ProcessTileWithSource(tile, measured.distance) : pass.ProcessTile(tile);
  });
  return true;
}

void RenderStrokeToArray(const EffectLayout& layout, const GRect& area, const StrokeBand& band, ImageTileArray& pixels,
                         LProgressScope* progress) {
  const StrokeFX& stroke = layout.effects.Get<StrokeFX>();
  // Taking an rvalue lets each branch build its own kind of pass in place; it lives until the
  // rendering is done.
  const auto render = [&](CFXProc&& pass) { RenderStrokeMask(layout.shape, area, band, pass); };
  if (IsShapeBurst(stroke)) {
    render(ExtractGradientMappedFXProc(pixels, MakeShapeBurstTables(stroke, band, pixels.GetColorSpace()), progress));
  } else if (stroke.paint == StrokePaint::kGradient) {
    render(ExtractGradientFillFXProc(pixels, PlaceGradient(stroke.gradient, layout.stroke_reference, false), progress));
  } else if (stroke.paint == StrokePaint::kPattern) {
    render(ExtractPatternFillFXProc(pixels, PlacePattern(stroke.pattern, layout.layer), progress));
  } else {
    // A plain colour is drawn as a gradient with the same colour at both ends, so it needs no pass
    // of its own.
    render(ExtractGradientFillFXProc(pixels, {Gradient(stroke.color, stroke.color), {}}, progress));
  }
}

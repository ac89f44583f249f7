// How far the effects of a set reach, from their settings alone.

#include <cmath>

#include "foundation/angle.h"
#include "foundation/regions/rect_fitting.h"
#include "imaging/core/styles/effect_geometry.h"
#include "imaging/core/styles/effects.h"

using Tamarind::GradientStyle;

namespace {

// Forward asks where the effect of a rect can land; the other direction asks which source can
// affect the rect.
constexpr BoundsDirection kForward = BoundsDirection::kForward;

// The reach of a shape that is spread, faded out and put through a contour.
GRect GetFadeBounds(GRect rect, const auto& effect, EffectTechnique technique, BoundsDirection direction) {
  // The size is split into a hard spread and a soft blur. The rect grows by the spread first, then
  // by the blur and last by anti-aliasing, each step starting from the reach of the one before.
  const auto [blur, spread] = SplitSpread(effect.ClampedChoke(), effect.ClampedSize());
  if (spread != 0) rect = GrowBySpread(rect, spread);
  rect = technique == EffectTechnique::kSofter ? GrowByBlur(rect, GetWholePixels(blur), direction)
                                               : GrowByDistance(rect, GetWholePixels(blur));
  return effect.anti_alias ? GrowByAntiAlias(rect, direction) : rect;
}

GRect GetShadowBounds(const ShadowFX& shadow, const GRect& source, BoundsDirection direction, int32_t global_angle) {
  // With an offset of (10, 5), a source from 0 to 100 across moves to 10 to 110 forwards, and to
  // -10 to 90 backwards.
  const GPoint offset = shadow.GetOffset(global_angle) * (direction == kForward ? 1 : -1);
  return GetFadeBounds(MovedWithinRange(source, offset), shadow, EffectTechnique::kSofter, direction);
}

GRect GetGlowBounds(const GlowFX& glow, const GRect& source, BoundsDirection direction) {
  return GetFadeBounds(source, glow, glow.technique, direction);
}

bool IsLayerAligned(const GradientFillFX& overlay) { return overlay.IsOn() && overlay.paint.align; }

bool IsLayerAligned(const StrokeFX& stroke) {
  // A shape burst doesn't count even if it is marked as aligned, and neither does a gradient left
  // over in a stroke that is painted otherwise.
  return stroke.IsOn() && stroke.paint == StrokePaint::kGradient && stroke.gradient.align &&
         stroke.gradient.style != GradientStyle::kShapeBurst;
}

// A straight gradient along one axis doesn't care about the edges on the other.
bool MovesWithBounds(const GradientPaint& paint, const GRect& a, const GRect& b) {
  if (paint.style == GradientStyle::kLinear || paint.style == GradientStyle::kReflected) {
    // The absolute value lets -90 and 90 share a case, as they run along the same axis. At 0
    // degrees, bounds that grow only downwards change nothing; a slanted angle such as 45 falls
    // through to comparing all four edges.
    const double angle = std::abs(NormalizeAngleDegrees(paint.angle));
    if (angle == 0 || angle == 180) return a.left != b.left || a.right != b.right;
    if (angle == 90) return a.top != b.top || a.bottom != b.bottom;
  }
  return a != b;
}

}  // namespace

// Starts from the bounds and only adds, so the result is never smaller than they are. Inner
// bevels, stroke reliefs and inside strokes are left to GetInnerBounds; a centred stroke counts in
// both.
GRect CLayerFX::GetOuterBounds(const GRect& bounds, int32_t global_angle) const {
  if (bounds.IsEmpty() || !GetMasterSwitch()) return bounds;
  const auto& bevel = Get<BevelFX>();
  const auto& stroke = Get<StrokeFX>();
  GRect reach = bounds;
  if (Get<DropShadowFX>().IsActive()) reach.UnionWith(GetDropShadowBounds(bounds, kForward, global_angle));
  if (Get<OuterGlowFX>().IsActive()) reach.UnionWith(GetOuterGlowBounds(bounds, kForward));
  if (bevel.IsActive() && bevel.style != BevelStyle::kInner && bevel.style != BevelStyle::kStrokeEmboss)
    reach.UnionWith(GetBevelBounds(bounds, kForward));
  if (stroke.IsActive() && stroke.position != StrokePosition::kInside) reach.UnionWith(GetStrokeBounds(bounds));
  return reach;
}

// The counterpart of GetOuterBounds for effects within the shape. The result can still go beyond
// the bounds, because these effects grow the rect by the same rules as the outer ones.
GRect CLayerFX::GetInnerBounds(const GRect& bounds, int32_t global_angle) const {
  if (bounds.IsEmpty() || !GetMasterSwitch()) return bounds;
  const auto& bevel = Get<BevelFX>();
  const auto& stroke = Get<StrokeFX>();
  GRect reach = bounds;
  if (Get<InnerShadowFX>().IsActive()) reach.UnionWith(GetInnerShadowBounds(bounds, kForward, global_angle));
  if (Get<InnerGlowFX>().IsActive()) reach.UnionWith(GetInnerGlowBounds(bounds, kForward));
  // The relief of a stroke stays on the stroke, but runs along it as far as any other.
  const bool is_on_stroke = bevel.style == BevelStyle::kStrokeEmboss && stroke.IsOn();
  // A stroke relief needs its stroke to be on; without it the bevel adds nothing here.
  if (bevel.IsActive() && (bevel.style == BevelStyle::kInner || is_on_stroke))
    reach.UnionWith(GetBevelBounds(bounds, kForward));
  // Even a clear stroke takes the place of the pixels beneath it.
  if (stroke.IsOn() && stroke.position != StrokePosition::kOutside) reach.UnionWith(GetStrokeBounds(bounds));
  if (Get<SatinFX>().IsActive()) reach.UnionWith(GetSatinBounds(bounds, kForward));
  return reach;
}

GRect CLayerFX::GetDropShadowBounds(const GRect& source, BoundsDirection direction, int32_t global_angle) const {
  return GetShadowBounds(Get<DropShadowFX>(), source, direction, global_angle);
}

GRect CLayerFX::GetInnerShadowBounds(const GRect& source, BoundsDirection direction, int32_t global_angle) const {
  return GetShadowBounds(Get<InnerShadowFX>(), source, direction, global_angle);
}

GRect CLayerFX::GetOuterGlowBounds(const GRect& source, BoundsDirection direction) const {
  return GetGlowBounds(Get<OuterGlowFX>(), source, direction);
}

GRect CLayerFX::GetInnerGlowBounds(const GRect& source, BoundsDirection direction) const {
  return GetGlowBounds(Get<InnerGlowFX>(), source, direction);
}

GRect CLayerFX::GetBevelBounds(const GRect& source, BoundsDirection direction) const {
  const auto& bevel = Get<BevelFX>();
  GRect rect = GrownBy(source, 1);  // a slope is taken between neighbours
  // The two flags are independent, and with both set the rect grows twice.
  if (bevel.anti_alias) rect = GrowByAntiAlias(rect, direction);
  if (bevel.gloss_anti_alias) rect = GrowByAntiAlias(rect, direction);

  // The size is rounded up first, so that a fraction still gets its whole pixel: 2.25 counts as 3.
  // The relief size is asked of the whole set and not of the bevel alone.
  const int32_t pixels = GetWholePixels(RoundUp16(GetReliefSize(*this)));
  rect =
      bevel.technique == EffectTechnique::kSofter ? GrowByBlur(rect, pixels, direction) : GrowByDistance(rect, pixels);
  // Softening is a further blur on top of the relief, whichever technique made it.
  return GrowByBlur(rect, GetWholePixels(RoundUp16(bevel.ClampedSoften())), direction);
}

GRect CLayerFX::GetSatinBounds(const GRect& source, BoundsDirection direction) const {
  const auto& satin = Get<SatinFX>();
  // The rect is grown by the offset and not moved by it as a shadow's is, so the source itself
  // stays covered.
  const GRect rect =
      GrowByBlur(GrowByOffset(source, satin.GetOffset()), GetWholePixels(RoundUp16(satin.ClampedSize())), direction);
  return satin.anti_alias ? GrowByAntiAlias(rect, direction) : rect;
}

GRect CLayerFX::GetStrokeBounds(const GRect& source) const {
  const auto& stroke = Get<StrokeFX>();
  const Fixed width = RoundUp16(stroke.ClampedSize());
  // A centred stroke has half its width on each side of the edge. A size of 4.2 is rounded up to
  // 5, and its half, 2.5, to 3; the other positions take the full 5.
  return GrowBySpread(source, stroke.position == StrokePosition::kCenter ? RoundUp16(width / 2) : width);
}

bool CLayerFX::HasLayerAlignedEffect() const {
  return IsLayerAligned(Get<GradientFillFX>()) || IsLayerAligned(Get<StrokeFX>());
}

GRect CLayerFX::GetAlignedEffectsChange(const GRect& old_bounds, const GRect& new_bounds, const GRect& stroked) const {
  const auto& overlay = Get<GradientFillFX>();
  const auto& stroke = Get<StrokeFX>();
  // Stays empty when no aligned gradient is affected by the move, so an empty result means that
  // nothing needs repainting.
  GRect change;
  // An overlay fills the layer, so all of the new bounds change; a stroke changes only as far as
  // it reaches from `stroked`.
  if (IsLayerAligned(overlay) && MovesWithBounds(overlay.paint, old_bounds, new_bounds)) change = new_bounds;
  if (IsLayerAligned(stroke) && MovesWithBounds(stroke.gradient, old_bounds, new_bounds))
    change.UnionWith(GetStrokeBounds(stroked));
  return change;
}

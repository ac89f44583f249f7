#include "imaging/core/layers/layer_settings.h"

#include <tuple>

const SharedHandle<CLayerSettings::Body>& CLayerSettings::Default(bool visible) {
  static const SharedHandle<Body> visible_default;
  static const SharedHandle<Body> hidden_default = [] {
    SharedHandle<Body> hidden;
    hidden.Write().visible = false;
    return hidden;
  }();
  return visible ? visible_default : hidden_default;
}

CLayerSettings::CLayerSettings(bool visible) : body_(Default(visible)) {}

void CLayerSettings::SetVisible(bool visible) {
  if (visible == GetVisible()) return;
  // Showing and hiding layers that were never touched is the most common change of all, and takes no memory.
  if (body_.SharesBodyWith(Default(!visible)))
    body_ = Default(visible);
  else
    body_.Write().visible = visible;
}

void CLayerSettings::OffsetOrigins(GPoint offset) {
  if (offset == GPoint{}) return;
  Body& body = body_.Write();
  body.origin = body.origin + offset;
  body.fx_reference_point.x += offset.x;
  body.fx_reference_point.y += offset.y;
}

void CLayerSettings::CopyVisibilityAndMasksFrom(const CLayerSettings& other) {
  SetVisible(other.GetVisible());
  SetLayerMaskEnabled(other.GetLayerMaskEnabled());
  SetLayerMaskLinked(other.GetLayerMaskLinked());
}

void CLayerSettings::CopyPositionFrom(const CLayerSettings& other) {
  OffsetOrigins(other.Origin() - Origin());
  SetLayerMaskOffset(other.LayerMaskOffset());
}

void CLayerSettings::CopyAppearanceFrom(const CLayerSettings& other) {
  SetOpacity(other.GetOpacity());
  SetBlendMode(other.GetBlendMode());
  SetBlendRanges(other.GetBlendRanges());
  SetDisabledChannels(other.GetDisabledChannels());
  SetFillOpacity(other.GetFillOpacity());
  SetKnockout(other.GetKnockout());
  SetTransparencyShapesLayer(other.GetTransparencyShapesLayer());
  SetBlendClipped(other.GetBlendClipped());
  SetEffects(other.GetEffects());
  const GPoint moved = Origin() - other.Origin();
  SetFXReferencePoint({other.FXReferencePoint().x + moved.x, other.FXReferencePoint().y + moved.y});
}

bool CLayerSettings::MaskFlagsEqual(const CLayerSettings& other, bool with_layer_mask) const {
  return GetVisible() == other.GetVisible() &&
         (!with_layer_mask || GetLayerMaskEnabled() == other.GetLayerMaskEnabled());
}

bool CLayerSettings::PositionsEqual(const CLayerSettings& other, bool with_layer_mask) const {
  return Origin() == other.Origin() && (!with_layer_mask || LayerMaskOffset() == other.LayerMaskOffset());
}

bool CLayerSettings::AppearanceEqual(const CLayerSettings& other) const {
  const auto blending = [](const Body& body) {
    return std::tie(body.opacity, body.blend_mode, body.blend_ranges, body.disabled_channels, body.fill_opacity,
                    body.knockout, body.transparency_shapes_layer, body.blend_clipped);
  };
  const auto reference = [](const CLayerSettings& settings) {
    return EffectsPoint{settings.FXReferencePoint().x - settings.Origin().x,
                        settings.FXReferencePoint().y - settings.Origin().y};
  };
  return blending(*body_) == blending(*other.body_) && reference(*this) == reference(other) &&
         GetEffects().RendersSame(other.GetEffects());
}

bool CLayerSettings::RenderEquivalent(const CLayerSettings& other, bool with_layer_mask) const {
  if (GetVisible() != other.GetVisible()) return false;
  if (!GetVisible()) return true;
  if (GetOpacity() != other.GetOpacity()) return false;
  if (GetOpacity() == 0) return true;
  return MaskFlagsEqual(other, with_layer_mask) && PositionsEqual(other, with_layer_mask) && AppearanceEqual(other);
}

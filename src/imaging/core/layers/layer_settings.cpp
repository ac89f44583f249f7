#include "imaging/core/layers/layer_settings.h"

#include <tuple>

namespace {

// The fields that are copied and compared as the blending options.
template <class Body>
auto BlendingOf(Body& body) {
  return std::tie(body.blend_ranges, body.disabled_channels, body.fill_opacity, body.knockout, body.knockout_blocking,
                  body.transparency_shapes_layer, body.layer_mask_as_global_mask, body.vector_mask_as_global_mask,
                  body.blend_clipped, body.blend_interior);
}

EffectsPoint GetRelativeReferencePoint(const CLayerSettings& settings) {
  return settings.FXReferencePoint() - EffectsPoint{double(settings.Origin().x), double(settings.Origin().y)};
}

}  // namespace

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

void CLayerSettings::SetLayerSpecificSettings(const Tamarind::LayerSpecificSettings& settings) {
  body_.Write().specific.settings = settings.Clone();
}

void CLayerSettings::OffsetOrigins(GPoint offset) {
  if (offset == GPoint{}) return;
  Body& body = body_.Write();
  body.origin = body.origin + offset;
  body.fx_reference_point.x += offset.x;
  body.fx_reference_point.y += offset.y;
}

void CLayerSettings::ForgetLayerMask() {
  SetLayerMaskOffset({});
  SetLayerMaskEnabled(true);
  SetLayerMaskLinked(true);
}

void CLayerSettings::ForgetVectorMask() {
  SetVectorMaskOffset({});
  SetVectorMaskEnabled(true);
  SetVectorMaskLinked(true);
  SetVectorMaskInverted(false);
}

void CLayerSettings::CopyVisibilityAndMasksFrom(const CLayerSettings& other) {
  SetVisible(other.GetVisible());
  SetLayerMaskEnabled(other.GetLayerMaskEnabled());
  SetLayerMaskLinked(other.GetLayerMaskLinked());
  SetVectorMaskEnabled(other.GetVectorMaskEnabled());
  SetVectorMaskLinked(other.GetVectorMaskLinked());
  SetVectorMaskInverted(other.GetVectorMaskInverted());
}

void CLayerSettings::CopyPositionFrom(const CLayerSettings& other) {
  OffsetOrigins(other.Origin() - Origin());
  SetLayerMaskOffset(other.LayerMaskOffset());
  SetVectorMaskOffset(other.VectorMaskOffset());
}

void CLayerSettings::CopyBlendingFrom(const CLayerSettings& other) {
  if (!BlendingEqual(other)) BlendingOf(body_.Write()) = BlendingOf(*other.body_);
}

void CLayerSettings::CopyOpacityModeAndBlendingFrom(const CLayerSettings& other) {
  SetOpacity(other.GetOpacity());
  SetBlendMode(other.GetBlendMode());
  CopyBlendingFrom(other);
}

void CLayerSettings::CopyAppearanceFrom(const CLayerSettings& other) {
  CopyOpacityModeAndBlendingFrom(other);
  SetEffects(other.GetEffects());
  const GPoint moved = Origin() - other.Origin();
  SetFXReferencePoint({other.FXReferencePoint().x + moved.x, other.FXReferencePoint().y + moved.y});
}

bool CLayerSettings::MaskFlagsEqual(const CLayerSettings& other, bool with_layer_mask, bool with_vector_mask) const {
  if (GetVisible() != other.GetVisible()) return false;
  if (with_layer_mask && GetLayerMaskEnabled() != other.GetLayerMaskEnabled()) return false;
  if (!with_vector_mask) return true;
  return GetVectorMaskEnabled() == other.GetVectorMaskEnabled() &&
         (!GetVectorMaskEnabled() || GetVectorMaskInverted() == other.GetVectorMaskInverted());
}

bool CLayerSettings::PositionsEqual(const CLayerSettings& other, bool with_layer_mask, bool with_vector_mask) const {
  return Origin() == other.Origin() && (!with_layer_mask || LayerMaskOffset() == other.LayerMaskOffset()) &&
         (!with_vector_mask || VectorMaskOffset() == other.VectorMaskOffset());
}

bool CLayerSettings::BlendingEqual(const CLayerSettings& other) const {
  return BlendingOf(*body_) == BlendingOf(*other.body_);
}

bool CLayerSettings::OpacityModeBlendingEqual(const CLayerSettings& other) const {
  return GetOpacity() == other.GetOpacity() && GetBlendMode() == other.GetBlendMode() && BlendingEqual(other);
}

bool CLayerSettings::AppearanceEqual(const CLayerSettings& other) const {
  return OpacityModeBlendingEqual(other) && GetRelativeReferencePoint(*this) == GetRelativeReferencePoint(other) &&
         GetEffects().RendersSame(other.GetEffects());
}

bool CLayerSettings::LayerSpecificEquivalent(const CLayerSettings& other) const {
  return Tamarind::LayerSpecificSettingsEqual(GetLayerSpecificSettings(), other.GetLayerSpecificSettings());
}

bool CLayerSettings::RenderEquivalent(const CLayerSettings& other, bool with_layer_mask, bool with_vector_mask) const {
  if (GetVisible() != other.GetVisible()) return false;
  if (!GetVisible()) return true;
  if (GetOpacity() != other.GetOpacity()) return false;
  if (GetOpacity() == 0) return true;
  return MaskFlagsEqual(other, with_layer_mask, with_vector_mask) &&
         PositionsEqual(other, with_layer_mask, with_vector_mask) && AppearanceEqual(other) &&
         LayerSpecificEquivalent(other);
}

/*
 * Changes settings of the whole image and sees to it that what was drawn with the old ones is
 * drawn again. Most setters return early when the value is the same, so that nothing is redrawn or
 * reported for it. A change to how effects look goes through ChangeViewOfEffects, which
 * invalidates just the places that the affected layers cover before and after. A new size takes
 * two calls: SetSize stores it and drops the cached composite, and BroadcastSizeChange then tells
 * extensions and listeners.
 */
#include <utility>

#include "imaging/core/image/compositor.h"
#include "imaging/core/image/image.h"

namespace {

// Leaves the image's own `effects_visible` out of account. ChangeViewOfEffects relies on this to
// find the layers also while effects are hidden and about to be shown.
bool HasEffectsSwitchedOn(const CLayer& layer) {
  const CLayerFX& effects = layer.GetLayerEffects();
  return effects.GetMasterSwitch() && effects.HasActiveEffect();
}

}  // namespace

void CImage::SetResolution(double horizontal, double vertical) {
  settings_.horizontal_resolution = horizontal;
  settings_.vertical_resolution = vertical;
}

void CImage::SetSize(int32_t width, int32_t height) {
  if (width == width_ && height == height_) return;
  width_ = width;
  height_ = height;
  // The cached composite belongs to the old size. Extensions and listeners learn nothing here, so
  // the caller has to follow up with BroadcastSizeChange.
  composite_cache_.Purge();
  if (compositor_) compositor_->ImageDidChangeSize(*this, width_, height_);
}

void CImage::BroadcastSizeChange(const FloatMatrix& transform) {
  for (const auto& extension : extensions_) extension->ImageDidTransform(transform);
  BroadcastMessage(kImageSizeChangedMessage, this);
}

void CImage::SetColorProfile(const platform::ColorProfile& profile) {
  if (profile == settings_.color_profile) return;
  settings_.color_profile = profile;
  InvalidateRect(GetBounds(), true, true, ChangeReason::kWholeImage);
}

template <class Value>
void CImage::ChangeViewOfEffects(Value& setting, Value value) {
  // The reaches must be measured before the setting changes, as the old ones can't be had
  // afterwards. If a reach from 0 to 110 becomes one from -10 to 100, the union from -10 to 110
  // covers both what disappears and what appears.
  std::vector<std::pair<CLayer*, GRect>> old_reaches;
  for (const auto& layer : layers_)
    if (HasEffectsSwitchedOn(*layer)) old_reaches.emplace_back(layer.get(), layer->GetReach());
  // Several layers then give one merged report, which names no layer but keeps the reason
  // kEffectsView that they share.
  const StInvalDefer one_report(*this);
  setting = value;
  for (const auto& [layer, old_reach] : old_reaches)
    layer->Invalidate(old_reach.Union(layer->GetReach()), true, true, ChangeReason::kEffectsView);
}

void CImage::SetGlobalAngle(int32_t angle) {
  if (angle != settings_.global_angle) ChangeViewOfEffects(settings_.global_angle, angle);
}

void CImage::SetGlobalAltitude(int32_t altitude) {
  if (altitude == settings_.global_altitude) return;
  settings_.global_altitude = altitude;
  // Takes the whole image instead of measuring the reach of each layer as the angle does.
  InvalidateRect(GetBounds(), AnyLayerShowsEffects(), false, ChangeReason::kWholeImage);
}

void CImage::SetLayerEffectsVisible(bool visible) {
  if (visible == settings_.effects_visible) return;
  ChangeViewOfEffects(settings_.effects_visible, visible);
  for (const auto& extension : extensions_) extension->ImageDidChangeEffectsVisibility();
}

bool CImage::AnyLayerHasEffects() const {
  return AnyLayer([](const CLayer& layer) { return layer.GetLayerEffects().HasAnyEffect(); });
}

bool CImage::AnyLayerHasActiveEffects() const {
  return AnyLayer([](const CLayer& layer) { return layer.GetLayerEffects().HasActiveEffect(); });
}

bool CImage::AnyLayerShowsEffects() const { return AnyLayer(&CLayer::HasActiveVisibleEffects); }

/*
 * Holds the settings of layers, the light and the timing of one frame, and keeps its composited
 * pixels in step with them. Every setter here that affects the picture compares first and purges
 * the pixels only on a real change. The layers sit in a shared map, read directly and altered
 * through Write().
 */
#include "imaging/core/animation/frame_info.h"

#include <utility>

#include "foundation/exceptions.h"

void CFrameInfo::SetGlobalAngle(int32_t angle) {
  if (std::exchange(global_angle_, angle) != angle) composite_cache_.Purge();
}

void CFrameInfo::SetGlobalAltitude(int32_t altitude) {
  if (std::exchange(global_altitude_, altitude) != altitude) composite_cache_.Purge();
}

// Goes through the setters for the light, so a change of delay or disposal alone keeps the pixels.
void CFrameInfo::TakeTimingAndLight(const CFrameInfo& other) {
  delay_ = other.delay_;
  disposal_ = other.disposal_;
  SetGlobalAngle(other.global_angle_);
  SetGlobalAltitude(other.global_altitude_);
}

bool CFrameInfo::HasTimingAndLightOf(const CFrameInfo& other) const {
  return delay_ == other.delay_ && disposal_ == other.disposal_ && global_angle_ == other.global_angle_ &&
         global_altitude_ == other.global_altitude_;
}

// The pointer leads into the shared map, so it shouldn't be kept across changes to the layers.
const CLayerSettings* CFrameInfo::FindLayerSettings(LayerID id) const {
  const auto found = layers_->find(id);
  return found == layers_->end() ? nullptr : &found->second;
}

const CLayerSettings& CFrameInfo::GetLayerSettings(LayerID id) const {
  if (!HasLayer(id))
    NanoTrellis::ThrowOperationFailedText("$$$/Err/CFrameInfo/BadLayerID=The frame does not contain that layer.");
  return *FindLayerSettings(id);
}

void CFrameInfo::SetLayerSettings(LayerID id, const CLayerSettings& settings) {
  const CLayerSettings* old = FindLayerSettings(id);
  // Equal settings return before Write(), leaving both the shared map and the pixels alone.
  if (old && *old == settings) return;
  layers_.Write().insert_or_assign(id, settings);
  composite_cache_.Purge();
}

void CFrameInfo::OffsetLayerOrigins(LayerID id, GPoint origin_offset, GPoint mask_offset) {
  // A copy is edited, since changing the map entry in place would bypass the comparison and the
  // purge.
  CLayerSettings settings = GetLayerSettings(id);
  settings.SetOrigin(settings.Origin() + origin_offset);
  settings.SetLayerMaskOffset(settings.LayerMaskOffset() + mask_offset);
  SetLayerSettings(id, settings);
}

void CFrameInfo::RemoveLayer(LayerID id) {
  if (!FindLayerSettings(id)) return;
  layers_.Write().erase(id);
  composite_cache_.Purge();
}

void CFrameInfo::ClearLayers() { TakeLayers({}); }

void CFrameInfo::TakeLayers(const CFrameInfo& other) {
  // Frames that share one map have the same layers, so their pixels stay valid.
  if (layers_.SharesBodyWith(other.layers_)) return;
  layers_ = other.layers_;
  composite_cache_.Purge();
}

bool operator==(const CFrameInfo& a, const CFrameInfo& b) {
  return a.id_ == b.id_ && a.HasTimingAndLightOf(b) &&
         (a.layers_.SharesBodyWith(b.layers_) || *a.layers_ == *b.layers_);
}

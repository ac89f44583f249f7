#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "foundation/shared_handle.h"
#include "imaging/core/image/composite_cache.h"
#include "imaging/core/image_ids.h"
#include "imaging/core/layers/layer_settings.h"

// What becomes of a frame before the next one is drawn. The numbers are those of the editor.
enum class FrameDisposal : uint8_t { kLeave = 0, kRestoreBackground = 1, kAutomatic = 2 };

// One frame of an animation: how every layer looks in it, where its light comes from, how long it stays, and its
// composited pixels once they were asked for. Copies share their content. Changing the layers or the light drops the
// pixels.
class CFrameInfo {
 public:
  using Layers = std::map<LayerID, CLayerSettings>;

  FrameID GetID() const { return id_; }
  void SetID(FrameID id) { id_ = id; }
  int32_t GetDelay() const { return delay_; }  // hundredths of a second
  void SetDelay(int32_t delay) { delay_ = delay; }
  FrameDisposal GetDisposal() const { return disposal_; }
  void SetDisposal(FrameDisposal disposal) { disposal_ = disposal; }
  int32_t GetGlobalAngle() const { return global_angle_; }  // in degrees
  void SetGlobalAngle(int32_t angle);
  int32_t GetGlobalAltitude() const { return global_altitude_; }
  void SetGlobalAltitude(int32_t altitude);
  void TakeTimingAndLight(const CFrameInfo& other);
  bool HasTimingAndLightOf(const CFrameInfo& other) const;

  const Layers& GetLayers() const { return *layers_; }
  bool HasLayer(LayerID id) const { return layers_->contains(id); }
  const CLayerSettings* FindLayerSettings(LayerID id) const;  // null when the frame doesn't know the layer
  const CLayerSettings& GetLayerSettings(LayerID id) const;   // throws then
  void SetLayerSettings(LayerID id, const CLayerSettings& settings);
  void AddLayerSettings(const CLayerSettings& settings) { SetLayerSettings(settings.GetLayerID(), settings); }
  void OffsetLayerOrigins(LayerID id, GPoint origin_offset, GPoint mask_offset);  // effects stay where they are
  void RemoveLayer(LayerID id);
  void ClearLayers();
  void TakeLayers(const CFrameInfo& other);

  Tamarind::ImageCompositeCache& GetCompositeCache() { return composite_cache_; }
  const Tamarind::ImageCompositeCache& GetCompositeCache() const { return composite_cache_; }

  // The same frame to look at and to play, whatever pixels are kept.
  friend bool operator==(const CFrameInfo& a, const CFrameInfo& b);

 private:
  FrameID id_ = kNoFrame;
  int32_t delay_ = 0;
  FrameDisposal disposal_ = FrameDisposal::kAutomatic;
  int32_t global_angle_ = 120;
  int32_t global_altitude_ = 30;
  SharedHandle<Layers> layers_;
  Tamarind::ImageCompositeCache composite_cache_;
};

// Frames in the order in which they are played. A frame belongs to one set.
struct CFrameSet {
  int32_t loop_count = 0;
  std::vector<FrameID> frames = {};

  friend bool operator==(const CFrameSet&, const CFrameSet&) = default;
};

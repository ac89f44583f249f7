#include "imaging/core/animation/frame_info.h"

const CLayerSettings* CFrameInfo::FindLayerSettings(LayerID id) const {
  const auto found = layers_->find(id);
  return found == layers_->end() ? nullptr : &found->second;
}

void CFrameInfo::SetLayerSettings(LayerID id, const CLayerSettings& settings) {
  const CLayerSettings* old = FindLayerSettings(id);
  if (old && *old == settings) return;
  layers_.Write().insert_or_assign(id, settings);
  composite_cache_.Purge();
}

void CFrameInfo::RemoveLayer(LayerID id) {
  if (!FindLayerSettings(id)) return;
  layers_.Write().erase(id);
  composite_cache_.Purge();
}

bool operator==(const CFrameInfo& a, const CFrameInfo& b) {
  return a.id_ == b.id_ && a.delay_ == b.delay_ && a.disposal_ == b.disposal_ &&
         (a.layers_.SharesBodyWith(b.layers_) || *a.layers_ == *b.layers_);
}

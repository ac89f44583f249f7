// The frames that aren't shown, and the comps, follow what is done to the layers.
#include <algorithm>

#include "foundation/rounding.h"
#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"

namespace Tamarind {

namespace {

// The place of a layer in another frame after a transform. Layers are transformed around their own origin, so only the
// distance between the two places is mapped.
GPoint MapPlace(GPoint place, GPoint live, const FloatMatrix& transform) {
  const double x = double(place.x) - live.x, y = double(place.y) - live.y;
  return {RoundToLong(live.x + transform.MapX(x, y)), RoundToLong(live.y + transform.MapY(x, y))};
}

void OffsetPlaces(CLayerSettings& settings, GPoint origin, GPoint layer_mask, GPoint vector_mask) {
  settings.SetOrigin(settings.Origin() + origin);
  settings.SetLayerMaskOffset(settings.LayerMaskOffset() + layer_mask);
  settings.SetVectorMaskOffset(settings.VectorMaskOffset() + vector_mask);
}

}  // namespace

void Animation::FollowLayer(const CLayer& layer, const std::function<void(CLayerSettings&)>& move) {
  // Frames that share their position with the layer have moved along already.
  const bool is_shared = GetUnifiedGroups(layer) & kPositionSettings;
  ModifyLayerIn(Records::kOtherFrames, layer.GetLayerID(), [&](const CFrameInfo&, CLayerSettings& settings) {
    if (!is_shared) move(settings);
  });
  ModifyLayerIn(Records::kComps, layer.GetLayerID(),
                [&](const CFrameInfo&, CLayerSettings& settings) { move(settings); });
}

void Animation::ForgetMasks(const CLayer& layer, bool layer_mask, bool vector_mask) {
  if (!layer_mask && !vector_mask) return;
  ModifyLayerIn(Records::kOtherFramesAndComps, layer.GetLayerID(), [&](const CFrameInfo&, CLayerSettings& settings) {
    if (layer_mask) settings.ForgetLayerMask();
    if (vector_mask) settings.ForgetVectorMask();
  });
}

void Animation::ImageDidChange(const ImageInvalidation& change) {
  if (StFrameEditScope::IsApplyingFrame()) return;  // no frame changes by being shown
  const CLayer* layer = image_.FindLayerByID(change.layer);
  if (layer && change.all_frames)
    ForgetMasks(*layer, change.reason == ChangeReason::kLayerMask && !layer->HasLayerMask(),
                change.reason == ChangeReason::kVectorMask && !layer->HasVectorMask());
  if (layer && change.reason == ChangeReason::kBackground && !layer->IsBackground())
    ModifyLayerIn(Records::kOtherFrames, change.layer, [&](const CFrameInfo&, CLayerSettings& settings) {
      CopyLayerSettingsGroups(settings, layer->GetSettings(), kAllButVisibility);  // as it was in all of them until now
    });
  const bool shared = layer && change.pixels_changed && GetUnifiedGroups(*layer) != 0;
  if (!change.all_frames && !shared) return;
  for (auto& [id, frame] : frames_) frame.GetCompositeCache().InvalidateRect(image_.GetBounds());
}

// A layer may have effects in other frames alone, and then the image has reported no change.
void Animation::ImageDidChangeEffectsVisibility() {
  const auto has_effects = [](const auto& entry) { return entry.second.GetEffects().HasActiveEffect(); };
  for (auto& [id, frame] : frames_)
    if (std::ranges::any_of(frame.GetLayers(), has_effects))
      frame.GetCompositeCache().InvalidateRect(image_.GetBounds());
}

void Animation::ImageDidAddLayer(CLayer& layer, bool show_in_other_frames) {
  CLayerSettings settings = layer.GetSettings();
  settings.SetVisible(layer.IsVisible() && show_in_other_frames);
  ModifyRecords(Records::kOtherFrames, [&](CFrameInfo& frame) {
    if (!frame.HasLayer(layer.GetLayerID())) frame.AddLayerSettings(settings);
  });
}

void Animation::ImageWillRemoveLayer(CLayer& layer) {
  for (auto& [id, frame] : frames_) frame.RemoveLayer(layer.GetLayerID());
}

void Animation::ImageDidRemoveLayer(CLayer&) { Broadcast(kFrameLayersChangedMessage, current_set_); }

void Animation::ImageDidReplaceLayer(CLayer& layer, GPoint origin_offset, GPoint mask_offset,
                                     GPoint vector_mask_offset) {
  FollowLayer(
      layer, [&](CLayerSettings& settings) { OffsetPlaces(settings, origin_offset, mask_offset, vector_mask_offset); });
  ForgetMasks(layer, !layer.HasLayerMask(), !layer.HasVectorMask());
}

void Animation::ImageDidMoveLayers(std::span<const LayerMove> moves) {
  for (const LayerMove& move : moves)
    if (const CLayer* layer = image_.FindLayerByID(move.layer))
      FollowLayer(*layer, [&](CLayerSettings& settings) {
        OffsetPlaces(settings, move.origin * -1, move.layer_mask * -1, move.vector_mask * -1);
      });
  StoreCurrentFrame();
}

void Animation::ImageDidChangeLayerMask(CLayer& layer) {
  StoreCurrentFrame();
  FollowLayer(layer, [&](CLayerSettings& settings) { settings.SetLayerMaskOffset(layer.GetLayerMaskOffset()); });
}

void Animation::LayerDidChangeEverywhere(LayerID layer) {
  for (int32_t index = 0; index < GetFrameSetCount(); ++index)
    PropagateLayer(layer, kAllSettings, GetFrameSetID(index));
  Broadcast(kFrameLayersChangedMessage, current_set_);
}

void Animation::LayerIDChanged(LayerID old_id, const CLayer& layer) {
  if (old_id == layer.GetLayerID()) return;
  const auto rename = [&](CFrameInfo& record) {
    if (!record.HasLayer(old_id)) return;
    CLayerSettings settings = record.GetLayerSettings(old_id);
    settings.SetLayerID(layer.GetLayerID());
    record.RemoveLayer(old_id);
    record.AddLayerSettings(settings);
  };
  for (auto& [id, state] : pending_layer_states_) rename(state);
  for (auto& [id, comp] : comps_) rename(comp);
}

void Animation::ImageDidTransform(const FloatMatrix& transform) {
  const bool shifts = transform.IsShift();
  FloatMatrix mapping = transform;
  if (!shifts) mapping.tx = mapping.ty = 0;
  for (const CLayer* layer : image_.GetLayerStack()) {
    const CLayerSettings& live = layer->GetSettings();
    FollowLayer(*layer, [&](CLayerSettings& settings) {
      if (layer->IsBackground()) return settings.CopyPositionFrom(live);
      const GPoint origin = MapPlace(settings.Origin(), live.Origin(), mapping);
      shifts ? settings.OffsetOrigins(origin - settings.Origin()) : settings.SetOrigin(origin);
      if (layer->HasLayerMask())
        settings.SetLayerMaskOffset(MapPlace(settings.LayerMaskOffset(), live.LayerMaskOffset(), mapping));
      // A path that was transformed has brought the frames to its new place already.
      if (layer->HasVectorMask())
        settings.SetVectorMaskOffset(MapPlace(settings.VectorMaskOffset(), live.VectorMaskOffset(), mapping));
    });
  }
  for (auto& [id, frame] : frames_) frame.GetCompositeCache().Purge();
}

}  // namespace Tamarind

// The frames that aren't shown follow what is done to the layers.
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

}  // namespace

void Animation::ChangeLayerInOtherFrames(LayerID layer, const std::function<void(CLayerSettings&)>& change) {
  for (auto& [id, frame] : frames_) {
    if (IsCurrentFrameID(id) || !frame.FindLayerSettings(layer)) continue;
    CLayerSettings settings = GetEffectiveLayerSettings(frame, layer);
    change(settings);
    frame.SetLayerSettings(layer, settings);
  }
}

void Animation::ImageDidChange(const ImageInvalidation& change) {
  if (applying_frame_) return;
  const CLayer* layer = change.pixels_changed ? image_.FindLayerByID(change.layer) : nullptr;
  const bool shared = layer && (layer->GetFlags() & kUnifyAll) != 0;
  if (!change.all_frames && !shared) return;
  for (auto& [id, frame] : frames_) frame.GetCompositeCache().InvalidateRect(image_.GetBounds());
}

void Animation::ImageDidAddLayer(CLayer& layer, bool show_in_other_frames) {
  CLayerSettings settings = layer.GetSettings();
  settings.SetVisible(layer.IsVisible() && show_in_other_frames);
  for (auto& [id, frame] : frames_)
    if (!IsCurrentFrameID(id) && !frame.FindLayerSettings(layer.GetLayerID()))
      frame.SetLayerSettings(layer.GetLayerID(), settings);
}

void Animation::ImageWillRemoveLayer(CLayer& layer) {
  for (auto& [id, frame] : frames_) frame.RemoveLayer(layer.GetLayerID());
}

void Animation::ImageDidRemoveLayer(CLayer&) { Broadcast(kFrameLayersChangedMessage, current_set_); }

void Animation::ImageDidReplaceLayer(CLayer& layer, GPoint origin_offset, GPoint mask_offset,
                                     GPoint vector_mask_offset) {
  ChangeLayerInOtherFrames(layer.GetLayerID(), [&](CLayerSettings& settings) {
    settings.SetOrigin(settings.Origin() + origin_offset);
    settings.SetLayerMaskOffset(settings.LayerMaskOffset() + mask_offset);
    settings.SetVectorMaskOffset(settings.VectorMaskOffset() + vector_mask_offset);
  });
}

void Animation::ImageDidTransform(const FloatMatrix& transform) {
  for (const CLayer* layer : image_.GetLayerStack()) {
    const CLayerSettings& live = layer->GetSettings();
    ChangeLayerInOtherFrames(layer->GetLayerID(), [&](CLayerSettings& settings) {
      if (layer->IsBackground()) return settings.CopyPositionFrom(live);
      FloatMatrix mapping = transform;
      if (!transform.IsShift()) mapping.tx = mapping.ty = 0;
      const GPoint origin = MapPlace(settings.Origin(), live.Origin(), mapping);
      if (transform.IsShift())
        settings.OffsetOrigins(origin - settings.Origin());
      else
        settings.SetOrigin(origin);
      if (layer->HasLayerMask())
        settings.SetLayerMaskOffset(MapPlace(settings.LayerMaskOffset(), live.LayerMaskOffset(), mapping));
    });
  }
  for (auto& [id, frame] : frames_) frame.GetCompositeCache().Purge();
}

}  // namespace Tamarind

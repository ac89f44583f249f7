#include "webdoc/layers/layer_image_map.h"

#include <optional>
#include <set>
#include <utility>

#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"
#include "imaging/core/layers/extension_slot.h"
#include "imaging/editing/image_editor.h"
#include "webdoc/hot_spots/image_map_fitting.h"
#include "webdoc/image_doc_data.h"
#include "webdoc/slices/reconcile.h"

using Tamarind::LayerExtension;

namespace {

thread_local int32_t suspensions = 0;

}  // namespace

StSuspendImageMapChanges::StSuspendImageMapChanges() { ++suspensions; }
StSuspendImageMapChanges::~StSuspendImageMapChanges() { --suspensions; }
bool ImageMapChangesSuspended() { return suspensions > 0; }

CLayerImageMap* GetLayerImageMap(const CLayer& layer) { return LayerExtensionSlot<CLayerImageMap>::Find(layer); }

std::unique_ptr<LayerExtension> CLayerImageMap::Clone(CLayer& new_layer) const {
  auto clone = std::make_unique<CLayerImageMap>(new_layer);
  clone->Assign(*this);
  return clone;
}

void CLayerImageMap::Assign(const LayerExtension& other) { map_ = dynamic_cast<const CLayerImageMap&>(other).map_; }

void CLayerImageMap::LayerDidChange(bool pixels_changed) {
  if (pixels_changed) NoteChange();
}

void CLayerImageMap::NoteChange() const {
  if (!HasLink() || ImageMapChangesSuspended()) return;
  if (CImageDocData* document = CImageDocData::FindForImage(GetLayer().GetImage()))
    document->GetPendingLayerChanges().image_maps.insert(map_);
}

void CLayerImageMap::LayerWasRemoved() {
  CImageDocData* document = HasLink() ? CImageDocData::FindForImage(GetLayer().GetImage()) : nullptr;
  if (!document) return;
  CImageMapList maps = document->GetImageMaps();
  const CImageMap* map = maps.FindLayerBasedImageMap(map_);  // it may have become the user's
  // A duplicate has the link of its original, whose map it must not take along.
  if (map && !document->GetImage().HasLayerID(map->associated_layer)) maps.RemoveImageMap(map_);
  document->SetImageMaps(maps, true);
  RemoveOrphanImageMapRollovers(*document);
  ValidateDefaultSelectedHotSpot(*document);
  map_ = kNoImageMap;
}

void LinkLayersToImageMaps(CImageDocData& document) {
  for (const auto& map : document.GetImageMaps()) {
    const CLayer* layer = map->IsLayerBased() ? document.GetImage().FindLayerByID(map->associated_layer) : nullptr;
    if (CLayerImageMap* link = layer ? GetLayerImageMap(*layer) : nullptr) link->SetImageMapID(map->id);
  }
}

void RefitImageMaps(CImageDocData& document, const std::vector<ImageMapID>& ids, const CImage& image) {
  CImageMapList maps = document.GetImageMaps();
  const StSuspendImageMapChanges suspended;
  std::optional<CImage> first_frame;
  for (const ImageMapID id : ids) {
    const CImageMap* stored = maps.FindLayerBasedImageMap(id);
    if (!stored || !image.HasLayerID(stored->associated_layer)) continue;
    if (!first_frame) {
      Tamarind::GetAnimation(first_frame.emplace(image)).SetCurrentFrame(0, kDocumentFrameSet);
      // Alone in the selection, a layer reaches over the whole image.
      Tamarind::GetImageEditor(*first_frame).TrimSoleSelectedLayer();
    }
    CImageMap fitted = *stored;
    FitToLayer(fitted, &*first_frame);
    maps.ReplaceImageMap(fitted);
  }
  if (first_frame) document.SetImageMaps(maps, true);
}

void FlushPendingImageMapChanges(CImageDocData& document) {
  const std::set<ImageMapID> pending = std::exchange(document.GetPendingLayerChanges().image_maps, {});
  RefitImageMaps(document, {pending.begin(), pending.end()}, document.GetImage());
}

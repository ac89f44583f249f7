#pragma once

#include <cstdint>
#include <vector>

#include "imaging/core/layers/layer_extension.h"
#include "webdoc/hot_spots/hot_spot_id.h"

class CImage;
class CImageDocData;

// A layer's link to the image map that follows it. A change of the layer puts that map among the pending layer changes
// of the document, and the map goes when the layer does.
class CLayerImageMap : public Tamarind::LayerExtension {
 public:
  using LayerExtension::LayerExtension;

  ImageMapID GetImageMapID() const { return map_; }
  void SetImageMapID(ImageMapID map) { map_ = map; }
  bool HasLink() const { return map_ != kNoImageMap; }

  // LayerExtension
  std::unique_ptr<LayerExtension> Clone(CLayer& new_layer) const override;
  void Assign(const LayerExtension& other) override;
  void LayerDidChange(bool pixels_changed) override;
  void LayerSettingsDidChange(const CLayerSettings&, const CLayerSettings&) override { NoteChange(); }
  void LayerWasRemoved() override;
  bool HasPersistentData() const override { return HasLink(); }

 private:
  void NoteChange() const;

  ImageMapID map_ = kNoImageMap;
};

CLayerImageMap* GetLayerImageMap(const CLayer& layer);  // null for a layer that was made before RegisterWebDoc()

// Gives each layer that one of the document's maps follows its link to that map.
void LinkLayersToImageMaps(CImageDocData& document);

// While one lives, what this thread does to layers is no reason to fit their maps again: showing another frame, say.
class StSuspendImageMapChanges {
 public:
  StSuspendImageMapChanges();
  ~StSuspendImageMapChanges();
  StSuspendImageMapChanges(const StSuspendImageMapChanges&) = delete;
  StSuspendImageMapChanges& operator=(const StSuspendImageMapChanges&) = delete;
};
bool ImageMapChangesSuspended();

// Fits maps of the document to their layers as the first frame of `image` shows them. Nothing happens to a map that is
// gone, or whose layer is.
void RefitImageMaps(CImageDocData& document, const std::vector<ImageMapID>& ids, const CImage& image);
// Does so for the maps whose layers have changed, which are no longer pending then.
void FlushPendingImageMapChanges(CImageDocData& document);

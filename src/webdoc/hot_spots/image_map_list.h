#pragma once

#include <memory>
#include <vector>

#include "foundation/shared_handle.h"
#include "webdoc/hot_spots/image_map.h"

enum class ImageMapMove : int32_t { kToStart = -2, kBack = -1, kNone = 0, kForward = 1, kToEnd = 2 };

// The image maps of a document, in the order in which the page lists them. Their numbers are their places, from 1.
// Copies share the list until one is changed, and single maps even then.
class CImageMapList {
 public:
  using Maps = std::vector<std::shared_ptr<const CImageMap>>;

  size_t GetCount() const { return maps_->size(); }
  const Maps& GetMaps() const { return *maps_; }
  Maps::const_iterator begin() const { return maps_->begin(); }
  Maps::const_iterator end() const { return maps_->end(); }

  const CImageMap* FindImageMap(ImageMapID id) const;  // null when there is none
  const CImageMap* FindLayerBasedImageMap(ImageMapID id) const;
  bool HasImageMap(ImageMapID id) const { return FindImageMap(id) != nullptr; }

  // These give the map a new ID, and answer it.
  ImageMapID AddImageMap(CImageMap map);                        // at the end
  ImageMapID InsertImageMap(CImageMap map, ImageMapID before);  // which must be there
  // For maps that were stored: their ID stays, unless it is none or taken.
  void AppendStoredImageMaps(std::vector<CImageMap> maps);

  // The old map must be there, and the new one's ID no other map's. Answers that ID, or kNoImageMap when nothing
  // changes.
  ImageMapID ReplaceImageMap(ImageMapID old, const CImageMap& map);
  void ReplaceImageMap(const CImageMap& map) { ReplaceImageMap(map.id, map); }

  // These pass over IDs that aren't there.
  void RemoveImageMap(ImageMapID id);
  void MoveImageMapBefore(ImageMapID id, ImageMapID anchor) { MoveBeside(id, anchor, 0); }
  void MoveImageMapAfter(ImageMapID id, ImageMapID anchor) { MoveBeside(id, anchor, 1); }
  void ArrangeImageMaps(const std::vector<ImageMapID>& ids, ImageMapMove move);  // one by one, from the last

  void Clear() { maps_ = {}; }

  // Only the very same maps are equal: others count as a change, whatever they hold.
  friend bool operator==(const CImageMapList& a, const CImageMapList& b) { return *a.maps_ == *b.maps_; }

 private:
  size_t FindIndex(ImageMapID id) const;  // the count when there is none
  ImageMapID InsertAt(size_t index, CImageMap map);
  void MoveBeside(ImageMapID id, ImageMapID anchor, size_t behind);
  void Move(size_t from, size_t to);
  void Renumber();

  SharedHandle<Maps> maps_;
};

#pragma once

#include <memory>
#include <vector>

#include "foundation/shared_handle.h"
#include "webdoc/hot_spots/image_map.h"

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

  void AddImageMap(CImageMap map);     // at the end; its ID must be new to the list
  void RemoveImageMap(ImageMapID id);  // nothing happens when there is none

  // Only the very same maps are equal: others count as a change, whatever they hold.
  friend bool operator==(const CImageMapList& a, const CImageMapList& b) { return *a.maps_ == *b.maps_; }

 private:
  SharedHandle<Maps> maps_;
};

#pragma once

#include <algorithm>
#include <cstdint>
#include <initializer_list>
#include <vector>

#include "imaging/core/image_ids.h"

class CImage;
class CLayer;

// Some layers of an image, such as the selected ones. It holds IDs, each once, and so outlasts copies of the image.
class LayerIDList {
 public:
  LayerIDList() = default;
  LayerIDList(std::initializer_list<LayerID> ids) {
    for (const LayerID id : ids) Add(id);
  }

  int32_t GetCount() const { return int32_t(ids_.size()); }
  bool IsEmpty() const { return ids_.empty(); }
  bool Contains(LayerID id) const { return std::ranges::find(ids_, id) != ids_.end(); }
  bool IsSorted() const { return sorted_; }  // known to stand in the order of the stack, the bottom one first
  LayerID operator[](int32_t index) const { return ids_[size_t(index)]; }
  auto begin() const { return ids_.begin(); }
  auto end() const { return ids_.end(); }

  void Add(LayerID id) {  // at the end, unless it is there
    if (Contains(id)) return;
    ids_.push_back(id);
    sorted_ = false;
  }
  void Remove(LayerID id) {
    if (std::erase(ids_, id) > 0) sorted_ = false;
  }

  // IDs that the image doesn't know come first. Sort again after layers have moved.
  void SortByPosition(const CImage& image);
  // These sort unless that has been done; kNoLayer when the list is empty.
  LayerID GetTopLayerID(const CImage& image);
  LayerID GetBottomLayerID(const CImage& image);

  void RemoveGroupEnds(const CImage& image);
  // In these three, an ID that the image doesn't know raises a NullPointerException and leaves the list as it was.
  void RemoveNestedLayers(const CImage& image);  // those whose own folder is listed
  void AddGroupMembers(const CImage& image);     // of listed folders, from the top down to the group's end
  void AddLinkedLayers(const CImage& image);

  friend bool operator==(const LayerIDList&, const LayerIDList&) = default;

 private:
  std::vector<const CLayer*> GetLayers(const CImage& image) const;

  bool sorted_ = false;
  std::vector<LayerID> ids_;
};

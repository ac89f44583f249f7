#include "optimise/targets/target_regions.h"

#include <span>
#include <vector>

#include "imaging/core/image/image.h"
#include "webdoc/image_doc_data.h"

namespace {

// In halves: uniting thousands of slices one by one would copy the region each time.
GRegion Unite(std::span<const GRect> rects) {
  if (rects.size() <= 1) return rects.empty() ? GRegion() : GRegion(rects.front());
  const size_t half = rects.size() / 2;
  return Unite(rects.first(half)) | Unite(rects.subspan(half));
}

}  // namespace

std::map<SliceGroupID, GRegion> CollectGroupRegions(const CImageDocData& document) {
  std::map<SliceGroupID, std::vector<GRect>> rects;
  for (const Vireo::Slice& cell : document.GetSliceLists().GetAllCells())
    rects[cell.GetGroupID()].push_back(cell.GetBounds());
  std::map<SliceGroupID, GRegion> regions;
  for (const auto& [group, cells] : rects) regions[group] = Unite(cells) & document.GetImage().GetBounds();
  return regions;
}

GRegion GetGroupRegion(const CImageDocData& document, SliceGroupID group) {
  const std::map<SliceGroupID, GRegion> regions = CollectGroupRegions(document);
  const auto found = regions.find(group);
  return found != regions.end() ? found->second : GRegion();
}

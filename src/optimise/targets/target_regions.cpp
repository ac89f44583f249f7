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

GRegion GetGroupRegion(const CImageDocData& document, SliceGroupID group) {
  std::vector<GRect> rects;
  for (const Vireo::Slice& cell : document.GetSliceLists().GetAllCells())
    if (cell.GetGroupID() == group) rects.push_back(cell.GetBounds());
  return Unite(rects) & document.GetImage().GetBounds();
}

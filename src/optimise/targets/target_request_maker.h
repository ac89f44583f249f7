#pragma once

#include <map>
#include <optional>
#include <vector>

#include "optimise/targets/sources/source_buffer_cache.h"
#include "optimise/targets/target_regions.h"
#include "optimise/targets/target_request.h"
#include "webdoc/slices/slice_list.h"

class CImageDocData;
class LProgressScope;

// Turns what callers ask for into the requests that caches are ordered by. It always answers for the slices that the
// document has now.
class TargetRequestMaker {
 public:
  TargetRequestMaker(const CImageDocData& document, CSrcBufferCache& source) : document_(document), source_(source) {}

  GRegion GetRegion(SliceGroupID group) const;  // empty when there is no such group
  // The cells that become files: those of one slice, or all.
  std::vector<TargetSlice> ListFiles(std::optional<SliceID> slice, FrameSetID frame_set, int32_t frame) const;

  // A frame set that shows what the document's own shows has its results, and so have frames that are all alike.
  // Finding that out compares frames; `progress` (may be null) stays where it is, but lets the user cancel.
  TargetRequest MakeRequest(const TargetSettings& settings, const TargetFrame& frame, LProgressScope* progress);
  // The same from what is known: frames that were never compared count as different.
  TargetRequest NormalizeRequest(const TargetSettings& settings, const TargetFrame& frame, Age age) const;

  // For the picture that a viewer shows: another request only behind a GIF frame that is left in place.
  TargetRequest WithTrail(TargetRequest request, SliceGroupID group) const;
  static TargetRequest WithoutTrail(TargetRequest request);
  TargetRequest WithBrowserDither(TargetRequest request, SliceGroupID group) const;

 private:
  struct Group {
    GRegion region;
    TargetCells cells;
  };
  struct Layout {
    Vireo::SliceList slices;
    GRect bounds;
    std::map<SliceGroupID, Group> groups = {};
    std::multimap<SliceID, TargetSlice> files = {};
  };

  const Layout& GetLayout() const;
  Group GetGroup(SliceGroupID group) const;
  std::vector<FrameDisposal> ListDisposals(FrameSetID frame_set) const;
  std::vector<FrameSetID> ListLastingFrameSets() const;

  const CImageDocData& document_;
  CSrcBufferCache& source_;
  mutable std::optional<Layout> layout_;
};

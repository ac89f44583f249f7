/*
 * Finds out which optimised picture is seen where on a page. Each cell of the slices is given a
 * key, either its group or the frame that it shows, and the rectangles with equal keys are united
 * into one region. For a view, the key depends on whether the slice takes part in a rollover
 * state, be it a real one or a synthetic one.
 */
#include "optimise/targets/target_regions.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"
#include "webdoc/hot_spots/synthetic_states.h"
#include "webdoc/image_doc_data.h"

namespace {

template <class KeyOf>
auto CollectRegions(const CImageDocData& document, const KeyOf& key_of) {
  using Key = std::invoke_result_t<KeyOf, const Vireo::Slice&>;
  std::map<Key, std::vector<GRect>> rects;
  for (const Vireo::Slice& cell : document.GetSliceLists().GetAllCells())
    rects[key_of(cell)].push_back(cell.GetBounds());
  std::map<Key, GRegion> regions;
  // Clipped to the image only after uniting. A key whose cells all lie outside the image stays in
  // the map, with an empty region.
  for (const auto& [key, cells] : rects) regions[key] = UniteRects(cells) & document.GetImage().GetBounds();
  return regions;
}

// An image map may change any part of the page.
bool IsChangedWith(HotSpotID hot_spot, SliceID slice) {
  return hot_spot == HotSpotID(slice) || hot_spot.IsType(HotSpotType::kImageMap);
}

}  // namespace

// Works in halves: uniting the rectangles one by one would copy the region each time.
GRegion UniteRects(std::span<const GRect> rects) {
  if (rects.size() <= 1) return rects.empty() ? GRegion() : GRegion(rects.front());
  // Five rectangles are split into 2 and 3, then on down to single ones, so each is copied only
  // about as often as the list can be halved.
  const size_t half = rects.size() / 2;
  return UniteRects(rects.first(half)) | UniteRects(rects.subspan(half));
}

std::map<SliceGroupID, GRegion> CollectGroupRegions(const CImageDocData& document) {
  return CollectRegions(document, [](const Vireo::Slice& cell) { return cell.GetGroupID(); });
}

bool SliceTakesPartInState(SliceID slice, FrameSetID frame_set, const CImageDocData& document) {
  if (frame_set == kCurrentFrameSet) frame_set = document.GetAnimation().GetCurrentFrameSet();
  const HotSpotID owner = document.FindHotSpotOfFrameSet(frame_set);
  // A hot spot that owns the frame set settles the matter. Only without one are the synthetic
  // states searched, and a set that belongs to neither changes no slice.
  if (owner != HotSpotID())
    return IsChangedWith(owner, slice) || document.GetRollover(owner).HasRemoteSlice(frame_set, slice);

  const std::optional<Vireo::SyntheticStates> states = Vireo::SyntheticStates::Find(document);
  const auto found = states ? states->FindState(frame_set) : std::nullopt;
  if (!found) return false;
  return IsChangedWith(found->hot_spot, slice) || found->selected.IsType(HotSpotType::kImageMap) ||
         std::ranges::find(found->state.remote_slices, slice) != found->state.remote_slices.end();
}

TargetRegions CollectTargetRegions(const CImageDocData& document, const TargetView& view) {
  const Tamarind::Animation& animation = document.GetAnimation();
  const int32_t frame = view.frame < 0 ? animation.GetCurrentFrame(view.frame_set) : view.frame;
  return CollectRegions(document, [&](const Vireo::Slice& cell) {
    // The document's own set shows in all slices. A view whose state is that set therefore takes
    // it everywhere, and its second set is never looked at.
    const auto shows = [&](FrameSetID set) {
      return set == kDocumentFrameSet || SliceTakesPartInState(cell.GetSliceID(), set, document);
    };
    // The order decides: a slice that takes part in both sets shows the state, and one that takes
    // part in neither shows the current frame of the document.
    if (shows(view.state)) return TargetFrame{cell.GetGroupID(), view.state, view.state_frame};
    if (shows(view.frame_set)) return TargetFrame{cell.GetGroupID(), view.frame_set, frame};
    return TargetFrame{cell.GetGroupID(), kDocumentFrameSet, animation.GetCurrentFrame(kDocumentFrameSet)};
  });
}

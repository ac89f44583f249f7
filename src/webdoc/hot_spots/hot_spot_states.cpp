/*
 * Looks up names, numbers and rollovers of slices and image maps, and switches a hot spot to one
 * of its rollover states. Both kinds share the type HotSpotID, so the lookups for names and
 * numbers try a slice first and then an image map. A state is addressed by its entry, which
 * GetFrameSetOfEntry turns into a frame set. Activating an entry writes to the rollover first and
 * to the document's animation second; the other functions only read.
 */
#include "webdoc/hot_spots/hot_spot_states.h"

#include "imaging/core/animation/animation.h"
#include "webdoc/image_doc_data.h"
#include "webdoc/layers/change_propagator.h"
#include "webdoc/layers/layer_image_map.h"
#include "webdoc/slices/slice_name_helper.h"

using Vireo::Slice;

namespace {

const Slice* FindSlice(const CImageDocData& document, HotSpotID hot_spot) {
  return hot_spot.IsType(HotSpotType::kSlice) ? document.GetSliceLists().FindSlice(hot_spot.GetSliceID()) : nullptr;
}

const CImageMap* FindMap(const CImageDocData& document, HotSpotID hot_spot) {
  const bool is_map = hot_spot.IsType(HotSpotType::kImageMap);
  return is_map ? document.GetImageMaps().FindImageMap(hot_spot.GetImageMapID()) : nullptr;
}

// A hidden slice is passed over before its nested list is looked at, so its members are left out
// even when they are visible themselves. A visible parent comes before its members.
void AddShownSlices(const Vireo::SliceList& list, std::vector<HotSpotID>& shown) {
  for (const Slice& slice : list.GetSlices()) {
    if (!slice.IsVisible()) continue;
    shown.push_back(slice.GetSliceID());
    if (const Vireo::SliceList* members = slice.FindNestedList()) AddShownSlices(*members, shown);
  }
}

// `otherwise` does two jobs: its type says which kind of hot spot is wanted, and it is the answer
// when none of that kind has the frame set.
HotSpotID FindOfFrameSet(const CImageDocData& document, FrameSetID frame_set, HotSpotID otherwise) {
  if (frame_set == kCurrentFrameSet) frame_set = document.GetAnimation().GetCurrentFrameSet();
  for (const auto& [hot_spot, rollover] : document.GetRollovers())
    if (hot_spot.IsType(otherwise.GetType()) && rollover.HasState(frame_set)) return hot_spot;
  return otherwise;
}

// Entry 0 is the document's own look, so the states are shifted by one: with two states, entries 0
// to 2 pass the check, and entry 2 reads GetStates()[1].
FrameSetID GetFrameSetOfEntry(const Vireo::Rollover& rollover, size_t entry) {
  NanoTrellis::Require(entry <= rollover.GetStates().size());
  return entry == 0 ? kDocumentFrameSet : rollover.GetStates()[entry - 1].frame_set;
}

void ActivateRolloverState(CImageDocData& document, HotSpotID hot_spot, size_t entry) {
  if (!document.HasRollover(hot_spot)) return;
  Vireo::Rollover rollover = document.GetRollover(hot_spot);
  const FrameSetID frame_set = GetFrameSetOfEntry(rollover, entry);
  rollover.SetActiveFrameSet(frame_set);
  document.SetRollover(hot_spot, rollover);

  // Both guards live until the function returns and so span the change of frame set, but not the
  // SetRollover above, which has already run.
  const StSuspendPropagation no_propagation(document);
  const StSuspendImageMapChanges no_refits;
  document.GetAnimation().SetCurrentFrameSet(frame_set);
}

}  // namespace

NanoTrellis::UnicodeString GetHotSpotName(const CImageDocData& document, HotSpotID hot_spot) {
  if (const Slice* slice = FindSlice(document, hot_spot))
    return slice->GetName(Vireo::ImageDocDataSliceNameHelper(document));
  const CImageMap* map = FindMap(document, hot_spot);
  return map ? map->GetName() : NanoTrellis::UnicodeString();
}

int32_t GetHotSpotNumber(const CImageDocData& document, HotSpotID hot_spot) {
  if (const Slice* slice = FindSlice(document, hot_spot)) return int32_t(slice->GetSliceNumber());
  const CImageMap* map = FindMap(document, hot_spot);
  return map ? int32_t(map->number) : -1;
}

std::vector<HotSpotID> GetShownHotSpots(const CImageDocData& document) {
  std::vector<HotSpotID> shown;
  AddShownSlices(document.GetSliceLists(), shown);
  for (const auto& map : document.GetImageMaps())
    if (map->visible) shown.push_back(map->id);
  return shown;
}

bool ImageMapHasRolloverStates(const CImageDocData& document, ImageMapID map) {
  return document.GetRollover(map).CountStates() > 0;
}

// Compares rollovers by value, so of two hot spots with equal rollovers the one that comes first
// in the document's rollovers is found.
HotSpotID FindHotSpotOfRollover(const CImageDocData& document, const Vireo::Rollover& rollover) {
  for (const auto& [hot_spot, its_rollover] : document.GetRollovers())
    if (its_rollover == rollover) return hot_spot;
  return {};
}

SliceID FindSliceOfFrameSet(const CImageDocData& document, FrameSetID frame_set) {
  return FindOfFrameSet(document, frame_set, kNoSlice).GetSliceID();
}

ImageMapID FindImageMapOfFrameSet(const CImageDocData& document, FrameSetID frame_set) {
  return FindOfFrameSet(document, frame_set, kNoImageMap).GetImageMapID();
}

EWhichState WhichStateOfEntry(const Vireo::Rollover& rollover, size_t entry) {
  if (entry == 0) return EWhichState::kNormal;
  const FrameSetID frame_set = GetFrameSetOfEntry(rollover, entry);
  // One frame set may serve several kinds. The kind with the lowest enum value wins, and a custom
  // state is asked for only when none of these fits.
  for (int32_t kind = int32_t(EWhichState::kOver); kind <= int32_t(EWhichState::kSelectedDown); ++kind)
    if (rollover.GetStateFrameSet(EWhichState(kind)) == frame_set) return EWhichState(kind);
  return rollover.IsCustomState(frame_set) ? EWhichState::kCustom : EWhichState::kNone;
}

void ActivateSliceRolloverState(CImageDocData& document, const Slice& slice, size_t entry) {
  ActivateRolloverState(document, slice.GetSliceID(), entry);
}

void ActivateImageMapRolloverState(CImageDocData& document, const CImageMap& map, size_t entry) {
  ActivateRolloverState(document, map.id, entry);
}

std::vector<FrameSetID> CollectOutAndClickFrameSets(const CImageDocData& document) {
  std::vector<FrameSetID> frame_sets;
  // A frame set that serves several hot spots or both kinds is listed once for each use.
  for (HotSpotID hot_spot : GetShownHotSpots(document))
    for (EWhichState kind : {EWhichState::kOut, EWhichState::kClick})
      if (const FrameSetID look = document.GetRollover(hot_spot).GetStateFrameSet(kind); look != kNoFrameSet)
        frame_sets.push_back(look);
  return frame_sets;
}

StateFrameSets GetStateFrameSets(const Vireo::Rollover& rollover) {
  const auto get = [&](EWhichState kind, FrameSetID otherwise) {
    const FrameSetID look = rollover.GetStateFrameSet(kind);
    return look == kNoFrameSet ? otherwise : look;
  };
  // A rollover with only an over state, say 5, gives 5 for over, down, up and click, and the
  // document's set for out and selected. `up` is worked out first because click falls back to it.
  const FrameSetID over = get(EWhichState::kOver, kDocumentFrameSet), up = get(EWhichState::kUp, over);
  return {.over = over,
          .down = get(EWhichState::kDown, over),
          .up = up,
          .click = get(EWhichState::kClick, up),
          .out = get(EWhichState::kOut, kDocumentFrameSet),
          .selected = get(EWhichState::kSelected, kDocumentFrameSet)};
}

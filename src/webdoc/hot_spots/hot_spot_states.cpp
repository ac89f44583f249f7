#include "webdoc/hot_spots/hot_spot_states.h"

#include "webdoc/image_doc_data.h"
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

void AddShownSlices(const Vireo::SliceList& list, std::vector<HotSpotID>& shown) {
  for (const Slice& slice : list.GetSlices()) {
    if (!slice.IsVisible()) continue;
    shown.push_back(slice.GetSliceID());
    if (const Vireo::SliceList* members = slice.FindNestedList()) AddShownSlices(*members, shown);
  }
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

HotSpotID FindHotSpotOfRollover(const CImageDocData& document, const Vireo::Rollover& rollover) {
  for (const auto& [hot_spot, its_rollover] : document.GetRollovers())
    if (its_rollover == rollover) return hot_spot;
  return {};
}

std::vector<FrameSetID> CollectOutAndClickFrameSets(const CImageDocData& document) {
  std::vector<FrameSetID> frame_sets;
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
  const FrameSetID over = get(EWhichState::kOver, kDocumentFrameSet), up = get(EWhichState::kUp, over);
  return {.over = over,
          .down = get(EWhichState::kDown, over),
          .up = up,
          .click = get(EWhichState::kClick, up),
          .out = get(EWhichState::kOut, kDocumentFrameSet),
          .selected = get(EWhichState::kSelected, kDocumentFrameSet)};
}

#include "webdoc/slices/reconcile.h"

#include <algorithm>
#include <set>

#include "imaging/core/animation/animation.h"
#include "target_settings/optimization_settings.h"
#include "webdoc/image_doc_data.h"

using Vireo::Rollover;
using Vireo::SliceList;

namespace {

void ValidateSelectedSlices(CImageDocData& document) {
  const SliceList& slices = document.GetSliceLists();
  if (slices.HasUserSlice()) return document.SetSelectedSlices({slices.GetFirstUserSliceID()});
  bool null_slice_counts = slices.CountSlices(SliceDepth::kAll) < 2;
  std::vector<SliceID> selection = document.GetSelectedSlices();
  std::erase_if(selection,
                [&](SliceID id) { return !slices.ContainsSlice(id) || (id == kNullSlice && !null_slice_counts); });
  document.SetSelectedSlices(selection);
}

void RemoveOrphanRollovers(CImageDocData& document) {
  const CImageDocData::Rollovers rollovers = document.GetRollovers();
  for (const auto& [hot_spot, rollover] : rollovers) {
    if (!hot_spot.IsType(HotSpotType::kSlice) || document.HasHotSpot(hot_spot)) continue;
    for (const RolloverState& state : rollover.GetStates()) document.GetAnimation().DeleteFrameSet(state.frame_set);
    document.RemoveRollover(hot_spot);
  }
}

void CompleteTargetSettings(CImageDocData& document) {
  auto settings = ConformOptimizationSettings(document.GetOptimizationSettings(), document.GetSliceLists());
  settings.ValidateZoneChannels(document.GetImage());
  document.SetOptimizationSettings(settings);
}

void PruneRemoteSlices(CImageDocData& document) {
  const CImageDocData::Rollovers rollovers = document.GetRollovers();
  for (const auto& [hot_spot, rollover] : rollovers) {
    Rollover pruned = rollover;
    for (const RolloverState& state : rollover.GetStates())
      for (SliceID slice : state.remote_slices)
        if (!document.GetSliceLists().ContainsSlice(slice)) pruned.RemoveRemoteSlice(state.frame_set, slice);
    document.SetRollover(hot_spot, pruned);
  }
}

}  // namespace

COptimizationSettings ConformOptimizationSettings(COptimizationSettings settings, const SliceList& slices) {
  std::set<SliceGroupID> groups;
  for (const auto& [group, members] : slices.GetSliceIDs()) {
    groups.insert(group);
    settings.InsertTargetSettings(group, settings.GetTargetSettings(kDefaultSliceGroup));
  }
  settings.KeepOnly(groups);
  return settings;
}

// Slices that follow a layer stay, although the image doesn't have their layers: it holds the document's merged pixels.
void ReconcileAfterSliceChange(CImageDocData& document) {
  ValidateSelectedSlices(document);
  RemoveOrphanRollovers(document);
  CompleteTargetSettings(document);
  ValidateDefaultSelectedHotSpot(document);
  PruneRemoteSlices(document);
}

void ValidateDefaultSelectedHotSpot(CImageDocData& document) {
  HotSpotID selected = document.GetDefaultSelectedHotSpot();
  if (selected == HotSpotID()) return;
  if (document.GetRollover(selected).GetStateFrameSet(EWhichState::kSelected) == kNoFrameSet)
    document.SetDefaultSelectedHotSpot({});
}

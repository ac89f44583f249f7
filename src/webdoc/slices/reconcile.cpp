/*
 * Brings the selection, rollovers, layer links, settings and named sets in line with a document's
 * slices. ReconcileAfterSliceChange runs the steps, and their order matters, since some remove
 * what later ones look at. The functions for optimization settings take and return values, and
 * RefreshZonedSettings stores the result in the document. Rollovers are edited in copies and
 * written back when they differ.
 */
#include "webdoc/slices/reconcile.h"

#include <algorithm>
#include <set>

#include "foundation/value_restorer.h"
#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"
#include "target_settings/optimization_settings.h"
#include "webdoc/image_doc_data.h"
#include "webdoc/layers/layer_slice.h"
#include "webdoc/slices/slice_iterator.h"

using Vireo::Rollover;
using Vireo::SliceList;

namespace {

void RemoveRolloversIf(CImageDocData& document, const auto& goes) {
  // A copy, because RemoveRollover changes the document's rollovers while the loop runs.
  const CImageDocData::Rollovers rollovers = document.GetRollovers();
  for (const auto& [hot_spot, rollover] : rollovers) {
    if (!goes(hot_spot)) continue;
    DeleteRolloverFrameSets(document, rollover);
    document.RemoveRollover(hot_spot);
  }
}

void RemoveOrphanRollovers(CImageDocData& document, HotSpotType type) {
  RemoveRolloversIf(document,
                    [&](HotSpotID hot_spot) { return hot_spot.IsType(type) && !document.HasHotSpot(hot_spot); });
}

}  // namespace

void ReconcileAfterSliceChange(CImageDocData& document) {
  ValidateSelectedSlices(document);
  RemoveOrphanSliceRollovers(document);
  // This step can remove slices, so the settings, named sets and remote slices are brought in line
  // after it.
  ReconcileLayerSlices(document);
  RefreshZonedSettings(document, CompleteTargetSettings(document.GetOptimizationSettings(), document));
  document.PruneNamedSliceSets(document.GetSliceLists());
  // Looks at rollovers and so follows the removal of orphans; earlier, it could keep a hot spot
  // whose slice is gone.
  ValidateDefaultSelectedHotSpot(document);
  PruneAllRemoteSlices(document);
}

void ValidateSelectedSlices(CImageDocData& document) {
  const SliceList& slices = document.GetSliceLists();
  if (slices.HasUserSlice()) return document.SetSelectedSlices({slices.GetFirstUserSliceID()});
  // The null slice may stay selected while the list has fewer than 2 slices, counted through all
  // depths. From 2 on it is dropped from the selection.
  bool null_slice_counts = slices.CountSlices(SliceDepth::kAll) < 2;
  std::vector<SliceID> selection = document.GetSelectedSlices();
  std::erase_if(selection,
                [&](SliceID id) { return !slices.ContainsSlice(id) || (id == kNullSlice && !null_slice_counts); });
  document.SetSelectedSlices(selection);
}

void RemoveOrphanSliceRollovers(CImageDocData& document) { RemoveOrphanRollovers(document, HotSpotType::kSlice); }
void RemoveOrphanImageMapRollovers(CImageDocData& document) { RemoveOrphanRollovers(document, HotSpotType::kImageMap); }

void ReconcileLayerSlices(CImageDocData& document) {
  thread_local bool is_running = false;  // storing the slices leads here again
  if (is_running || !document.HasOwnLayers()) return;
  // Holds the flag until the function is left, by an exception too.
  const StValueRestorer running(is_running, true);

  const CImage& image = document.GetImage();
  // All links are cleared first, so that a layer whose slice is gone doesn't keep the old ID.
  for (const CLayer* layer : image.GetLayerStack())
    if (CLayerSlice* link = CLayerSlice::Find(*layer)) link->ClearSlice();

  SliceList slices = document.GetSliceLists();
  std::set<const CLayer*> claimed;
  for (const Vireo::Slice& slice : SliceIterator(slices, SliceDepth::kAll, SliceMask::kLayer)) {
    if (!slices.ContainsSlice(slice.GetSliceID())) continue;  // it went with its table
    const CLayer* layer = image.FindLayerByID(slice.GetAssociatedLayer());
    // If two slices follow the same layer, the first claims it; the insert fails for the second,
    // which is removed. A slice whose layer no longer exists goes too, and testing that first
    // keeps null out of the set.
    if (!layer || !claimed.insert(layer).second)
      slices.RemoveSliceAnywhere(slice.GetSliceID());
    else if (CLayerSlice* link = CLayerSlice::Find(*layer))
      link->SetSliceID(slice.GetSliceID());
  }
  document.SetSliceLists(slices, true);
}

void RemoveAllRollovers(CImageDocData& document) {
  RemoveRolloversIf(document, [](HotSpotID) { return true; });
}

// States may share a frame set, and to the animation "none" means the current one.
void DeleteRolloverFrameSets(CImageDocData& document, const Rollover& rollover) {
  Tamarind::Animation& animation = document.GetAnimation();
  // When two states share a frame set, the first deletes it and HasFrameSet skips it for the
  // second.
  for (const RolloverState& state : rollover.GetStates())
    if (state.frame_set > kDocumentFrameSet && animation.HasFrameSet(state.frame_set))
      animation.DeleteFrameSet(state.frame_set);
}

HotSpotID FindFrameSetOwner(const CImageDocData& document, FrameSetID frame_set) {
  return frame_set > kDocumentFrameSet ? document.FindHotSpotOfFrameSet(frame_set) : HotSpotID();
}

COptimizationSettings CompleteTargetSettings(COptimizationSettings settings, const CImageDocData& document) {
  return ConformOptimizationSettings(std::move(settings), document.GetSliceLists());
}

COptimizationSettings ConformOptimizationSettings(COptimizationSettings settings, const SliceList& slices) {
  std::set<SliceGroupID> groups;
  for (const auto& [group, members] : slices.GetSliceIDs()) {
    groups.insert(group);
    settings.InsertTargetSettings(group, settings.GetTargetSettings(kDefaultSliceGroup));
  }
  // This has to follow the loop, which copies from the default group: that entry goes here as well
  // if no slice belongs to the group.
  settings.KeepOnly(groups);
  return settings;
}

COptimizationSettings RegroupOptimizationSettings(const COptimizationSettings& settings, const SliceList& before,
                                                  const SliceList& after, const std::vector<SliceID>& selection) {
  // Lists that share a record are the same, so there is nothing to regroup or conform.
  if (before.SharesRecordWith(after)) return settings;
  COptimizationSettings regrouped = settings;
  for (const auto& [group, members] : after.GetSliceIDs()) {
    std::vector<SliceID> known = members;
    // Slices new in `after` have no former group, and looking one up in `before` would find no
    // slice.
    std::erase_if(known, [&](SliceID slice) { return !before.ContainsSlice(slice); });
    const auto get_former_group = [&](SliceID slice) { return before.FindSlice(slice)->GetGroupID(); };
    // A member that was in this group before means that the group's settings stay.
    if (known.empty() || std::ranges::find(known, group, get_former_group) != known.end()) continue;
    // Say slice 7 comes from group 2 and slice 9 from group 3, and both are now in group 5. With 9
    // selected, group 5 gets the settings of group 3; with neither selected, 7 is the model as the
    // first member, and group 2 provides them.
    const auto selected = std::ranges::find_first_of(selection, known);
    const SliceID model = selected != selection.end() ? *selected : known.front();
    // Reads from `settings`, not `regrouped`, where a former group may already have been
    // overwritten by an earlier round.
    regrouped.SetTargetSettings(settings.GetTargetSettings(get_former_group(model)), group);
  }
  return ConformOptimizationSettings(std::move(regrouped), after);
}

void RefreshZonedSettings(CImageDocData& document, COptimizationSettings settings) {
  settings.ValidateZoneChannels(document.GetImage());
  document.SetOptimizationSettings(settings);
}

bool PruneRemoteSlices(const CImageDocData& document, Rollover& rollover) {
  // The copy serves twice: the loop walks it while `rollover` changes, and the comparison at the
  // end tells whether anything went.
  const Rollover before = rollover;
  for (const RolloverState& state : before.GetStates())
    for (SliceID slice : state.remote_slices)
      if (!document.GetSliceLists().ContainsSlice(slice)) rollover.RemoveRemoteSlice(state.frame_set, slice);
  return rollover != before;
}

void PruneAllRemoteSlices(CImageDocData& document) {
  // The loop owns this copy, so SetRollover can change the document's rollovers meanwhile.
  for (auto& [hot_spot, rollover] : CImageDocData::Rollovers(document.GetRollovers()))
    if (PruneRemoteSlices(document, rollover)) document.SetRollover(hot_spot, rollover);
}

void ValidateDefaultSelectedHotSpot(CImageDocData& document) {
  HotSpotID selected = document.GetDefaultSelectedHotSpot();
  // A default-made ID means that no hot spot is selected.
  if (selected == HotSpotID()) return;
  if (document.GetRollover(selected).GetStateFrameSet(EWhichState::kSelected) == kNoFrameSet)
    document.SetDefaultSelectedHotSpot({});
}

#include "document/slice_linking.h"

#include <algorithm>

#include "document/image_document.h"
#include "webdoc/slices/slice_id_registry.h"
#include "webdoc/slices/slice_iterator.h"

using Vireo::Slice;
using Vireo::SliceList;

namespace {

// What a command works on, so that a failure leaves the document as it was.
struct Regrouping {
  explicit Regrouping(const CImageDocument& document)
      : slices(document.GetSliceLists()),
        settings(document.GetOptimizationSettings()),
        selection(document.GetSelectedSlices()) {}

  void MoveToGroup(SliceID id, SliceGroupID group) {
    if (!slices.ContainsSlice(id)) return;
    Slice slice = slices.FindSliceOrFail(id);
    slice.SetGroupID(group);
    slices.ReplaceSliceAnywhere(slice);
  }

  // Moves the slice into a new group, with the settings that it has.
  void Separate(SliceID id, SliceGroupID group) {
    const Slice* slice = slices.FindSlice(id);
    if (!slice) return;
    const TargetSettings kept = settings.GetTargetSettings(slice->GetGroupID());
    settings.SetTargetSettings(kept, group);
    MoveToGroup(id, group);
  }

  void HandBack(CImageDocument& document) {
    slices.RefreshGroupsAndCells();
    document.SetSlicesAndSettings(slices, settings, selection);
  }

  SliceList slices;
  COptimizationSettings settings;
  std::vector<SliceID> selection;
};

std::vector<SliceID> FindLinkedUserSlices(const SliceList& slices) {
  std::vector<SliceID> linked;
  for (const Slice& slice : SliceIterator(slices, SliceDepth::kAll, SliceMask::kNotSets))
    if (!slice.IsAutomatic() && slices.IsSliceInGroup(slice.GetSliceID())) linked.push_back(slice.GetSliceID());
  return linked;
}

}  // namespace

bool CanLinkSelectedSlices(const CImageDocument& document) { return document.GetSelectedTargetKeys().size() > 1; }

void LinkSelectedSlices(CImageDocument& document) {
  Regrouping change(document);
  NanoTrellis::Require(!change.selection.empty());
  const Slice first = change.slices.FindSliceOrFail(change.selection.front());
  SliceGroupID group = first.GetGroupID();
  if (!first.IsAutomatic()) {
    change.slices.PromoteAutoSlices(change.selection);
    if (!change.slices.IsSliceInGroup(first.GetSliceID())) {
      group = NewCountedSliceGroupID();
      change.Separate(first.GetSliceID(), group);
    }
  }
  for (SliceID id : change.selection) change.MoveToGroup(id, group);
  change.HandBack(document);
}

bool CanUnlinkSelectedSlice(const CImageDocument& document) {
  return std::ranges::any_of(document.GetSelectedSlices(),
                             [&](SliceID id) { return document.GetSliceLists().IsSliceInGroup(id); });
}

void UnlinkSelectedSlice(CImageDocument& document) {
  Regrouping change(document);
  change.slices.PromoteAutoSlices(change.selection);
  for (SliceID id : change.selection) change.Separate(id, NewSliceGroupID());
  change.HandBack(document);
}

bool CanUnlinkAllSlices(const CImageDocument& document) {
  return !FindLinkedUserSlices(document.GetSliceLists()).empty();
}

void UnlinkAllSlices(CImageDocument& document) {
  Regrouping change(document);
  for (SliceID id : FindLinkedUserSlices(change.slices)) change.Separate(id, NewSliceGroupID());
  change.HandBack(document);
}

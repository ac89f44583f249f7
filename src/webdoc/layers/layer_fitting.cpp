#include "webdoc/layers/layer_fitting.h"

#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"
#include "webdoc/image_doc_data.h"

using Vireo::Slice;
using Vireo::SliceList;

GRect LayerBoundsOverFrames(const Tamarind::Animation& animation, const CLayer& layer, FrameSetID frame_set) {
  GRect bounds;
  for (int32_t frame = 0; frame < animation.GetFrameCount(frame_set); ++frame)
    bounds.UnionWith(
        animation.GetLayerBoundsInFrame(layer, kBoundsOfEverything, BoundsMode::kContent, frame, frame_set));
  return bounds;
}

GRect LayerBoundsForSlice(SliceID slice, const CImageDocData& document, const CLayer& layer) {
  const Tamarind::Animation& animation = document.GetAnimation();
  GRect bounds = LayerBoundsOverFrames(animation, layer, kDocumentFrameSet);
  for (const RolloverState& state : document.GetRollover(slice).GetStates())
    if (state.frame_set != kNoFrameSet && animation.HasFrameSet(state.frame_set))
      bounds.UnionWith(LayerBoundsOverFrames(animation, layer, state.frame_set));
  return bounds;
}

bool FitSliceToLayer(const CImageDocData& document, Slice& slice, const CLayer& layer) {
  GRect bounds = slice.AddOutsets(LayerBoundsForSlice(slice.GetSliceID(), document, layer));
  bounds.IntersectWith(document.GetImage().GetBounds());
  if (bounds.IsEmpty()) bounds = {};  // beside the canvas it would be inside out
  if (bounds == slice.GetBounds()) return false;
  slice.SetBounds(bounds);
  return true;
}

void GrowOwningTable(SliceList& root, const Slice& slice) {
  const SliceID list = root.GetParentListID(slice.GetSliceID());
  if (list == kNullSlice) return;
  Slice owner = root.FindSliceOrFail(list);
  owner.SetBounds(owner.GetNestedSliceList().GetBounds().Union(slice.GetBounds()));
  root.UpdateSlice(owner);
}

void UpdateLayerSlice(const CImageDocData& document, SliceList& root, SliceID id) {
  const Slice* stored = root.FindSlice(id);
  const CLayer* layer = stored ? document.GetImage().FindLayerByID(stored->GetAssociatedLayer()) : nullptr;
  if (!layer) return;
  Slice slice = *stored;
  if (!FitSliceToLayer(document, slice, *layer)) return;
  root.UpdateSlice(slice);
  GrowOwningTable(root, slice);
}

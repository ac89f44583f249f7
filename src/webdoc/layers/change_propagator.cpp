#include "webdoc/layers/change_propagator.h"

#include <algorithm>

#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"
#include "imaging/core/layers/extension_slot.h"
#include "imaging/editing/layer_enumerators.h"
#include "webdoc/image_doc_data.h"

using namespace Tamarind;

namespace {

// Not CLayer::HasFlags(), to which a background has every flag.
bool Excludes(const CLayer& layer, uint32_t exclusions) { return (layer.GetFlags() & exclusions) == exclusions; }

bool Propagates(const CLayer* layer) {
  const ChangePropagator* propagator = ChangePropagator::Find(*layer);
  return propagator && propagator->IsPropagating();
}

void ModifyOtherFrames(Animation& animation, FrameSetID frame_set, bool all_frame_sets, const CFrameEnum& change) {
  if (all_frame_sets) return animation.ModifyRecords(Animation::Records::kOtherFrames, change);
  FrameSelection selection{.frames = {}, .set = frame_set, .current = FrameSelection::kSkipCurrent};
  for (int32_t frame = 0; frame < animation.GetFrameCount(frame_set); ++frame) selection.frames.insert(frame);
  animation.ModifySelectedFrames(selection, change);
}

// Linked layers that propagate carry their own moves. The topmost of them also carries those of all others.
Layers CollectLayersMovedBy(CLayer& layer) {
  Layers linked = CollectLinkedLayers(layer);
  const auto leader = std::ranges::find_if(linked, Propagates);
  if (leader != linked.end() && *leader != &layer) return {&layer};
  std::erase_if(linked, [&](const CLayer* other) { return other != &layer && Propagates(other); });
  return linked;
}

}  // namespace

void PropagateLayerSettings(CImageDocData& document, CLayer& layer, FrameSetID frame_set, const CLayerSettings& before,
                            const CLayerSettings& now, bool all_frame_sets) {
  const bool carry_visibility = !Excludes(layer, kExcludeVisibility), carry_style = !Excludes(layer, kExcludeStyle);
  const CLayerSettingsEnum carry = [&](const CFrameInfo&, CLayerSettings& settings) {
    if (carry_visibility && settings.MaskFlagsEqual(before, layer.HasLayerMask(), layer.HasVectorMask()))
      settings.CopyVisibilityAndMasksFrom(now);
    if (carry_style && settings.AppearanceEqual(before)) settings.CopyAppearanceFrom(now);
  };
  Animation& animation = document.GetAnimation();
  ModifyOtherFrames(animation, frame_set, all_frame_sets,
                    [&](CFrameInfo& frame) { animation.ModifyLayerInFrame(frame, layer.GetLayerID(), carry); });
}

void PropagateLayerMove(CImageDocData& document, FrameSetID frame_set, CLayer& layer, const CLayerSettings& before,
                        const CLayerSettings& now, bool all_frame_sets) {
  if (now.PositionsEqual(before, true, true) || StFrameEditScope::IsActive()) return;
  const CLayerSettingsEnum move = [&](const CFrameInfo&, CLayerSettings& settings) {
    settings.OffsetOrigins(now.Origin() - before.Origin());
    settings.SetLayerMaskOffset(settings.LayerMaskOffset() + (now.LayerMaskOffset() - before.LayerMaskOffset()));
    settings.SetVectorMaskOffset(settings.VectorMaskOffset() + (now.VectorMaskOffset() - before.VectorMaskOffset()));
  };
  Layers moved = CollectLayersMovedBy(layer);
  // A layer that has one place in all frames is there already.
  std::erase_if(moved, [](const CLayer* one) { return (one->GetFlags() & kUnifyPosition) != 0; });

  const StStopBroadcasting silence(document.GetImage());
  Animation& animation = document.GetAnimation();
  ModifyOtherFrames(animation, frame_set, all_frame_sets, [&](CFrameInfo& frame) {
    if (!frame.HasLayer(layer.GetLayerID())) return;
    for (const CLayer* one : moved) animation.ModifyLayerInFrame(frame, one->GetLayerID(), move);
  });
}

ChangePropagator* ChangePropagator::Find(const CLayer& layer) {
  return LayerExtensionSlot<ChangePropagator>::Find(layer);
}

bool ChangePropagator::IsPropagating() const { return !Excludes(GetLayer(), kExcludeAll); }

bool ChangePropagator::CanPropagate() const {
  if (!IsPropagating() || suspended_ || StFrameEditScope::IsActive() || StSuspendPropagation::GetDocument())
    return false;
  return GetLayer().GetImage() && GetAnimation(*GetLayer().GetImage()).GetCurrentFrame() == 0;
}

CLayerSettings ChangePropagator::GetSettingsForFrameSet(FrameSetID frame_set, int32_t frame) const {
  const CLayer& layer = GetLayer();
  if (!layer.GetImage()) return layer.GetSettings();
  return GetAnimation(*layer.GetImage()).GetLayerSettingsInFrame(layer.GetLayerID(), frame, frame_set);
}

void ChangePropagator::Snapshot() {
  if (!GetLayer().GetImage()) return;
  const Animation& animation = GetAnimation(*GetLayer().GetImage());
  last_seen_ = GetLayer().GetSettings();
  auto snapshot = std::make_shared<SettingsByFrameSet>();
  for (const auto& [id, set] : animation.GetFrameSets()) {
    if (id == animation.GetCurrentFrameSet())
      snapshot->emplace(id, *last_seen_);
    else if (!set.frames.empty())
      snapshot->emplace(id, GetSettingsForFrameSet(id, 0));
  }
  snapshot_ = std::move(snapshot);
}

void ChangePropagator::SnapshotAll(CImageDocData& document) {
  for (const CLayer* layer : document.GetImage().GetLayerStack())
    if (ChangePropagator* propagator = Find(*layer)) propagator->Snapshot();
}

void ChangePropagator::Propagate(FrameSetID frame_set) {
  if (!GetLayer().GetImage()) return;
  if (snapshot_ && snapshot_->contains(frame_set)) CarryOn(frame_set, snapshot_->at(frame_set));
  Snapshot();
}

void ChangePropagator::CarryOn(FrameSetID frame_set, CLayerSettings before) {
  CLayer& layer = GetLayer();
  const Animation& animation = GetAnimation(*layer.GetImage());
  const bool all_sets = frame_set == kDocumentFrameSet;
  const bool has_other_frames =
      animation.GetFrameCount(frame_set) > 1 || (all_sets && animation.GetFrameSetCount() > 1);
  if (!has_other_frames) return;
  const CLayerSettings now = GetSettingsForFrameSet(frame_set, 0);
  CImageDocData* document = before == now ? nullptr : CImageDocData::FindForImage(layer.GetImage());
  if (!document) return;

  const StValueRestorer suspension(suspended_, true);
  if (!Excludes(layer, kExcludeStyle | kExcludeVisibility))
    PropagateLayerSettings(*document, layer, frame_set, before, now, all_sets);
  if (!Excludes(layer, kExcludeMoves)) PropagateLayerMove(*document, frame_set, layer, before, now, all_sets);
}

std::unique_ptr<LayerExtension> ChangePropagator::Clone(CLayer& new_layer) const {
  auto clone = std::make_unique<ChangePropagator>(new_layer);
  clone->Assign(*this);
  return clone;
}

void ChangePropagator::Assign(const LayerExtension& extension) {
  const auto& other = dynamic_cast<const ChangePropagator&>(extension);
  // How a layer differs from one that it replaces is no edit: the frames follow that by themselves.
  const bool looks_the_same = GetLayer().GetSettings() == other.GetLayer().GetSettings();
  snapshot_ = looks_the_same ? other.snapshot_ : nullptr;
  last_seen_ = looks_the_same ? other.last_seen_ : std::nullopt;
}

void ChangePropagator::LayerDidChange(bool) { OnLayerChange(last_seen_ ? &*last_seen_ : nullptr); }

void ChangePropagator::LayerSettingsDidChange(const CLayerSettings& before, const CLayerSettings&) {
  OnLayerChange(&before);
}

// Showing a frame leads here too, so this must not cost more with every rollover state that the document has.
void ChangePropagator::OnLayerChange(const CLayerSettings* before) {
  if (!GetLayer().GetImage()) return;
  if (before && CanPropagate()) CarryOn(GetAnimation(*GetLayer().GetImage()).GetCurrentFrameSet(), *before);
  last_seen_ = GetLayer().GetSettings();
  snapshot_ = nullptr;
}

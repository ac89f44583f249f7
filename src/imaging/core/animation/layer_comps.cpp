// Arrangements of the layers that are kept beside the frames.
#include <algorithm>

#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"

namespace Tamarind {

// An unknown comp reads as an empty record, so callers can look into the result without checking
// first.
const CFrameInfo& Animation::GetComp(CompID comp) const {
  static const CFrameInfo empty;
  const auto found = comps_.find(comp);
  return found == comps_.end() ? empty : found->second;
}

CompID Animation::NewCompID() const {
  return NewRandomID<CompID>([this](CompID comp) { return HasComp(comp); });
}

// Creates the comp or replaces all that it held with the present state of the layers.
void Animation::CaptureLayers(CompID comp) {
  CFrameInfo& record = comps_[comp] = MakeFrameFromImage(0, FrameDisposal::kAutomatic, kNoFrame);
  record.GetCompositeCache().Purge();  // a comp is never drawn
}

CompID Animation::NewComp() {
  const CompID comp = NewCompID();
  CaptureLayers(comp);
  return comp;
}

CompID Animation::DuplicateComp(CompID comp) {
  // With nothing to copy, the new comp captures the present layers instead.
  if (!HasComp(comp)) return NewComp();
  return comps_.emplace(NewCompID(), GetComp(comp)).first->first;
}

CLayerSettings Animation::GetLayerSettingsInComp(LayerID layer, CompID comp) const {
  // Without unify the comp answers with what it recorded, even for groups that frames share. A
  // layer it never recorded comes out hidden unless it is a divider.
  return GetEffectiveLayerSettings(GetComp(comp), layer, false);
}

void Animation::SetLayerSettingsInComp(CLayerSettings settings, LayerID layer, CompID comp) {
  if (!image_.HasLayerID(layer)) return;
  settings.SetLayerID(layer);
  // Writing to an unknown comp creates it, which is why CopyLayerSettingsFromFrameToComp() checks
  // for it beforehand.
  comps_[comp].AddLayerSettings(settings);
}

bool Animation::CompHasMissingLayer(CompID comp) const {
  return std::ranges::any_of(GetComp(comp).GetLayers(),
                             [this](const auto& entry) { return !image_.HasLayerID(entry.first); });
}

void Animation::PurgeMissingLayersFromComp(CompID comp) {
  // The walk needs a copy because RemoveLayer() alters the map. For an unknown comp the copy is
  // empty, so none is created by the lookup in the loop.
  const CFrameInfo before = GetComp(comp);
  for (const auto& [id, settings] : before.GetLayers())
    if (!image_.HasLayerID(id)) comps_[comp].RemoveLayer(id);
}

void Animation::CopyLayerSettingsFromFrameToComp(LayerID layer, FrameAddress from, CompID comp, uint32_t groups,
                                                 bool broadcast) {
  if (!HasComp(comp)) return;
  // Starts from the comp's own settings so that groups not asked for keep their values.
  CLayerSettings settings = GetLayerSettingsInComp(layer, comp);
  CopyLayerSettingsGroups(settings, GetLayerSettingsInFrame(layer, from.frame, from.set), groups);
  SetLayerSettingsInComp(settings, layer, comp);
  if (broadcast) image_.BroadcastMessageNoThrow(kCompChangedMessage, &comp);
}

void Animation::CopyLayerSettingsFromCompToFrame(LayerID layer, CompID comp, FrameAddress to, uint32_t groups,
                                                 bool broadcast) {
  if (HasComp(comp)) CopyIntoFrame(layer, GetLayerSettingsInComp(layer, comp), to, groups, broadcast);
}

void Animation::CaptureFrameToComp(FrameAddress from, CompID comp, uint32_t groups) {
  // Only the spare comp is made on demand. For any other unknown comp each copy below returns
  // early and nothing happens.
  if (comp == kSpareComp && !HasComp(comp)) CaptureLayers(comp);
  for (const CLayer* layer : image_.GetLayerStack())
    CopyLayerSettingsFromFrameToComp(layer->GetLayerID(), from, comp, groups, false);
}

// Writes to the current frame of the current set, which means to the layers themselves, and sends
// one message for all of them.
void Animation::ApplyCompToFrame(CompID comp, uint32_t groups) {
  if (!HasComp(comp)) return;
  for (const CLayer* layer : image_.GetLayerStack())
    CopyLayerSettingsFromCompToFrame(layer->GetLayerID(), comp, {GetCurrentFrame()}, groups, false);
  Broadcast(kFrameLayersChangedMessage, current_set_);
}

// Only layers of the image are compared, and only in the given groups. A comp that doesn't exist
// counts as matching.
bool Animation::IsFrameMatchingComp(FrameAddress frame, CompID comp, uint32_t groups) const {
  return !HasComp(comp) || std::ranges::all_of(image_.GetLayerStack(), [&](const CLayer* layer) {
    const LayerID id = layer->GetLayerID();
    return CompareLayerSettingsGroups(groups, GetLayerSettingsInFrame(id, frame.frame, frame.set),
                                      GetLayerSettingsInComp(id, comp), *layer, false);
  });
}

}  // namespace Tamarind

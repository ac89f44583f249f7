// One layer as the frames show it.

#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"
#include "imaging/core/image/layer_structure.h"

namespace Tamarind {

// Combines what a frame recorded with the layer in the image. A layer gone from the image yields
// its record, or blank settings if there is none; a layer that the frame never recorded takes its
// live settings but a visibility decided here.
CLayerSettings Animation::GetEffectiveLayerSettings(const CFrameInfo& frame, LayerID id, bool unify) const {
  const CLayer* layer = image_.FindLayerByID(id);
  const CLayerSettings* recorded = frame.FindLayerSettings(id);
  if (!layer) return recorded ? *recorded : CLayerSettings(false);
  CLayerSettings settings = recorded ? *recorded : layer->GetSettings();
  if (!recorded) {
    // An unrecorded layer is hidden by default. With unify it shows if it is visible now and
    // shares its visibility among frames; without unify only dividers show.
    settings.SetVisible(unify ? layer->IsVisible() && layer->HasFlags(kUnifyVisibility, true)
                              : AsDivider(*layer) != nullptr);
  } else if (unify) {
    // Groups that the layer shares among all frames come from the live layer, whatever was
    // recorded for them.
    CopyLayerSettingsGroups(settings, layer->GetSettings(), GetUnifiedGroups(*layer));
  }
  return settings;
}

// For the shown frame the layer itself is the source, because its record may be out of date until
// the frame is stored.
CLayerSettings Animation::GetLayerSettingsInFrame(LayerID layer, int32_t frame, FrameSetID set) const {
  return IsCurrent(frame, set) ? image_.GetLayerByID(layer).GetSettings()
                               : GetEffectiveLayerSettings(GetFrame(frame, set), layer);
}

void Animation::SetLayerSettingsInFrame(CLayerSettings settings, LayerID id, int32_t frame, FrameSetID set) {
  CLayer* layer = image_.FindLayerByID(id);
  if (!layer) return;
  // The settings may have been read from another layer, and AddLayerSettings() files them under
  // the ID they carry.
  settings.SetLayerID(id);
  IsCurrent(frame, set) ? layer->SetSettings(settings) : FrameForWriting(frame, set).AddLayerSettings(settings);
}

void Animation::CopyIntoFrame(LayerID layer, const CLayerSettings& source, FrameAddress to, uint32_t groups,
                              bool broadcast) {
  // The target's own settings are read first and only the asked groups replaced, so the others
  // survive the write.
  CLayerSettings settings = GetLayerSettingsInFrame(layer, to.frame, to.set);
  CopyLayerSettingsGroups(settings, source, groups);
  SetLayerSettingsInFrame(settings, layer, to.frame, to.set);
  if (broadcast) Broadcast(kFrameLayersChangedMessage, Resolve(to.set));
}

void Animation::CopyLayerSettingsBetweenFrames(LayerID layer, FrameAddress from, FrameAddress to, uint32_t groups,
                                               bool broadcast) {
  // Both sets are resolved so that an alias for the current set and its real ID count as the same.
  if (from.frame == to.frame && Resolve(from.set) == Resolve(to.set)) return;
  CopyIntoFrame(layer, GetLayerSettingsInFrame(layer, from.frame, from.set), to, groups, broadcast);
}

// Copies silently and sends one message at the end instead of one per layer.
void Animation::CopyAllLayersBetweenFrames(FrameAddress from, FrameAddress to, uint32_t groups) {
  for (const CLayer* layer : image_.GetLayerStack())
    CopyLayerSettingsBetweenFrames(layer->GetLayerID(), from, to, groups, false);
  Broadcast(kFrameLayersChangedMessage, Resolve(to.set));
}

void Animation::PropagateLayer(LayerID layer, uint32_t groups, FrameSetID set) {
  StoreCurrentFrame();
  set = Resolve(set);
  // The only frame of the shown set is the one the layers already show, so there is nothing to
  // spread.
  if (set == current_set_ && GetFrameCount(set) == 1) return;
  // A copy is needed, as the loop also writes to the layer itself when it reaches the shown frame.
  const CLayerSettings live = image_.GetLayerByID(layer).GetSettings();
  for (int32_t frame = 0; frame < GetFrameCount(set); ++frame) CopyIntoFrame(layer, live, {frame, set}, groups, false);
  Broadcast(kFrameLayersChangedMessage, set);
}

// Each frame is measured against the live layer, so the shown frame agrees with itself and a set
// without frames counts as unified.
bool Animation::IsLayerUnifiedInFrames(LayerID id, uint32_t groups, FrameSetID set) const {
  const CLayer& layer = image_.GetLayerByID(id);
  for (int32_t frame = 0; frame < GetFrameCount(set); ++frame)
    if (!CompareLayerSettingsGroups(groups, GetLayerSettingsInFrame(id, frame, set), layer.GetSettings(), layer, true))
      return false;
  return true;
}

// A folder has the joined bounds of its items, found recursively and then cut by those of its own
// masks that the options ask for.
GRect Animation::GetLayerBoundsInFrame(const CLayer& layer, uint32_t options, BoundsMode mode, int32_t frame,
                                       FrameSetID set) const {
  const SectionDividerLayer* folder = AsFolder(layer);
  if (!folder) return GetOwnBoundsInFrame(layer, options, mode, frame, set);
  GRect bounds;
  for (const CLayer* item : GetGroupItems(*folder))
    bounds.UnionWith(GetLayerBoundsInFrame(*item, options, mode, frame, set));
  const uint32_t masks = options & (kBoundsInLayerMask | kBoundsInVectorMask | kBoundsInExactVectorMask);
  const GRect let_through = masks != 0 ? GetOwnBoundsInFrame(layer, masks, mode, frame, set) : GRect{};
  // Empty mask bounds leave the items uncut. Items spanning 0 to 100 under a mask from 50 to 150
  // give 50 to 100; under one from 200 to 300 nothing is left.
  return let_through.IsEmpty() ? bounds : bounds.Overlaps(let_through) ? bounds.Intersection(let_through) : GRect{};
}

GRect Animation::GetOwnBoundsInFrame(const CLayer& layer, uint32_t options, BoundsMode mode, int32_t frame,
                                     FrameSetID set) const {
  if (IsCurrent(frame, set)) return layer.GetBoundsWithOptions(options, mode);
  const CFrameInfo& record = GetFrame(frame, set);
  // The bounds are worked out with the recorded settings and the light angle of that frame, not
  // with those of the image.
  if (record.HasLayer(layer.GetLayerID()))
    return layer.GetBoundsForSettings(GetEffectiveLayerSettings(record, layer.GetLayerID()), record.GetGlobalAngle(),
                                      options, mode);
  return frame != 0 && set != kDocumentFrameSet ? GetOwnBoundsInFrame(layer, options, mode, 0, kDocumentFrameSet)
                                                : GRect{};
}

// Tells which area a rectangle of the live layer corresponds to in another frame. A frame that
// can't be found yields the whole image, so no area is missed.
GRect Animation::GetLayerRectInFrame(LayerID layer, const GRect& rect, int32_t frame, FrameSetID set) const {
  if (IsCurrent(frame, set)) return rect;
  if (!HasFrameSet(set) || frame < 0 || frame >= GetFrameCount(set) ||
      !frames_.contains(GetFrameSet(set).frames[size_t(frame)]))
    return image_.GetBounds();
  const CLayer* shown = image_.FindLayerByID(layer);
  const CLayerSettings live = shown ? shown->GetSettings() : CLayerSettings(false);
  const CLayerSettings target = GetLayerSettingsInFrame(layer, frame, set);
  if (!target.GetVisible()) return {};
  // With the live origin at (10, 10) and the frame's at (30, 10), the rectangle moves 20 to the
  // right.
  const GRect moved = rect.MovedBy(target.Origin() - live.Origin());
  const int32_t live_angle = image_.GetGlobalAngle(), angle = GetFrameGlobalAngle(frame, set);
  if (angle == live_angle && !live.GetEffects().Differs(target.GetEffects())) return moved;
  // The reach of the live effects is taken off under the live angle, then that of the frame's
  // effects is added under its own angle. Mixing the two angles would misplace the result.
  return target.GetEffects().GetOuterBounds(live.GetEffects().GetInnerBounds(moved, live_angle), angle);
}

}  // namespace Tamarind

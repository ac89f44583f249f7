// Walks over the records of frames and comps.
#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"
#include "imaging/core/image/layer_id_list.h"

namespace Tamarind {

// Self is the const or the plain Animation, so one walk serves reading and writing. The second
// argument of visit says whether shared groups are to be taken from the live layer: true for
// frames, false for comps, which keep what they recorded.
template <class Self, class Visit>
void Animation::ForEachRecord(Self& self, Records records, Visit visit) {
  if (records != Records::kComps) {
    // The current frame is left out because the layers, not its record, hold its state. Frames of
    // all other sets are visited too.
    const FrameID current = self.GetCurrentFrameID();
    for (auto& [id, frame] : self.frames_)
      if (id != current) visit(frame, true);
  }
  if (records != Records::kOtherFrames)
    for (auto& [id, comp] : self.comps_) visit(comp, false);
}

void Animation::EnumLayerInFrame(const CFrameInfo& frame, LayerID layer, const CConstLayerSettingsEnum& visit,
                                 bool unify) const {
  // A layer that the frame didn't record is passed over, not reported as hidden.
  if (frame.HasLayer(layer)) visit(frame, GetEffectiveLayerSettings(frame, layer, unify));
}

void Animation::ModifyLayerInFrame(CFrameInfo& frame, LayerID layer, const CLayerSettingsEnum& change,
                                   bool unify) const {
  if (!frame.HasLayer(layer)) return;
  // The change works on effective settings, so with unify the shared groups of the live layer are
  // written into the record along with it.
  CLayerSettings settings = GetEffectiveLayerSettings(frame, layer, unify);
  change(frame, settings);
  frame.SetLayerSettings(layer, settings);
}

void Animation::EnumAllLayersInFrame(const CFrameInfo& frame, const CConstLayerSettingsEnum& visit) {
  for (const auto& [id, settings] : frame.GetLayers()) visit(frame, settings);
}

void Animation::ModifyAllLayersInFrame(CFrameInfo& frame, const CLayerSettingsEnum& change) {
  // SetLayerSettings() alters the map, so the walk goes over a copy of the frame. The settings are
  // the recorded ones, and a layer that change removes from the frame is put back by the write
  // after it.
  const CFrameInfo before = frame;
  for (auto [id, settings] : before.GetLayers()) {
    change(frame, settings);
    frame.SetLayerSettings(id, settings);
  }
}

void Animation::EnumLayerIn(Records records, LayerID layer, const CConstLayerSettingsEnum& visit) const {
  ForEachRecord(*this, records,
                [&](const CFrameInfo& record, bool unify) { EnumLayerInFrame(record, layer, visit, unify); });
}

void Animation::EnumAllLayersIn(Records records, const CConstLayerSettingsEnum& visit) const {
  // The flag is ignored, since recorded settings are passed on as they are.
  ForEachRecord(*this, records, [&](const CFrameInfo& record, bool) { EnumAllLayersInFrame(record, visit); });
}

void Animation::ModifyRecords(Records records, const CFrameEnum& change) {
  // While the records change, listeners on this thread can tell that it isn't an edit of the shown
  // frame alone.
  const StFrameEditScope scope;
  ForEachRecord(*this, records, [&](CFrameInfo& record, bool) { change(record); });
}

void Animation::ModifyLayerIn(Records records, LayerID layer, const CLayerSettingsEnum& change) {
  // ModifyRecords() would drop the flag that tells frames from comps, so this does its own walk in
  // its own scope.
  const StFrameEditScope scope;
  ForEachRecord(*this, records,
                [&](CFrameInfo& record, bool unify) { ModifyLayerInFrame(record, layer, change, unify); });
}

void Animation::ModifyAllLayersIn(Records records, const CLayerSettingsEnum& change) {
  ModifyRecords(records, [&](CFrameInfo& record) { ModifyAllLayersInFrame(record, change); });
}

// Unlike EnumLayerIn(), this stays within one set and includes its current frame.
void Animation::EnumLayerInAllFramesOfSet(LayerID layer, const CConstLayerSettingsEnum& visit, FrameSetID set) const {
  for (int32_t frame = 0; frame < GetFrameCount(set); ++frame)
    EnumLayerInFrame(GetFrameAsShown(frame, set), layer, visit);
}

// Hands each chosen frame's record to change, keeping the layers and the record of the shown frame
// in step. Indexes outside the set are ignored.
void Animation::ModifySelectedFrames(const FrameSelection& selection, const CFrameEnum& change, bool broadcast) {
  const FrameSetID set = Resolve(selection.set);
  {
    // The scope ends before the message is sent, so only the changes themselves are heard inside
    // it.
    const StFrameEditScope scope(selection.frames);
    for (const int32_t frame : selection.frames) {
      if (frame < 0 || frame >= GetFrameCount(set)) continue;
      const bool is_shown = IsCurrent(frame, set);
      // kSkipCurrent leaves out the current frame of the set even if another set is on view,
      // whereas kSkipShown only leaves out the frame that the layers show.
      if (selection.current == FrameSelection::kSkipCurrent && frame == GetCurrentFrame(set)) continue;
      if (selection.current == FrameSelection::kSkipShown && is_shown) continue;
      // Unstored edits in the layers must reach the record first, or change would start from old
      // settings.
      if (is_shown) StoreCurrentFrame();
      // Comparing with this copy avoids reloading the layers when change did nothing; kept pixels
      // play no part in the comparison.
      const CFrameInfo before = GetFrame(frame, set);
      change(FrameForWriting(frame, set));
      if (is_shown && GetFrame(frame, set) != before) ApplyCurrentFrame();  // the layers would else be stored over it
    }
  }
  if (broadcast) Broadcast(kFrameLayersChangedMessage, set);
}

// Layers that a frame didn't record are skipped there by ModifyLayerInFrame().
void Animation::ModifyLayersInSelectedFrames(const FrameSelection& selection, const LayerIDList& layers,
                                             const CLayerSettingsEnum& change, bool broadcast) {
  const auto change_layers = [&](CFrameInfo& frame) {
    for (const LayerID layer : layers) ModifyLayerInFrame(frame, layer, change);
  };
  ModifySelectedFrames(selection, change_layers, broadcast);
}

void Animation::ModifyAllLayersInSelectedFrames(const FrameSelection& selection, const CLayerSettingsEnum& change) {
  // The IDs come from the image, so settings recorded for layers that it no longer has aren't
  // touched.
  LayerIDList layers;
  for (const CLayer* layer : image_.GetLayerStack()) layers.Add(layer->GetLayerID());
  ModifyLayersInSelectedFrames(selection, layers, change);
}

}  // namespace Tamarind

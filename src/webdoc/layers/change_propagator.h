#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>

#include "foundation/value_restorer.h"
#include "imaging/core/layers/layer_extension.h"
#include "imaging/core/layers/layer_settings.h"

class CImageDocData;

// What a layer keeps to the frame in which it was changed; bits of its flags word, above the `UnifyFlags`.
enum PropagationExclusions : uint32_t {
  kExcludeMoves = 0x100,
  kExcludeStyle = 0x200,
  kExcludeVisibility = 0x400,
  kExcludeAll = 0xF00,  // such a layer moves only along with those that it is linked to
};

// Carries what is done to a layer of a document in the first frame of a set into the set's other frames; from the
// document's own set also into all rollover states. A move reaches every frame. Visibility and style reach those that
// looked as the first one did.
class ChangePropagator : public Tamarind::LayerExtension {
 public:
  using LayerExtension::LayerExtension;

  static ChangePropagator* Find(const CLayer& layer);  // null for a layer that was made before RegisterWebDoc()

  bool IsPropagating() const;  // the layer doesn't exclude all
  bool CanPropagate() const;   // and a change now is an edit of a first frame

  CLayerSettings GetSettingsForFrameSet(FrameSetID frame_set, int32_t frame) const;

  // Remembers how the layer looks in each set, until the layer itself changes: that is carried on at once.
  void Snapshot();
  static void SnapshotAll(CImageDocData& document);
  // Carries on how the first frame of the set differs from the snapshot, and takes a new one.
  void Propagate(FrameSetID frame_set);

  // LayerExtension
  std::unique_ptr<LayerExtension> Clone(CLayer& new_layer) const override;
  void Assign(const LayerExtension& other) override;
  void LayerDidChange(bool pixels_changed) override;
  void LayerSettingsDidChange(const CLayerSettings& before, const CLayerSettings& now) override;

 private:
  using SettingsByFrameSet = std::map<FrameSetID, CLayerSettings>;

  void OnLayerChange(const CLayerSettings* before);
  void CarryOn(FrameSetID frame_set, CLayerSettings before);  // a copy: listeners may change the layer meanwhile

  std::shared_ptr<const SettingsByFrameSet> snapshot_;  // shared, as the image is copied to draw each frame
  std::optional<CLayerSettings> last_seen_;             // for notices that don't tell how the layer was
  bool suspended_ = false;                              // while it propagates
};

// The two halves of a propagation, into the frames of one set or of all, but for the one that is shown.
void PropagateLayerSettings(CImageDocData& document, CLayer& layer, FrameSetID frame_set, const CLayerSettings& before,
                            const CLayerSettings& now, bool all_frame_sets);
void PropagateLayerMove(CImageDocData& document, FrameSetID frame_set, CLayer& layer, const CLayerSettings& before,
                        const CLayerSettings& now, bool all_frame_sets);

// While one lives, nothing that this thread does to layers is propagated.
class StSuspendPropagation {
 public:
  explicit StSuspendPropagation(const CImageDocData& document) : outer_(document_, &document) {}

  static const CImageDocData* GetDocument() { return document_; }  // of the innermost; null when none lives

 private:
  static inline thread_local const CImageDocData* document_ = nullptr;
  StValueRestorer<const CImageDocData*> outer_;
};

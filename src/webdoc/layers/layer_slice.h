#pragma once

#include "imaging/core/layers/layer_extension.h"
#include "target_settings/slice_id.h"

// A layer's link to the slice that follows it; `ReconcileLayerSlices` sets and clears it. A change of the layer puts
// that slice, and those of the groups around the layer, among the pending layer changes of the document. The slice goes
// when the layer does.
class CLayerSlice : public Tamarind::LayerExtension {
 public:
  using LayerExtension::LayerExtension;

  static CLayerSlice* Find(const CLayer& layer);  // null for a layer that was made before RegisterWebDoc()

  SliceID GetSliceID() const { return slice_; }
  bool HasSlice() const { return slice_ != kNoSlice; }
  void SetSliceID(SliceID slice) { slice_ = slice; }
  void ClearSlice() { slice_ = kNoSlice; }

  CLayerSlice* GetParentLayerSlice() const;  // of the group around the layer; null when there is none
  bool ChainHasSlice() const;                // the layer or any group around it

  // LayerExtension
  std::unique_ptr<LayerExtension> Clone(CLayer& new_layer) const override;
  void Assign(const LayerExtension& other) override;
  void LayerDidChange(bool pixels_changed) override;
  void LayerSettingsDidChange(const CLayerSettings&, const CLayerSettings&) override { NoteChange(); }
  void LayerWasRemoved() override;

 private:
  void NoteChange() const;

  SliceID slice_ = kNoSlice;
};

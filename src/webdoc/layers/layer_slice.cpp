#include "webdoc/layers/layer_slice.h"

#include "imaging/core/image/image.h"
#include "imaging/core/image/layer_structure.h"
#include "imaging/core/layers/extension_slot.h"
#include "webdoc/image_doc_data.h"

using Tamarind::LayerExtension;

CLayerSlice* CLayerSlice::Find(const CLayer& layer) { return LayerExtensionSlot<CLayerSlice>::Find(layer); }

CLayerSlice* CLayerSlice::GetParentLayerSlice() const {
  const CLayer* group = GetParentSection(GetLayer());
  return group ? Find(*group) : nullptr;
}

bool CLayerSlice::ChainHasSlice() const {
  const CLayerSlice* link = this;
  while (link && !link->HasSlice()) link = link->GetParentLayerSlice();
  return link != nullptr;
}

std::unique_ptr<LayerExtension> CLayerSlice::Clone(CLayer& new_layer) const {
  auto clone = std::make_unique<CLayerSlice>(new_layer);
  clone->Assign(*this);
  return clone;
}

void CLayerSlice::Assign(const LayerExtension& other) { slice_ = dynamic_cast<const CLayerSlice&>(other).slice_; }

void CLayerSlice::LayerDidChange(bool pixels_changed) {
  if (pixels_changed) NoteChange();
}

void CLayerSlice::NoteChange() const {
  CImageDocData* document = CImageDocData::FindForImage(GetLayer().GetImage());
  if (!document || !ChainHasSlice()) return;  // in this order: the search for groups is long
  for (const CLayerSlice* link = this; link; link = link->GetParentLayerSlice())
    if (link->HasSlice()) document->GetPendingLayerChanges().slices.insert(link->slice_);
}

void CLayerSlice::LayerWasRemoved() {
  CImageDocData* document = HasSlice() ? CImageDocData::FindForImage(GetLayer().GetImage()) : nullptr;
  if (!document) return;
  Vireo::SliceList slices = document->GetSliceLists();
  const Vireo::Slice* slice = slices.FindSlice(slice_);
  // A duplicate has the link of its original, whose slice it must not take along.
  if (!slice || document->GetImage().HasLayerID(slice->GetAssociatedLayer())) return;
  slices.RemoveSliceAnywhere(slice_);
  document->SetSliceLists(slices, true);
}

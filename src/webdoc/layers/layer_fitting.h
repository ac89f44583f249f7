// A slice that follows a layer covers all that the layer shows, with its effects, in any frame of any of the slice's
// looks.
#pragma once

#include "foundation/regions/grect.h"
#include "imaging/core/image_ids.h"
#include "target_settings/slice_id.h"

class CImageDocData;
class CLayer;
namespace Tamarind {
class Animation;
}
namespace Vireo {
class Slice;
class SliceList;
}  // namespace Vireo

// These two are empty for a layer that shows nothing.
GRect LayerBoundsOverFrames(const Tamarind::Animation& animation, const CLayer& layer, FrameSetID frame_set);
GRect LayerBoundsForSlice(SliceID slice, const CImageDocData& document, const CLayer& layer);

// Lays the slice around the layer and its outsets, as far as the canvas goes. Answers whether the bounds changed.
bool FitSliceToLayer(const CImageDocData& document, Vireo::Slice& slice, const CLayer& layer);

// Makes room for a slice in the table or set that holds it, but not in those further out.
void GrowOwningTable(Vireo::SliceList& root, const Vireo::Slice& slice);

// Fits a slice of the list to its layer, and its table to the slice; nothing happens when it or its layer is gone.
void UpdateLayerSlice(const CImageDocData& document, Vireo::SliceList& root, SliceID id);

#pragma once

#include <vector>

#include "imaging/core/image_ids.h"
#include "target_settings/slice_id.h"
#include "webdoc/hot_spots/hot_spot_id.h"

class CImageDocData;
class COptimizationSettings;
namespace Vireo {
class Rollover;
class SliceList;
}  // namespace Vireo

// The settings with an entry for each group of the slices, and for no other. New entries are as the default group's.
COptimizationSettings ConformOptimizationSettings(COptimizationSettings settings, const Vireo::SliceList& slices);

// Settings for the slices of `before`, as `after` needs them: a slice that has come into another group keeps what it
// had, unless the group has settings of earlier members. Slices that were linked get those of the one selected first.
COptimizationSettings RegroupOptimizationSettings(const COptimizationSettings& settings, const Vireo::SliceList& before,
                                                  const Vireo::SliceList& after, const std::vector<SliceID>& selection);

// Brings in line with the document's slices what refers to them: the selection, the links of layers, the settings of
// slice groups, named sets and rollovers. Slices that are set with a notification have it done already.
void ReconcileAfterSliceChange(CImageDocData& document);

// The steps of the above, in their order.
void ValidateSelectedSlices(CImageDocData& document);      // a document's only user slice is always selected
void RemoveOrphanSliceRollovers(CImageDocData& document);  // with their frame sets
// Links each layer to the first slice that follows it, and removes the other slices that follow a layer. Only for a
// document that has its own layers.
void ReconcileLayerSlices(CImageDocData& document);
// The settings, conformed to the document's slices.
COptimizationSettings CompleteTargetSettings(COptimizationSettings settings, const CImageDocData& document);
// Stores settings without the channels that the image doesn't have.
void RefreshZonedSettings(CImageDocData& document, COptimizationSettings settings);
// The hot spot that is selected at first must have a rollover with a selected state; otherwise there is none.
void ValidateDefaultSelectedHotSpot(CImageDocData& document);
bool PruneRemoteSlices(const CImageDocData& document, Vireo::Rollover& rollover);  // whether any was gone
void PruneAllRemoteSlices(CImageDocData& document);

// These also delete the frame sets of the states, as far as the animation has them.
void RemoveOrphanImageMapRollovers(CImageDocData& document);
void RemoveAllRollovers(CImageDocData& document);
void DeleteRolloverFrameSets(CImageDocData& document, const Vireo::Rollover& rollover);

// The first hot spot with a state that the frame set shows; the document's own animation belongs to none.
HotSpotID FindFrameSetOwner(const CImageDocData& document, FrameSetID frame_set);

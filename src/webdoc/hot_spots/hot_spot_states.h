#pragma once

#include <vector>

#include "webdoc/hot_spots/hot_spot_id.h"
#include "webdoc/hot_spots/rollover.h"

class CImageDocData;
struct CImageMap;
namespace Vireo {
class Slice;
}

// Questions about a document's hot spots and their rollovers, and showing one of their states.

NanoTrellis::UnicodeString GetHotSpotName(const CImageDocData& document, HotSpotID hot_spot);  // empty when it is gone
int32_t GetHotSpotNumber(const CImageDocData& document, HotSpotID hot_spot);                   // then -1

// The slices that neither are hidden nor lie in a hidden table or set, then the visible image maps.
std::vector<HotSpotID> GetShownHotSpots(const CImageDocData& document);

bool ImageMapHasRolloverStates(const CImageDocData& document, ImageMapID map);

HotSpotID FindHotSpotOfRollover(const CImageDocData& document, const Vireo::Rollover& rollover);  // the first

// The first of each kind that has a state with the frame set, which may be kCurrentFrameSet; else kNoSlice,
// kNoImageMap.
SliceID FindSliceOfFrameSet(const CImageDocData& document, FrameSetID frame_set);
ImageMapID FindImageMapOfFrameSet(const CImageDocData& document, FrameSetID frame_set);

// The entries of a rollover are the normal look and then its states. An entry behind them fails an assertion.
EWhichState WhichStateOfEntry(const Vireo::Rollover& rollover, size_t entry);
// Makes an entry the active one and shows it in the layers. Nothing happens for a hot spot without a rollover.
void ActivateSliceRolloverState(CImageDocData& document, const Vireo::Slice& slice, size_t entry);
void ActivateImageMapRolloverState(CImageDocData& document, const CImageMap& map, size_t entry);

// The looks that stay when the mouse has left a hot spot that is shown.
std::vector<FrameSetID> CollectOutAndClickFrameSets(const CImageDocData& document);

// What a rollover shows at each turn of the mouse: a state that it lacks leaves the look before.
struct StateFrameSets {
  FrameSetID over, down, up, click, out, selected;
};
StateFrameSets GetStateFrameSets(const Vireo::Rollover& rollover);

#pragma once

#include <vector>

#include "webdoc/hot_spots/hot_spot_id.h"
#include "webdoc/hot_spots/rollover.h"

class CImageDocData;

// Questions about a document's hot spots and their rollovers.

NanoTrellis::UnicodeString GetHotSpotName(const CImageDocData& document, HotSpotID hot_spot);  // empty when it is gone
int32_t GetHotSpotNumber(const CImageDocData& document, HotSpotID hot_spot);                   // then -1

// The slices that neither are hidden nor lie in a hidden table or set, then the visible image maps.
std::vector<HotSpotID> GetShownHotSpots(const CImageDocData& document);

bool ImageMapHasRolloverStates(const CImageDocData& document, ImageMapID map);

HotSpotID FindHotSpotOfRollover(const CImageDocData& document, const Vireo::Rollover& rollover);  // the first

// The looks that stay when the mouse has left a hot spot that is shown.
std::vector<FrameSetID> CollectOutAndClickFrameSets(const CImageDocData& document);

// What a rollover shows at each turn of the mouse: a state that it lacks leaves the look before.
struct StateFrameSets {
  FrameSetID over, down, up, click, out, selected;
};
StateFrameSets GetStateFrameSets(const Vireo::Rollover& rollover);

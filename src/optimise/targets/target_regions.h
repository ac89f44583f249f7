#pragma once

#include <map>

#include "foundation/regions/gregion.h"
#include "target_settings/slice_id.h"

class CImageDocData;

// The pixels that the slices of each group show.
std::map<SliceGroupID, GRegion> CollectGroupRegions(const CImageDocData& document);
GRegion GetGroupRegion(const CImageDocData& document, SliceGroupID group);  // empty when there is no such group

#pragma once

#include "foundation/regions/gregion.h"
#include "optimise/settings/slice_id.h"

class CImageDocData;

// The pixels that the slices of a group show; empty when there is no such group.
GRegion GetGroupRegion(const CImageDocData& document, SliceGroupID group);

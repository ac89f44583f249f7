// Filters say which layers of a stack an operation concerns. What a filter is made from must outlive it.
#pragma once

#include <cstdint>
#include <functional>
#include <set>

#include "imaging/core/image_ids.h"

class CLayer;
class LayerIDList;

using CLayerFilterProc = std::function<bool(const CLayer& layer, int32_t position)>;

CLayerFilterProc CIncludeAll();
CLayerFilterProc CIncludeSelected(const LayerIDList& layers);
CLayerFilterProc CLayerIDInSet(const std::set<LayerID>& layers);
CLayerFilterProc CInRange(int32_t first, int32_t last);  // both included
CLayerFilterProc CMatchLayers(const CLayer& a, const CLayer& b);

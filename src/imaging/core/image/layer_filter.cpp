/*
 * Makes the predicates that pick layers out of a stack, by ID, by position or by identity. Those
 * that take a list, a set or layers keep references, so later changes to that list or set show in
 * the filter's answers.
 */
#include "imaging/core/image/layer_filter.h"

#include "imaging/core/image/layer_id_list.h"
#include "imaging/core/layers/layer.h"

CLayerFilterProc CIncludeAll() {
  return [](const CLayer&, int32_t) { return true; };
}

CLayerFilterProc CIncludeSelected(const LayerIDList& layers) {
  return [&layers](const CLayer& layer, int32_t) { return layers.Contains(layer.GetLayerID()); };
}

CLayerFilterProc CLayerIDInSet(const std::set<LayerID>& layers) {
  return [&layers](const CLayer& layer, int32_t) { return layers.contains(layer.GetLayerID()); };
}

CLayerFilterProc CInRange(int32_t first, int32_t last) {
  return [first, last](const CLayer&, int32_t position) { return first <= position && position <= last; };
}

// Compares addresses and not IDs, so a copy of either layer doesn't match.
CLayerFilterProc CMatchLayers(const CLayer& a, const CLayer& b) {
  return [&a, &b](const CLayer& layer, int32_t) { return &layer == &a || &layer == &b; };
}

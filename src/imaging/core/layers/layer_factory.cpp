/*
 * Keeps one factory per layer type, and uses it to recognise a record's key and to create the
 * layer. Only pointers are stored, so a factory must outlive its registration.
 */
#include "imaging/core/layers/layer_factory.h"

#include <map>

#include "foundation/exceptions.h"
#include "imaging/core/layers/layer.h"

namespace Tamarind {

namespace {

std::map<LayerType, const LayerFactory*>& GetFactories() {
  // Made on first use, so factories can register during static initialisation in any order.
  static std::map<LayerType, const LayerFactory*> factories;
  return factories;
}

}  // namespace

// A second factory for a type replaces the first.
void RegisterLayerFactory(const LayerFactory& factory) { GetFactories()[factory.GetLayerType()] = &factory; }

void UnregisterLayerFactory(const LayerFactory& factory) { GetFactories().erase(factory.GetLayerType()); }

bool IsLayerTypeRegistered(LayerType type) { return GetFactories().contains(type); }

std::optional<LayerType> FindLayerTypeForRecord(uint32_t signature, uint32_t key) {
  // Types are tried in ascending order, and the first that accepts wins.
  for (const auto& [type, factory] : GetFactories())
    if (factory->Accepts(signature, key)) return type;
  return std::nullopt;
}

std::unique_ptr<CLayer> CreateLayerOfType(LayerType type, const CImage& image, const LayerKindRecord& record,
                                          SReadStream& stream, LayerID id) {
  NanoTrellis::Require(IsLayerTypeRegistered(type));
  return GetFactories().at(type)->CreateLayer(image, record, stream, id);
}

}  // namespace Tamarind

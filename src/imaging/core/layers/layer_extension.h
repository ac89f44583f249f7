#pragma once

#include <memory>

#include "foundation/regions/grect.h"
#include "imaging/core/layers/extension_registry.h"

class CLayer;
class CLayerSettings;

namespace Tamarind {

// Goes along with a layer on behalf of another folder, such as the layer's editor. It hears of every change of its
// layer and overrides what it cares about.
class LayerExtension {
 public:
  explicit LayerExtension(CLayer& layer) : layer_(layer) {}
  virtual ~LayerExtension() = default;
  LayerExtension(const LayerExtension&) = delete;
  LayerExtension& operator=(const LayerExtension&) = delete;

  CLayer& GetLayer() const { return layer_; }

  virtual std::unique_ptr<LayerExtension> Clone(CLayer& new_layer) const = 0;
  virtual void Assign(const LayerExtension& other) = 0;  // `other` is of the same class

  virtual void LayerDidChange(bool /*pixels_changed*/) {}
  virtual void LayerSettingsDidChange(const CLayerSettings& /*before*/, const CLayerSettings& /*now*/) {}
  virtual void LayerWasRemoved() {}

 private:
  CLayer& layer_;
};

// The extensions that every new layer gets.
ExtensionRegistry<CLayer, LayerExtension>& GetLayerExtensions();

}  // namespace Tamarind

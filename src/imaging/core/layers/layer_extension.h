#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "foundation/regions/grect.h"
#include "imaging/core/layers/extension_registry.h"
#include "imaging/core/layers/layer_type.h"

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
  virtual void LayerWasRead() {}  // from a file, and has its final ID

  // May name the bounds along which the layer's effects are laid out; they come empty to the first extension.
  virtual void AddBounds(GRect& /*bounds*/) const {}
  // Whether it holds anything for which a file must keep a record of the layer.
  virtual bool HasPersistentData() const { return false; }

  // The number of the colour that marks the layer in lists, 0 for none. Only the extension that keeps it answers.
  virtual std::optional<int16_t> GetColorLabel() const { return std::nullopt; }
  virtual void SetColorLabel(int16_t /*label*/) {}

 private:
  CLayer& layer_;
};

// The extensions that every new layer gets.
ExtensionRegistry<CLayer, LayerExtension, LayerType>& GetLayerExtensions();

}  // namespace Tamarind

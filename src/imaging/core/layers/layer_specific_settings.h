#pragma once

#include <memory>

namespace Tamarind {

// Settings that only one kind of layer has, such as the colour of a fill layer.
class LayerSpecificSettings {
 public:
  virtual ~LayerSpecificSettings() = default;

  virtual std::unique_ptr<LayerSpecificSettings> Clone() const = 0;
  virtual bool IsEqual(const LayerSpecificSettings& other) const = 0;
  virtual bool EqualsNone() const { return false; }  // whether a layer without such settings looks the same
};

}  // namespace Tamarind

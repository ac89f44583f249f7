#pragma once

#include <cstdint>
#include <memory>

class ValueDictionary;

namespace Tamarind {

// Settings that only some kinds of layers have, and of which layer settings and frames know no more than this. Once
// stored in layer settings an object never changes.
class LayerSpecificSettings {
 public:
  virtual ~LayerSpecificSettings() = default;

  virtual std::unique_ptr<LayerSpecificSettings> Clone() const = 0;
  virtual bool IsEqual(const LayerSpecificSettings& other) const = 0;
  // Becomes step `step` of `steps` on the way between two settings, of which one may be null.
  virtual void Interpolate(const LayerSpecificSettings* from, const LayerSpecificSettings* to, int32_t step,
                           int32_t steps) = 0;
  // Whether a layer looks the same without such settings, or with the other ones.
  virtual bool IsNeutral() const { return false; }
  virtual bool IsEquivalent(const LayerSpecificSettings& other) const { return IsEqual(other); }
  // Fills in what tells these settings from `reference`, which may be null, and answers whether there is anything.
  virtual bool GetDescriptor(ValueDictionary& descriptor, const LayerSpecificSettings* reference) const = 0;
};

// Whether a layer looks the same with either; null stands for none.
inline bool LayerSpecificSettingsEqual(const LayerSpecificSettings* a, const LayerSpecificSettings* b) {
  if (a == b) return true;
  if (!a || !b) return (a ? a : b)->IsNeutral();
  return a->IsEquivalent(*b);
}

}  // namespace Tamarind

// The settings of a layer as a descriptor of what tells them from other settings, the reference. Frames and comps are
// stored this way. When reading, an item of the wrong type fails an assertion.
#pragma once

#include <cstdint>

#include "foundation/text/four_char_code.h"
#include "foundation/values/value.h"
#include "imaging/core/layers/layer_settings.h"

namespace Tamarind {

class ColorSpace;

// Settings of a kind that nobody here knows, kept as they were read.
class DictLayerSpecificSettings final : public LayerSpecificSettings {
 public:
  explicit DictLayerSpecificSettings(const ValueDictionary& descriptor) : descriptor_(descriptor) {}

  std::unique_ptr<LayerSpecificSettings> Clone() const override;
  bool IsEqual(const LayerSpecificSettings&) const override { return false; }
  void Interpolate(const LayerSpecificSettings*, const LayerSpecificSettings*, int32_t, int32_t) override {}
  bool GetDescriptor(ValueDictionary& descriptor, const LayerSpecificSettings* reference) const override;

 private:
  ValueDictionary descriptor_;
};

}  // namespace Tamarind

enum class KeySpelling { kCodes, kLong };  // of four keys that have both; either is read

// The forms differ in their effects and blending. Of a form with another code, these aren't read.
enum class FrameDataFormat : uint32_t { kCurrent = FourCC("mlst"), kOld = FourCC("mlfm") };

// Empty when there is no difference.
ValueDictionary WriteLayerSettings(const CLayerSettings& settings, const CLayerSettings& reference,
                                   const Tamarind::ColorSpace& space, KeySpelling spelling);
ValueDictionary WriteBlendOptions(const CLayerSettings& settings, const CLayerSettings& reference,
                                  const Tamarind::ColorSpace& space);

CLayerSettings ReadLayerSettings(const ValueDictionary& descriptor, const CLayerSettings& reference,
                                 const Tamarind::ColorSpace& space, FrameDataFormat format = FrameDataFormat::kCurrent);
CLayerSettings ReadBlendOptions(const ValueDictionary& descriptor, const CLayerSettings& reference,
                                const Tamarind::ColorSpace& space);

ValueDictionary WriteEffectsPoint(EffectsPoint point);
EffectsPoint ReadEffectsPoint(const ValueDictionary& descriptor);  // what is missing is 0

// The sum, for numbers that a file gives. A place absurdly far from any canvas is brought as near as it takes to keep
// further sums of coordinates within their 32 bits.
GPoint OffsetStoredPlace(GPoint place, GPoint offset = {});

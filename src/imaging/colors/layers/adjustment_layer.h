#pragma once

#include <cstdint>
#include <optional>

#include "imaging/core/layers/record_layer.h"

namespace Tamarind {

enum class AdjustmentKind : int32_t {
  kLevels = 0,
  kCurves = 1,
  kBrightnessContrast = 2,
  kColorBalance = 3,
  kOldHueSaturation = 4,
  kSelectiveColor = 5,
  kThreshold = 6,
  kInvert = 7,
  kPosterize = 8,
  kHueSaturation = 9,
  kChannelMixer = 10,
  kGradientMap = 11,
  kPhotoFilter = 12,
};

// The keys of their records.
uint32_t GetAdjustmentKey(AdjustmentKind kind);
std::optional<AdjustmentKind> FindAdjustmentKind(uint32_t key);

// A layer that changes the colours of what lies below it. Each kind is made from a stream that holds its record and
// nothing else, builds its tables for the layer's colour space at once, and never changes them: ApplyToTile() may run
// on any number of threads. It writes the colour planes of the destination, which may be the source, and no mask.
class AdjustmentLayer : public RecordLayer {
 public:
  virtual AdjustmentKind GetAdjustmentKind() const = 0;
  void ApplyToTile(const ImageTile& source, ImageTile& destination) const override = 0;

  LayerType GetLayerType() const override { return LayerType::kAdjustment; }
  GRect GetBounds() const override;  // the image, or the mask where that hides all outside of it
  uint32_t AdditionalInfoKey() const override { return GetAdjustmentKey(GetAdjustmentKind()); }

 protected:
  explicit AdjustmentLayer(const LayerBasics& basics) : RecordLayer(LayerType::kAdjustment, basics) {}

  virtual void WriteData(SWriteStream& /*stream*/) const {}  // without the padding

 private:
  void WriteRecordData(SWriteStream& stream) const override;
};

// Raises the OperationFailedException for a record of a version or a shape that we don't know.
void RequireKnownAdjustment(bool known);

}  // namespace Tamarind

// Makes adjustment layers of their records. A record is big-endian; its numbers are signed and have 16 bits, its flags
// one byte. These are the latest versions:
//
//   kBrightnessContrast  brightness and contrast from -100 to 100, the middle level, whether only lightness changes
//   kChannelMixer        1, 1 for a grey result, four rows (red, green, blue, the fourth): a percentage of each of the
//                        four channels, and one that is added
//   kColorBalance        for shadows, midtones and highlights three shifts from -100 to 100; whether brightness stays
//   kCurves              flag 0, 4, the number of curves in 32 bits; then each curve's index, number of points, and the
//                        result and the source of each point. Curve 0 is for all channels together, one for each
//                        follows
//   kGradientMap         1, whether the gradient runs backwards, whether it is dithered, then WriteRecord() of the
//                        gradient
//   kHueSaturation       2, whether all gets one tint, a zero byte, the tint and the shift of all colours: hue,
//                        saturation and lightness; then for six ranges of hues their four limits and their shift
//   kInvert              nothing
//   kLevels              2, then for all channels together and for each: lowest and highest source, lowest and highest
//                        result, gamma in percent
//   kPhotoFilter         3, what the glass lets through of X, Y and Z in 32 bits each, where 32768 is all; its density
//                        in percent in 32 bits; whether brightness stays
//   kPosterize           the number of levels
//   kSelectiveColor      1, 0 for percentages of the ink that is there, 4 zeros; then cyan, magenta, yellow and black
//                        for reds, yellows, greens, cyans, blues, magentas, whites, greys and blacks
//   kThreshold           the first level that becomes white
#pragma once

#include <memory>

#include "imaging/colors/layers/adjustment_layer.h"

namespace Tamarind {

// `record` holds the data and nothing else. Null for a number that is no kind.
std::unique_ptr<AdjustmentLayer> CreateAdjustmentLayer(AdjustmentKind kind, const LayerBasics& basics,
                                                       SReadStream& record);

class AdjustmentLayerFactory final : public RecordLayerFactory {
 public:
  LayerType GetLayerType() const override { return LayerType::kAdjustment; }

 private:
  bool KnowsKey(uint32_t key) const override { return FindAdjustmentKind(key).has_value(); }
  std::unique_ptr<CLayer> ReadLayer(const LayerBasics& basics, uint32_t key, SReadStream& data) const override;
};

void InitAdjustmentLayer();  // registers the factory

}  // namespace Tamarind

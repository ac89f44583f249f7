// The adjustments of the Lab space and their tables.
#include <cmath>

#include "foundation/modulo.h"
#include "foundation/rounding.h"
#include "imaging/colors/lab_color_space.h"
#include "imaging/pixels/adjustments/photo_filter.h"
#include "imaging/pixels/adjustments/tile_mapping.h"
#include "imaging/pixels/colors/rgb_color_space.h"
#include "imaging/pixels/tiles/scratch_tile.h"
#include "imaging/suites/conversion/adjustment_kernels.h"
#include "imaging/suites/sample_math.h"

namespace Tamarind {
namespace {

using Lab = PixelOf<3>;

// Hues run along the sides of a square around the neutral, a side a quadrant; its half side is the chroma.
constexpr int32_t kQuadrant = 256;
constexpr HueCircle kSquare{4 * kQuadrant, 255,
                            [](int32_t percent) { return LinearMap(percent, -100, 100, -255, 255); }};

constexpr size_t kToneRanges = 3;  // shadows, midtones, highlights

// Each range in turn draws the value towards its own curve, as far as the lightness belongs to it.
uint8_t BalanceAxis(uint8_t value, uint8_t lightness, const ByteTable* curves,
                    const std::array<ByteTable, kToneRanges>& weights) {
  int32_t result = value;
  for (size_t range = 0; range < kToneRanges; ++range)
    result += MulSigned8(curves[range][value] - result, weights[range][lightness]);
  return uint8_t(result);
}

// 100 steps double the gamma.
ByteTable BuildAxisCurve(int32_t shift) {
  return BuildGammaTable8(RoundTo<int16_t>(100 * std::exp2(std::clamp(shift, -100, 100) / 100.0)));
}

}  // namespace

void LabColorSpace::ApplyGradientMap(const ImageTile& source, ImageTile& destination, const GradientMapRamps& ramps,
                                     bool dither) const {
  MapThroughRamps<3>(source, destination, ramps, dither, [](Lab lab) { return kRampStepsPerLevel * lab[0]; });
}

void LabColorSpace::ApplyThreshold(const ImageTile& source, ImageTile& destination, const uint8_t* table) const {
  MapPixels<3>(source, destination, [table](Lab lab) { return Lab{table[lab[0]], kNeutral, kNeutral}; });
}

void LabColorSpace::ApplySelectiveColor(const ImageTile& source, ImageTile& destination,
                                        const SelectiveColorTables&) const {
  CopyColors(source, destination);
}

// L is never changed, so the value for it and the wish to preserve it count for nothing.
ColorBalanceTables LabColorSpace::BuildColorBalanceTables(bool, const ColorBalanceValues& values) const {
  ColorBalanceTables tables;
  for (size_t range = 0; range < kToneRanges; ++range) {
    tables.curves[range] = BuildAxisCurve(values.ranges[range][1]);
    tables.curves[kToneRanges + range] = BuildAxisCurve(values.ranges[range][2]);
  }
  tables.range_weights = {BuildShadowWeights(), BuildMidtoneWeights(), BuildHighlightWeights()};
  return tables;
}

void LabColorSpace::ApplyColorBalance(const ImageTile& source, ImageTile& destination,
                                      const ColorBalanceTables& tables) const {
  MapPixels<3>(source, destination, [&tables](Lab lab) {
    return Lab{lab[0], BalanceAxis(lab[1], lab[0], &tables.curves[0], tables.range_weights),
               BalanceAxis(lab[2], lab[0], &tables.curves[kToneRanges], tables.range_weights)};
  });
}

ColorizeTables LabColorSpace::BuildColorizeTables(const HueShift& tint) const {
  constexpr int32_t kHalfSide = kQuadrant / 2;
  const int32_t hue = (Modulo<int32_t>(tint.hue, 360) * (kSquare.steps - 1) + 180) / 360;
  const auto quadrant = size_t(hue / kQuadrant);
  const int32_t chroma = std::clamp<int32_t>(tint.saturation, 0, quadrant == 0 || quadrant == 3 ? 127 : 128);
  const int32_t along = ((kHalfSide - hue % kQuadrant) * chroma + kHalfSide / 2) / kHalfSide;
  ColorizeTables tables;
  tables.by_lightness[0] = BuildLightnessTable(tint.lightness);
  tables.a = Clamp8(kNeutral + std::array{along, -chroma, -along, chroma}[quadrant]);
  tables.b = Clamp8(kNeutral + std::array{chroma, along, -chroma, -along}[quadrant]);
  return tables;
}

void LabColorSpace::ApplyColorize(const ImageTile& source, ImageTile& destination, const ColorizeTables& tables) const {
  MapPixels<3>(source, destination, [&tables](Lab lab) {
    return Lab{tables.by_lightness[0][lab[0]], tables.a, tables.b};
  });
}

HueSaturationTables LabColorSpace::BuildHueSaturationTables(const HueShift& master, const HueRanges& ranges) const {
  return BuildHueTables(kSquare, master, ranges);
}

void LabColorSpace::ApplyHueSaturation(const ImageTile& source, ImageTile& destination,
                                       const HueSaturationTables& tables) const {
  MapHues(source, destination, tables, ConversionSuite::LabHueSaturationExact);
}

MixerWeights LabColorSpace::BuildMonochromeMixer(const MixerRow& percentages) const {
  return RGBColorSpace::Instance()->BuildMonochromeMixer(percentages);
}

void LabColorSpace::ApplyChannelMixer(const ImageTile& source, ImageTile& destination, const MixerWeights&) const {
  CopyColors(source, destination);
}

void LabColorSpace::MixChannels(const ImageTile& source, ImageTile& destination, const MixerWeights& weights) const {
  MixColors(source, destination, weights);
}

void LabColorSpace::ApplyPhotoFilter(const ImageTile& source, ImageTile& destination, const XYZFactors& factors,
                                     bool preserve_luminosity) const {
  if (!preserve_luminosity) return ScaleXYZ(source, destination, factors, kLabConversion);
  StScratchImageTile filtered(source.GetBounds(), this, false);
  ScaleXYZ(source, filtered, factors, kLabConversion);
  CopyPlane(source, filtered, 0);
  CopyColors(filtered, destination);
}

}  // namespace Tamarind

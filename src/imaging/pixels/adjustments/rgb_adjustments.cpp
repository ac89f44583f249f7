// How the RGB space applies adjustments. Colour balance, selective colour and the mixer also serve four inks.
#include "imaging/pixels/adjustments/photo_filter.h"
#include "imaging/pixels/adjustments/tile_mapping.h"
#include "imaging/pixels/colors/rgb_color_space.h"
#include "imaging/pixels/tiles/scratch_tile.h"
#include "imaging/suites/conversion/adjustment_kernels.h"
#include "imaging/suites/sample_math.h"

namespace Tamarind {

void RGBColorSpace::ApplyGradientMap(const ImageTile& source, ImageTile& destination, const GradientMapRamps& ramps,
                                     bool dither) const {
  // The position weighs the samples with factors that sum to 16384, so gray 100 lies at step 1600
  // and white at 4080, the last one.
  MapThroughRamps<3>(source, destination, ramps, dither, [](PixelOf<3> rgb) { return RampPositionOfRGB(rgb); });
}

void RGBColorSpace::ApplyThreshold(const ImageTile& source, ImageTile& destination, const uint8_t* table) const {
  MapPixels<3>(source, destination, [table](PixelOf<3> rgb) {
    // One lookup decides the gray of the whole pixel. A table from BuildThresholdTable(128) turns
    // luminance 127 to black and 128 to white.
    const uint8_t gray = table[Luminance(rgb[0], rgb[1], rgb[2])];
    return PixelOf<3>{gray, gray, gray};
  });
}

void RGBColorSpace::ApplySelectiveColor(const ImageTile& source, ImageTile& destination,
                                        const SelectiveColorTables& tables) const {
  // The kernel takes a flat list of pointers. They point into `tables`, in the order in which the
  // curves lie there, so `tables` has to outlive the call.
  std::array<const uint8_t*, 36> curves;
  std::ranges::transform(tables.curves, curves.begin(), [](const ByteTable& curve) { return curve.data(); });
  const auto in = PlanesOf<4>(source);
  const auto out = PlanesOf<4>(destination);
  ConversionSuite::SelectiveColor(in[0], in[1], in[2], in[3], out[0], out[1], out[2], out[3], curves.data(),
                                  source.GetHeight(), source.GetWidth(), source.GetRowBytes(),
                                  destination.GetRowBytes());
}

void RGBColorSpace::ApplyColorBalance(const ImageTile& source, ImageTile& destination,
                                      const ColorBalanceTables& tables) const {
  // A single pointer stands for the whole set, so the curves have to lie one behind another in
  // memory.
  destination.ApplyTables(source, tables.curves.front().data());
}

void RGBColorSpace::ApplyColorize(const ImageTile& source, ImageTile& destination, const ColorizeTables& tables) const {
  MapPixels<3>(source, destination, [&tint = tables.by_lightness](PixelOf<3> rgb) {
    // Red 200, green 100 and blue 50 have lightness 125 and get the same colour as a gray of 125.
    // The lightness setting is already worked into the table.
    const size_t lightness = LightnessOfRGB(rgb);
    return PixelOf<3>{tint[0][lightness], tint[1][lightness], tint[2][lightness]};
  });
}

void RGBColorSpace::ApplyHueSaturation(const ImageTile& source, ImageTile& destination,
                                       const HueSaturationTables& tables) const {
  MapHues(source, destination, tables, ConversionSuite::HueSaturationExact);
}

void RGBColorSpace::ApplyChannelMixer(const ImageTile& source, ImageTile& destination,
                                      const MixerWeights& weights) const {
  MixChannels(source, destination, weights);
}

void RGBColorSpace::MixChannels(const ImageTile& source, ImageTile& destination, const MixerWeights& weights) const {
  MixColors(source, destination, weights);
}

void RGBColorSpace::ApplyPhotoFilter(const ImageTile& source, ImageTile& destination, const XYZFactors& factors,
                                     bool preserve_luminosity) const {
  if (!preserve_luminosity) return ScaleXYZ(source, destination, factors, kSRGBConversion);
  // The result goes to a scratch tile first: if source and destination are the same tile,
  // filtering in place would overwrite the original, whose luminosity RestoreLuminosity still has
  // to read.
  StScratchImageTile filtered(source.GetBounds(), this, false);
  ScaleXYZ(source, filtered, factors, kSRGBConversion);
  RestoreLuminosity(source, filtered);
  CopyColors(filtered, destination);
}

}  // namespace Tamarind

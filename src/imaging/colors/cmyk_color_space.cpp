#include "imaging/colors/cmyk_color_space.h"

#include "imaging/pixels/adjustments/photo_filter.h"
#include "imaging/pixels/adjustments/tile_mapping.h"
#include "imaging/pixels/tiles/channel_buffer.h"
#include "imaging/pixels/tiles/scratch_tile.h"
#include "imaging/suites/conversion/conversion_suite.h"
#include "imaging/suites/sample_math.h"

namespace Tamarind {
namespace {

constexpr int kBlack = 3;
constexpr uint8_t kNoInk = 255;

using Inks = PixelOf<4>;

PixelOf<3> LightOf(const Inks& inks) {
  return {Mul8(inks[0], inks[kBlack]), Mul8(inks[1], inks[kBlack]), Mul8(inks[2], inks[kBlack])};
}

// The inks of a colour that was printed with `before`. They keep its black as far as the new colour allows, so that a
// slight change of colour doesn't separate the picture anew.
Inks Reseparate(const PixelOf<3>& light, const Inks& before) {
  if (light == LightOf(before)) return before;
  const uint8_t black = std::max({light[0], light[1], light[2], before[kBlack]});
  return {Quotient8(light[0], black), Quotient8(light[1], black), Quotient8(light[2], black), black};
}

// `filtered` is a tile of its own.
void FilterInks(const ImageTile& source, ImageTile& filtered, const XYZFactors& factors) {
  MixInks(source, filtered);
  ScaleXYZ(filtered, filtered, factors, kSRGBConversion);
  for (int32_t y = 0; y < source.GetHeight(); ++y) {
    const auto before = PlanesAt<4>(source, 0, y);
    const auto after = PlanesAt<4>(filtered, 0, y);
    for (int32_t x = 0; x < source.GetWidth(); ++x) {
      const Inks inks =
          Reseparate({after[0][x], after[1][x], after[2][x]}, {before[0][x], before[1][x], before[2][x], before[3][x]});
      for (size_t i = 0; i < inks.size(); ++i) after[i][x] = inks[i];
    }
  }
}

}  // namespace

void MixInks(const ImageTile& inks, ImageTile& light) {
  MapPlanarPixels(PlanesOf<4>(inks), PlanesOf<3>(light), inks.GetHeight(), inks.GetWidth(), inks.GetRowBytes(),
                  light.GetRowBytes(), LightOf);
}

const CMYKColorSpace* CMYKColorSpace::Instance() {
  static const CMYKColorSpace space;
  return &space;
}

void CMYKColorSpace::SetPixelColor(const Color& color, ImageTile& pixel) const { FillOpaque(pixel, color.GetCMYK8()); }

void CMYKColorSpace::GetBlackAndWhite(ImageTile& black, ImageTile& white) const {
  FillOpaque(black, Inks{kNoInk, kNoInk, kNoInk, 0});
  white.Fill(kNoInk, 255);
}

// Black goes with the luminosity: that mode blends it as usual, the others of whole colours leave it.
ChannelBitSet CMYKColorSpace::PrepareBlend(BlendMode mode) const {
  ChannelBitSet together = RGBColorSpace::PrepareBlend(mode);
  if (!together.IsEmpty() && mode != BlendMode::kLuminosity) together.Add(kBlack);
  return together;
}

void CMYKColorSpace::ExtractGray(const ImageTile& source, ChannelBuffer& gray) const {
  gray.Materialize();
  const auto inks = PlanesOf<4>(source);
  ConversionSuite::RGBAPlanesToGray(inks[0], inks[1], inks[2], inks[kBlack], gray.GetBase(), source.GetHeight(),
                                    source.GetWidth(), source.GetRowBytes(), gray.GetRowBytes());
}

void CMYKColorSpace::ApplyGradientMap(const ImageTile& source, ImageTile& destination, const GradientMapRamps& ramps,
                                      bool dither) const {
  MapThroughRamps<4>(source, destination, ramps, dither,
                     [](Inks inks) { return (RampPositionOfRGB(inks) * inks[kBlack] + 127) / 255; });
}

void CMYKColorSpace::ApplyThreshold(const ImageTile& source, ImageTile& destination, const uint8_t* table) const {
  MapPixels<4>(source, destination, [table](Inks inks) {
    return Inks{kNoInk, kNoInk, kNoInk, table[Mul8(uint8_t(Luminance(inks[0], inks[1], inks[2])), inks[kBlack])]};
  });
}

// Black takes over what the three lights have in common. Near black the coloured inks fade out.
ColorizeTables CMYKColorSpace::BuildColorizeTables(const HueShift& tint) const {
  constexpr int32_t kFadeStart = 64;
  ColorizeTables tables = RGBColorSpace::BuildColorizeTables(tint);
  auto& inks = tables.by_lightness;
  for (size_t level = 0; level < inks[kBlack].size(); ++level) {
    const int32_t black = inks[kBlack][level] = std::max({inks[0][level], inks[1][level], inks[2][level]});
    for (size_t i = 0; i < kBlack; ++i) {
      inks[i][level] = uint8_t(kNoInk - (black - inks[i][level]) * 255 / std::max(black, kFadeStart));
    }
  }
  return tables;
}

void CMYKColorSpace::ApplyColorize(const ImageTile& source, ImageTile& destination,
                                   const ColorizeTables& tables) const {
  MapPixels<4>(source, destination, [&tint = tables.by_lightness](Inks inks) {
    const size_t lightness = LightnessOfRGB(inks);
    return Inks{tint[0][lightness], tint[1][lightness], tint[2][lightness],
                Mul8(inks[kBlack], tint[kBlack][lightness])};
  });
}

void CMYKColorSpace::ApplyHueSaturation(const ImageTile& source, ImageTile& destination,
                                        const HueSaturationTables& tables) const {
  RGBColorSpace::ApplyHueSaturation(source, destination, tables);
  CopyPlane(source, destination, kBlack);
}

MixerWeights CMYKColorSpace::BuildMonochromeMixer(const MixerRow& percentages) const {
  MixerWeights weights;
  weights.rows[kBlack] = PercentagesToWeights(percentages);
  return weights;
}

void CMYKColorSpace::ApplyPhotoFilter(const ImageTile& source, ImageTile& destination, const XYZFactors& factors,
                                      bool preserve_luminosity) const {
  StScratchImageTile filtered(source.GetBounds(), this, false);
  FilterInks(source, filtered, factors);
  if (preserve_luminosity) {
    RestoreLuminosity(source, filtered);
    CopyPlane(source, filtered, kBlack);
  }
  CopyColors(filtered, destination);
}

}  // namespace Tamarind

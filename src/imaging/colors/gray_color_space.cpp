#include "imaging/colors/gray_color_space.h"

#include "imaging/pixels/adjustments/tile_mapping.h"
#include "imaging/pixels/colors/rgb_color_space.h"
#include "imaging/suites/sample_math.h"

namespace Tamarind {

const GrayColorSpace* GrayColorSpace::Instance() {
  static const GrayColorSpace space;
  return &space;
}

void GrayColorSpace::SetPixelColor(const Color& color, ImageTile& pixel) const { pixel.Fill(color.GetGray8(), 255); }

void GrayColorSpace::GetBlackAndWhite(ImageTile& black, ImageTile& white) const {
  black.Fill(0, 255);
  white.Fill(255, 255);
}

void GrayColorSpace::ExtractGray(const ImageTile& source, ChannelBuffer& gray) const {
  source.CopyChannelToBuffer(gray, 0);
}

void GrayColorSpace::PackPixels(const ImageTile& source, NativeQuad* pixels, ptrdiff_t row_bytes) const {
  const uint8_t* gray = source.GetPlane(0);  // multichannel tiles have none
  const uint8_t* alpha = source.GetMask();
  for (int32_t y = 0; y < source.GetHeight(); ++y) {
    const ptrdiff_t offset = y * source.GetRowBytes();
    auto* row = reinterpret_cast<NativeQuad*>(reinterpret_cast<uint8_t*>(pixels) + y * row_bytes);
    for (int32_t x = 0; x < source.GetWidth(); ++x) {
      const uint8_t level = gray ? gray[offset + x] : 255;
      row[x] = {level, level, level, alpha ? alpha[offset + x] : uint8_t{255}};
    }
  }
}

void GrayColorSpace::ApplyGradientMap(const ImageTile& source, ImageTile& destination, const GradientMapRamps& ramps,
                                      bool dither) const {
  MapThroughRamps<1>(source, destination, ramps, dither, [](PixelOf<1> gray) { return kRampStepsPerLevel * gray[0]; });
}

void GrayColorSpace::ApplyThreshold(const ImageTile& source, ImageTile& destination, const uint8_t* table) const {
  destination.ApplyTable(source, table);
}

void GrayColorSpace::ApplySelectiveColor(const ImageTile& source, ImageTile& destination,
                                         const SelectiveColorTables&) const {
  CopyColors(source, destination);
}

ColorBalanceTables GrayColorSpace::BuildColorBalanceTables(bool, const ColorBalanceValues&) const { return {}; }

void GrayColorSpace::ApplyColorBalance(const ImageTile& source, ImageTile& destination,
                                       const ColorBalanceTables& tables) const {
  destination.ApplyTables(source, tables.curves.front().data());
}

ColorizeTables GrayColorSpace::BuildColorizeTables(const HueShift&) const { return {}; }

void GrayColorSpace::ApplyColorize(const ImageTile& source, ImageTile& destination, const ColorizeTables&) const {
  CopyColors(source, destination);
}

HueSaturationTables GrayColorSpace::BuildHueSaturationTables(const HueShift& master, const HueRanges& ranges) const {
  return RGBColorSpace::Instance()->BuildHueSaturationTables(master, ranges);
}

void GrayColorSpace::ApplyHueSaturation(const ImageTile& source, ImageTile& destination,
                                        const HueSaturationTables&) const {
  CopyColors(source, destination);
}

MixerWeights GrayColorSpace::BuildMonochromeMixer(const MixerRow&) const { return {}; }

void GrayColorSpace::ApplyChannelMixer(const ImageTile& source, ImageTile& destination, const MixerWeights&) const {
  CopyColors(source, destination);
}

void GrayColorSpace::MixChannels(const ImageTile& source, ImageTile& destination, const MixerWeights& weights) const {
  MapPixels<1>(source, destination, [row = weights.rows[0]](PixelOf<1> gray) {
    return PixelOf<1>{Clamp8((row.front() * gray[0] + row.back() * kFull8 + 512) >> 10)};
  });
}

void GrayColorSpace::ApplyPhotoFilter(const ImageTile& source, ImageTile& destination, const XYZFactors&, bool) const {
  CopyColors(source, destination);
  CopyPlane(source, destination, kAlphaChannel);
}

}  // namespace Tamarind

#include "imaging/colors/srgb_converter.h"

#include "foundation/parallel.h"
#include "framework/core/progress_scope.h"
#include "imaging/colors/cmyk_color_space.h"
#include "imaging/colors/lab_color_space.h"
#include "imaging/pixels/adjustments/photo_filter.h"
#include "imaging/pixels/tiles/scratch_tile.h"

using namespace Tamarind;

ImageTileArray ConvertToRGB(const ImageTileArray& pixels) {
  const ColorSpace *space = pixels.GetColorSpace(), *rgb = RGBColorSpace::Instance();
  if (space == rgb) return pixels;
  const GRect& bounds = pixels.GetBounds();
  ImageTileArray result(bounds, rgb, 255, 255, pixels.HasAlpha());
  if (pixels.HasAlpha()) result.SetChannel(pixels.GetChannel(kAlphaChannel), kAlphaChannel);
  if (space->GetColorCode() == ColorCode::kGray) {
    if (pixels.GetColorChannelCount() > 0) result.FillFromGray(pixels.GetChannel(0), bounds, bounds.Origin());
    return result;
  }
  StScratchImageTile converted(GRect::FromSize(Channel::kTileSize, Channel::kTileSize), rgb, false);
  const auto convert = [&](const ImageTile& tile) {
    constexpr XYZFactors kUnchanged = {32768, 32768, 32768};
    converted.SetBoundsAndRelayout(tile.GetBounds());
    if (space == LabColorSpace::Instance())
      ScaleXYZ(tile, converted, kUnchanged, {kLabConversion.forward, kSRGBConversion.backward});
    else
      MixInks(tile, converted);
    result.WriteTile(converted);
    return true;
  };
  pixels.ProcessTilesConst(bounds, convert);
  return result;
}

void ConvertToSRGB(ImageTileArray& pixels, const platform::SRGBTransform& transform, LProgressScope* progress) {
  if (!transform.ChangesColors()) return;
  constexpr int32_t kBandRows = 4 * Channel::kTileSize;
  const GRect bounds = pixels.GetBounds();
  for (GRect band = bounds; band.top < bounds.bottom; band.top = band.bottom) {
    band.bottom = std::min(band.top + kBandRows, bounds.bottom);
    StScratchImageTile tile(band, pixels.GetColorSpace(), pixels.HasAlpha());
    pixels.ReadTile(tile);
    ParallelRows(band.Height(), band.Width(), [&](int64_t row) {
      const ptrdiff_t offset = row * tile.GetRowBytes();
      transform.Convert(tile.GetPlane(0) + offset, tile.GetPlane(1) + offset, tile.GetPlane(2) + offset,
                        size_t(band.Width()));
    });
    pixels.WriteTile(tile);
    if (progress) progress->SetProgress(double(band.bottom - bounds.top) / bounds.Height());
  }
}

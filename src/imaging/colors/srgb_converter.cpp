#include "imaging/colors/srgb_converter.h"

#include "foundation/parallel.h"
#include "framework/core/progress_scope.h"
#include "imaging/pixels/tiles/scratch_tile.h"

using Tamarind::ImageTile;
using Tamarind::ImageTileArray;

void ConvertToSRGB(ImageTileArray& pixels, const platform::SRGBTransform& transform, LProgressScope* progress) {
  if (!transform.ChangesColors()) return;
  constexpr int32_t kBandRows = 4 * Tamarind::Channel::kTileSize;
  const GRect bounds = pixels.GetBounds();
  for (GRect band = bounds; band.top < bounds.bottom; band.top = band.bottom) {
    band.bottom = std::min(band.top + kBandRows, bounds.bottom);
    Tamarind::StScratchImageTile tile(band, pixels.GetColorSpace(), pixels.HasAlpha());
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

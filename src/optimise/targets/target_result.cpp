/*
 * Writes a result into an RGB image, whichever way it is held: finished pixels are copied, while
 * indexes are turned into colours through their table, tile by tile.
 */
#include "optimise/targets/target_result.h"

#include "imaging/core/image/composite_cache.h"
#include "imaging/core/layers/indexed_layer.h"
#include "imaging/pixels/colors/rgb_color_space.h"

using Tamarind::ImageTileArray;

void TargetResult::CopyTo(ImageTileArray& destination, const GRegion& region, LProgressScope* progress) const {
  if (pixels) {
    // Source and destination both use image coordinates, so each rectangle lands where it was
    // read.
    for (const GRect& rect : region.GetRects()) destination.CopyFrom(*pixels, rect, rect.Origin());
    return;
  }
  const Tamarind::IndexedLayer layer(indexes, {colors.GetColors().begin(), colors.GetColors().end()});
  Tamarind::FillTiles(
      destination, region, [&](Tamarind::ImageTile& tile) { layer.GetTile(tile); }, progress);
}

ImageTileArray MakeTransparentPixels(const GRect& bounds) {
  return ImageTileArray(bounds, Tamarind::RGBColorSpace::Instance(), 0, 0, true);
}

/*
 * Brings a region's pixels into the form a full-colour format stores, rectangle by rectangle:
 * copied when alpha is kept or there is none, else blended over the matte.
 */
#include "optimise/targets/sources/matted_source.h"

#include "optimise/palette/matte_spec.h"

using Tamarind::ImageTileArray;

ImageTileArray MakeMattedSource(const ImageTileArray& source, const GRegion& region, const TargetSettings& settings,
                                LProgressScope* progress) {
  const bool keeps_alpha = GetFormatCapabilities(settings.file_format).transparency && settings.transparency;
  const bool stays_as_it_is = keeps_alpha || source.IsOpaque();
  // Nothing would change here, so the source is handed back without building a second array.
  if (stays_as_it_is && region == GRegion(source.GetBounds())) return source;

  // Spans the region's bounding box, so gaps between its rectangles keep this initial fill.
  ImageTileArray result(region.GetBounds(), source.GetColorSpace(), 255, 0, true);
  for (const GRect& rect : region.GetRects()) {
    if (stays_as_it_is) {
      result.CopyFrom(source, rect, rect.Origin());
    } else {
      MatteOverColor(result, source, rect, settings.no_matte_color ? kWhiteQuad : settings.matte_color, progress);
    }
  }
  return result;
}

// Gives every fully transparent pixel the colour of an opaque one nearby, so that mixing neighbours at the edge of a
// layer finds no colours that nobody has seen.
#pragma once

#include "imaging/pixels/planes/plane_array.h"
#include "imaging/pixels/tiles/image_tile_array.h"

// Works in place, over the whole bounds. Opacity stays as it is.
void SpreadColors(Tamarind::ImageTileArray& image);

// The functions below write the slots that both arrays have, but for the transparency's, and leave the sources as they
// are. They spread within the bounds of what is opaque, and go on beyond them as the edges end. Progress goes to the
// current scope.

// From `threshold` on a pixel is opaque. Without any such pixel the colours are copied; without a transparency that
// meets the destinations nothing is done.
void PrepareColourWithThreshold(const PlaneArray& sources, const PlaneArray& destinations,
                                const CountedBlockRef& transparency, uint8_t threshold);
inline void PrepareColourUnderTransparency(const PlaneArray& sources, const PlaneArray& destinations,
                                           const CountedBlockRef& transparency) {
  PrepareColourWithThreshold(sources, destinations, transparency, 1);
}

// `mask` holds 255 for opaque pixels, and afterwards less the farther the others' colours have come. When `rect` has no
// opaque pixel, it fails with `error_code`; if that is 0, the colours are copied.
void SpreadColourUnderMask(PixelPlane& mask, const PlaneArray& sources, const PlaneArray& destinations,
                           const VRect& rect, int16_t error_code);

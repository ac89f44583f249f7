// The shapes of an image map that follows a layer: one for each patch of pixels that the layer covers. Their
// coordinates name pixels, so that a rectangle's right and bottom are its last column and row.
#pragma once

#include <cstdint>

#include "imaging/pixels/tiles/channel.h"
#include "webdoc/hot_spots/image_map_list.h"

class CImage;
class CLayer;

// What a layer covers inside `bounds`, with its masks and with what its effects cover from `level` up. A layer without
// pixels covers everything that its masks let through; one without an image gives an empty channel.
Tamarind::Channel MakeCoverageChannel(const CLayer& layer, const GRect& bounds, uint8_t level);

// Replaces the shapes by those of the map's layer, in reading order. Tiny rectangles and circles, and those inside
// others, are left out. Without an image, or for a user's map, nothing happens. A missing layer has no circles; for the
// other shapes it is a failure.
void FitToLayer(CImageMap& map, const CImage* image);

// These fit the map first.
CImageMapShapes GetFittedShapes(CImageMap& map, const CImage* image);
CImageMapList MakeImageMaps(CImageMap& map, const CImage* image);  // a user's map for each shape
void AddToSelection(CImageMap& map, const CLayer& layer);          // of the layer's image, which it must have

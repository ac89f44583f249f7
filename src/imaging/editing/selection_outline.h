// The selection as a view draws it: as a region, a mask or an outline, at any zoom. A scaled pixel shows the pixel of
// the image that its top-left corner falls into.
#pragma once

#include <cstddef>
#include <cstdint>

#include "foundation/regions/gregion.h"

namespace Tamarind {

class ChannelBuffer;
class ImageEditor;

// The pixels whose value is above the threshold.
GRegion GetSelectionRegion(const ImageEditor& editor, uint8_t threshold);
GRegion GetScaledSelectionRegion(const ImageEditor& editor, uint8_t threshold, double scale);
// The pixels of `rect` that are at least half selected. Beyond its channel the selection goes on as it ends.
GRegion GetRegionAbove127(const ImageEditor& editor, const GRect& rect);

void FillScaledSelectionMask(const ImageEditor& editor, ChannelBuffer& buffer, double scale);

// One bit for each pixel of the scaled `rect`, the highest first. It is cleared for the outline: pixels that are at
// least half selected and lie beside one that isn't.
void FillSelectionEdgeMask(const ImageEditor& editor, const GRect& rect, float scale, ptrdiff_t row_bytes,
                           uint8_t* bitmap);

}  // namespace Tamarind

#pragma once

#include <cstdint>

#include "imaging/core/pixels/image_tile_array.h"
#include "imaging/geometry/rect_mapping.h"

// Scales a channel as the editor does. `interpolation` is the user's choice: 0 nearest, 1 linear, 3 smoother, 4
// sharper, anything else cubic. With `extend_edges` the channel goes on beyond its edges as it ends, else with the
// value `fill`. Where nothing is left to see, the channel becomes a single grey pixel in the middle.
void TransformPixels(Tamarind::Channel& channel, const RectMapping& mapping, int32_t interpolation, bool extend_edges,
                     uint8_t fill, LProgressScope* progress = nullptr);

// The same for a layer: only the part that can be seen is scaled, and what lies unseen under transparency doesn't bleed
// into its edges. The result may be smaller than the mapped bounds.
void TransformPixels(Tamarind::ImageTileArray& image, const RectMapping& mapping, int32_t interpolation,
                     LProgressScope* progress = nullptr);

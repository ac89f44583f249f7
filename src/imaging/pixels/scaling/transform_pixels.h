#pragma once

#include <cstdint>

#include "imaging/geometry/rect_mapping.h"
#include "imaging/pixels/tiles/channel.h"

class LProgressScope;

// Scales a channel as the editor does. `interpolation` is the user's choice: 0 nearest, 1 linear, 3 smoother, 4
// sharper, anything else cubic. Where nothing is left to see, the channel becomes a single grey pixel in the middle.
void TransformPixels(Tamarind::Channel& channel, const RectMapping& mapping, int32_t interpolation,
                     LProgressScope* progress = nullptr);

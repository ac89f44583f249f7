#pragma once

#include <cstdint>

class CLayer;
class LProgressScope;

namespace Tamarind {
class Channel;
}

// Adds what the effects of a layer cover outside of it to a channel, within its bounds: slices and image maps fit
// themselves to that. Coverage below `threshold` doesn't count. Colours, modes and opacities play no part, not even an
// opacity of 0. Nothing is added unless the layer shows its effects.
void BlendOuterEffects(const CLayer& layer, Tamarind::Channel& channel, uint8_t threshold,
                       LProgressScope* progress = nullptr);

// The binary record in which layered files kept effects before they had descriptors, and still keep them for older
// programs. It knows the shadows, the glows, the bevel and the colour overlay, with fewer settings and smaller sizes.
#pragma once

#include <cstdint>

#include "imaging/core/layers/layer_fx.h"
#include "imaging/pixels/patterns/effects_point.h"
#include "imaging/suites/blend_mode.h"

class SReadStream;
class SWriteStream;

namespace Tamarind {
class ColorSpace;
}

constexpr uint32_t LegacyEffectsLength() { return 396; }

// Every colour is written a second time, converted to the image's colour space.
void WriteLegacyEffects(const CLayerFX& effects, SWriteStream& stream, const Tamarind::ColorSpace& space);

// Both answer the empty set unless an effect is on. A record of another make-up raises an OperationFailedException,
// and a setting outside of its range fails an assertion.
CLayerFX ReadLegacyEffectsFromFile(SReadStream& stream);
// The record of an animation frame, which may hold the gradient and pattern overlays too. The phase of a pattern that
// moves with its layer is taken out of the overlay and put into `phase`; otherwise that becomes 0.
CLayerFX ReadLegacyEffects(SReadStream& stream, EffectsPoint& phase);

void WriteBlendModeKey(SWriteStream& stream, BlendMode mode);
BlendMode ReadBlendModeKey(SReadStream& stream);

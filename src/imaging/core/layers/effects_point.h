// Arithmetic on the points from which effects and fills are laid out.
#pragma once

#include "imaging/core/layers/layer_settings.h"

constexpr EffectsPoint operator-(EffectsPoint a, EffectsPoint b) { return {a.x - b.x, a.y - b.y}; }

// All ten effects, for those who look into a `CLayerFX`.
#pragma once

#include "imaging/core/layers/layer_fx.h"
#include "imaging/core/styles/kinds/bevel_fx.h"
#include "imaging/core/styles/kinds/overlay_fx.h"
#include "imaging/core/styles/kinds/satin_fx.h"
#include "imaging/core/styles/kinds/shadow_glow_fx.h"
#include "imaging/core/styles/kinds/stroke_fx.h"

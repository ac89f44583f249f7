// All ten effects, for those who look into a `CLayerFX`.
#pragma once

#include "imaging/core/layers/layer_fx.h"
#include "imaging/core/styles/bevel_fx.h"
#include "imaging/core/styles/overlay_fx.h"
#include "imaging/core/styles/satin_fx.h"
#include "imaging/core/styles/shadow_glow_fx.h"
#include "imaging/core/styles/stroke_fx.h"

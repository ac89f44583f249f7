// The mask of satin: how much two soft copies of the shape differ that are moved against each other.
#pragma once

#include "imaging/core/styles/kinds/satin_fx.h"
#include "imaging/effects/drawing/effect_passes.h"
#include "imaging/effects/drawing/effect_shape.h"

// The mask is made only as far as the two copies reach; the pass hears nothing if they miss the area.
void RenderSatinMask(const EffectShapeSource& shape, const GRect& area, const SatinFX& satin, CFXProc& pass);

Tamarind::Channel GetSatinMask(const EffectShapeSource& shape, const GRect& area, const SatinFX& satin,
                               LProgressScope* progress);
void ApplySatinMask(const EffectShapeSource& shape, const SatinFX& satin, Tamarind::ImageTile& tile,
                    LProgressScope* progress);

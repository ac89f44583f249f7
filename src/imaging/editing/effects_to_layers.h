#pragma once

#include "imaging/core/image_ids.h"
#include "imaging/core/layers/layer_fx.h"

class CImage;
class LProgressScope;

namespace Tamarind {

// Turns one effect of a layer, or all that are on, into pixel layers and switches it off. What lies outside the layer
// goes beneath it, what lies inside is clipped to it, and what runs across its edge goes above. All parts are drawn
// before anything changes, so a failure or a cancel on the way leaves the image as it was.
//
// The picture stays, but for what layers can't do. A layer no longer hides the parts beneath it where its opacity, fill
// opacity or mode let them through, and what is clipped to it, inner effects included, no longer goes through its mode.
void SplitLayerEffects(CImage& image, LayerID id, EffectIndex effect = EffectIndex::kAll,
                       LProgressScope* progress = nullptr);

}  // namespace Tamarind

/*
 * Registers three kinds of layer extension and takes them away again. Both functions list the same
 * types, so a new one has to go into both.
 */
#include "webdoc/register_webdoc.h"

#include "imaging/core/layers/extension_slot.h"
#include "webdoc/layers/change_propagator.h"
#include "webdoc/layers/layer_image_map.h"
#include "webdoc/layers/layer_slice.h"

void RegisterWebDoc() {
  LayerExtensionSlot<CLayerSlice>::Register();
  LayerExtensionSlot<CLayerImageMap>::Register();
  LayerExtensionSlot<ChangePropagator>::Register();
}

void UnregisterWebDoc() {
  LayerExtensionSlot<CLayerSlice>::Unregister();
  LayerExtensionSlot<CLayerImageMap>::Unregister();
  LayerExtensionSlot<ChangePropagator>::Unregister();
}

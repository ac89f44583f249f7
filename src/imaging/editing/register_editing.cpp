/*
 * Installs one renderer, a static that outlives every caller's use of its address, and registers
 * the image editor before the layer editor.
 */
#include "imaging/editing/register_editing.h"

#include "imaging/editing/image_editor.h"
#include "imaging/editing/layer_editor.h"
#include "imaging/editing/rendering/layer_stack_renderer.h"

void RegisterLayerRenderer() {
  static const LayerStackRenderer renderer;
  SetLayerRenderer(&renderer);
  Tamarind::RegisterImageEditor();
}

void RegisterEditing() {
  RegisterLayerRenderer();
  Tamarind::RegisterLayerEditor();
}

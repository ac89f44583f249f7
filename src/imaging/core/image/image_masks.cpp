// The masks of layers, changed so that the extensions and listeners of the image hear of it.
#include "foundation/exceptions.h"
#include "imaging/core/image/image.h"

using NanoTrellis::ThrowOperationFailedText;
using Tamarind::Channel;

void CImage::AddLayerMask(LayerID id, uint8_t default_color, const GRect& at_least) {
  CLayer& layer = GetLayerByID(id);
  // The check comes before any change, so a failure leaves the mask as it was and nobody is told.
  if (layer.HasLayerMask())
    ThrowOperationFailedText("$$$/Err/Tamarind/CImage/AlreadyHasLayerMask=The layer already has a layer mask.");
  layer.CreateLayerMask(default_color, at_least);
  // Extensions hear of the mask before the listeners do, so a listener that asks an extension
  // finds it up to date.
  for (const auto& extension : extensions_) extension->ImageDidAddLayerMask(layer);
  // The message carries a pointer to this call's own parameter, so a listener must copy the ID if
  // it needs it later.
  BroadcastMessageNoThrow(kLayerMaskChangedMessage, &id);
}

// An existing mask is no error here, unlike in AddLayerMask, and the extensions hear of a change
// instead of an addition.
void CImage::SetLayerMask(LayerID id, const Channel& mask) {
  CLayer& layer = GetLayerByID(id);
  layer.SetLayerMask(mask);
  for (const auto& extension : extensions_) extension->ImageDidChangeLayerMask(layer);
  BroadcastMessageNoThrow(kLayerMaskChangedMessage, &id);
}

void CImage::DeleteLayerMask(LayerID id) {
  if (!HasLayerMask(id))
    ThrowOperationFailedText("$$$/Err/Tamarind/CImage/NoLayerMask=The layer does not have a layer mask.");
  GetLayerByID(id).DeleteLayerMask();
  BroadcastMessageNoThrow(kLayerMaskChangedMessage, &id);
}

void CImage::DeleteVectorMask(LayerID id) {
  if (!HasVectorMask(id))
    ThrowOperationFailedText("$$$/Err/Tamarind/CImage/NoVectorMask=The layer does not have a vector mask.");
  GetLayerByID(id).DeleteVectorMask();
  // Both kinds of mask share this message, so a listener has to look at the layer to learn which
  // one changed.
  BroadcastMessageNoThrow(kLayerMaskChangedMessage, &id);
}

Channel CImage::GetLayerMask(const GRect& area, LayerID id) const {
  Channel mask = GetLayerByID(id).GetLayerMask();
  mask.SetBounds(area);
  return mask;
}

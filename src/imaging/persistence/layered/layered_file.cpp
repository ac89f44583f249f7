/*
 * Finds the lone indexed layer that covers the whole image, the one case for writing a palette.
 */
#include "imaging/persistence/layered/layered_file.h"

#include "imaging/core/image/image.h"

namespace Tamarind {

const IndexedLayer* GetSoleIndexedLayer(const CImage& image) {
  if (image.GetLayerCount() != 1 || !image.GetLayer(0).GetBounds().Contains(image.GetBounds())) return nullptr;
  return dynamic_cast<const IndexedLayer*>(&image.GetLayer(0));
}

}  // namespace Tamarind

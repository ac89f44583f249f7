#include "imaging/colour/color_space_registry.h"

#include "foundation/exceptions.h"
#include "imaging/core/pixels/rgb_color_space.h"

namespace Tamarind {

const ColorSpace* GetColorSpaceForMode(ImageMode mode, int depth) {
  const bool runs_as_rgb = mode == ImageMode::kRGB || mode == ImageMode::kIndexed || mode == ImageMode::kGrayscale;
  if (!runs_as_rgb || (depth != 8 && depth != 16 && depth != 32)) {
    NanoTrellis::ThrowOperationFailedText(
        "$$$/Err/Coppice/VandelFormat/BadColorMode=This file contains an unsupported color mode.");
  }
  return RGBColorSpace::Instance();
}

}  // namespace Tamarind

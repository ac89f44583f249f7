#pragma once

#include "imaging/core/pixels/color_space.h"

namespace Tamarind {

// The colour space in which a document of this image mode and bit depth is worked on. Indexed and greyscale documents
// run as RGB, greater depths with 8 bits. Throws an OperationFailedException for modes that layered images don't have.
const ColorSpace* GetColorSpaceForMode(ImageMode mode, int depth);

}  // namespace Tamarind

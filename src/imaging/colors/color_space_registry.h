// Which colour space serves the documents of an image mode and bit depth. The registry starts empty, and the library's
// start-up fills it; it doesn't own the spaces. Any thread may call.
#pragma once

#include "imaging/pixels/colors/color_space.h"

namespace Tamarind {

void RegisterColorSpace(ImageMode mode, int depth, const ColorSpace* space);    // replaces another
void UnregisterColorSpace(ImageMode mode, int depth, const ColorSpace* space);  // leaves another

// Registrations are counted for each pair of mode and space: the first to add registers it for 8 bits, the last to
// remove takes it back.
void AddModeRegistration(ImageMode mode, const ColorSpace* space);
void RemoveModeRegistration(ImageMode mode, const ColorSpace* space);

// Without a space of their own, documents of 16 and 32 bits run with 8, and greyscale ones as RGB. Throws an
// OperationFailedException when there is none even so.
const ColorSpace* GetColorSpaceForMode(ImageMode mode, int depth);

}  // namespace Tamarind

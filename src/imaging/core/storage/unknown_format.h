#pragma once

#include "foundation/exceptions.h"

// What every reader of a part of a layered file says about bytes that it can't make sense of.
[[noreturn]] inline void ThrowUnknownLayeredFormat() {
  NanoTrellis::ThrowOperationFailedText(
      "$$$/Err/Coppice/VandelFormat/UnknownFormat=This file is in an unknown format.");
}

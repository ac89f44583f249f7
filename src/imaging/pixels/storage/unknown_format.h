#pragma once

#include "foundation/exceptions.h"

// What every reader of a part of a layered file says about bytes that it can't make sense of.
[[noreturn]] inline void ThrowUnknownLayeredFormat() {
  NanoTrellis::ThrowOperationFailedText(
      "$$$/Err/Coppice/VandelFormat/UnknownFormat=This file is in an unknown format.");
}

// What readers say when the bytes show that it is no layered file at all.
[[noreturn]] inline void ThrowBadVandelType() {
  NanoTrellis::ThrowOperationFailedText(
      "$$$/Err/Coppice/VandelFormat/BadVandelType=This is an unrecognized Vandel file type.");
}

#pragma once

#include "foundation/exceptions.h"

// Gives the pointer, or what acts as one, back; a null one raises NanoTrellis::NullPointerException.
template <class Pointer>
Pointer ThrowIfNull(Pointer pointer) {
  if (!pointer) NanoTrellis::ThrowNullPointerException();
  return pointer;
}

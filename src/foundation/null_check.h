#pragma once

#include "foundation/exceptions.h"

// Gives the pointer back; a null one raises NanoTrellis::NullPointerException.
template <class T>
T* ThrowIfNull(T* pointer) {
  if (!pointer) NanoTrellis::ThrowNullPointerException();
  return pointer;
}

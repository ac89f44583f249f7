#pragma once

#include "foundation/exceptions.h"

// XMP that can't be read, or a change that doesn't fit the property. The message says which.
class XmpError : public NanoTrellis::OperationFailedException {
 public:
  explicit XmpError(NanoTrellis::StringKey message) : OperationFailedException(std::move(message)) {}
};

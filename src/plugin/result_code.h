#pragma once

#include <cstdint>

#include "foundation/exceptions.h"

// Ends a call with a result that the editor has a meaning for and explains by itself.
class ResultCodeException : public NanoTrellis::SilentException {
 public:
  explicit ResultCodeException(int16_t code) : code_(code) {}

  int16_t GetCode() const { return code_; }

 private:
  int16_t code_;
};

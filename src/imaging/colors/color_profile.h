#pragma once

#include <cstdint>

#include "foundation/exceptions.h"
#include "foundation/streams/read_stream.h"
#include "foundation/text/four_char_code.h"
#include "platform/colors/color_engine.h"

// A failure of the colour engine. Its message shows the engine's status as a number.
class CQRVException : public NanoTrellis::OperationFailedException {
 public:
  static constexpr uint32_t kBadProfile = FourCC("bPro");

  explicit CQRVException(uint32_t status);
};

// Reads an ICC profile, which begins with its length, and leaves the stream behind it. Bytes of which the engine makes
// no RGB profile raise a CQRVException.
platform::ColorProfile ReadICC(SReadStream& stream);

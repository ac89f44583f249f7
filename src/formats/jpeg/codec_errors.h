#pragma once

#include "formats/jpeg/codec/jpeg_codec.h"
#include "foundation/exceptions.h"

// Does the work of the codec, and passes its failures on as ours.
template <class Work>
void WithCodecErrors(const Work& work) {
  try {
    work();
  } catch (const JpegError&) {
    NanoTrellis::ThrowOperationFailedText(
        "$$$/Err/Pimlet/JPEGFormat/JPEGCompressionError=A compression error occurred.");
  }
}

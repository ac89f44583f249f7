/*
 * Fails an assertion in both calls, as no bytes are kept.
 */
#include "foundation/streams/counting_port.h"

#include "foundation/exceptions.h"

void CountingPort::SetLength(uint64_t) { NanoTrellis::ThrowAssertionFailed(); }

void CountingPort::ReadAt(uint64_t, std::span<uint8_t>) { NanoTrellis::ThrowAssertionFailed(); }

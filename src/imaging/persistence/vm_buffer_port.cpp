/*
 * Reads past the end throw, while writes past it first grow the buffer, so a gap between the old
 * end and the offset holds zeros.
 */
#include "imaging/persistence/vm_buffer_port.h"

#include "foundation/file_exceptions.h"

void VMBufferPort::ReadAt(uint64_t offset, std::span<uint8_t> destination) {
  if (offset > GetLength() || destination.size() > GetLength() - offset) throw ReadOffEndException();
  buffer_.CopyRange(offset, destination);
}

void VMBufferPort::WriteAt(uint64_t offset, std::span<const uint8_t> source) {
  if (offset + source.size() > GetLength()) SetLength(offset + source.size());
  buffer_.WriteBytes(offset, source);
}

/*
 * Reads half as many bytes at half the offset and puts a zero beside each.
 */
#include "foundation/markup/unicode_read_port.h"

#include <vector>

#include "foundation/exceptions.h"

namespace Trellis {

void UnicodeReadPort::ReadAt(uint64_t offset, std::span<uint8_t> destination) {
  NanoTrellis::Require(offset % 2 == 0 && destination.size() % 2 == 0);
  std::vector<uint8_t> bytes(destination.size() / 2);
  inner_->ReadAt(offset / 2, bytes);
  // Byte 0x41 becomes 00 41 for kToHighHalf and 41 00 for kSameValue.
  const size_t used_half = widening_ == Widening::kToHighHalf;
  for (size_t i = 0; i < bytes.size(); ++i) {
    destination[2 * i + used_half] = bytes[i];
    destination[2 * i + 1 - used_half] = 0;
  }
}

}  // namespace Trellis

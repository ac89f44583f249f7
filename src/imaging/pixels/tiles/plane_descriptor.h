// Hands channel buffers to procedures that take plain records.
#pragma once

#include <cstddef>
#include <cstdint>

namespace Tamarind {

class ChannelBuffer;

struct PlaneDescriptor {
  uint8_t* base = nullptr;
  ptrdiff_t row_bytes = 0;
  bool is_present = false;
};

// For reading: a constant buffer stays known as such, and one without memory isn't present. `is_up_to_date` says that
// the memory needn't be written out first.
void FillPlaneFromBuffer(PlaneDescriptor& plane, ChannelBuffer& buffer, bool is_up_to_date = false);
// For writing: afterwards the buffer isn't constant.
void FillSecondPlaneFromBuffer(PlaneDescriptor& plane, ChannelBuffer& buffer, bool is_up_to_date = false);

// The arguments of a procedure from one plane to another, in their second version.
struct KindTwoRecord {
  int32_t kind = 0;
  const PlaneDescriptor* source = nullptr;
  const PlaneDescriptor* destination = nullptr;
  uint8_t opacity = 0;
  uint8_t flags[2] = {};

  void SetFirstFlag(uint8_t value) { flags[0] = value; }
  void SetSecondFlag(uint8_t value) { flags[1] = value; }
};

inline KindTwoRecord InitKindTwoRecord(const PlaneDescriptor* source, const PlaneDescriptor* destination) {
  return {2, source, destination, 255};
}

}  // namespace Tamarind

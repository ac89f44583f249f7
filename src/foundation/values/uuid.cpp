#include "foundation/values/uuid.h"

#include <algorithm>
#include <charconv>

#include "foundation/byte_order.h"

namespace {

constexpr std::string_view kForm = "xxxxxxxx-xxxx-xxxx-xxxx-xxxxxxxxxxxx";

}  // namespace

std::string UUIDToString(const UUID& id) {
  std::string text(kForm);
  size_t digit = 0;
  std::array<uint8_t, 16> bytes = UUIDToBytes(id);
  for (char& character : text) {
    if (character == '-') continue;
    character = "0123456789abcdef"[bytes[digit / 2] >> (digit % 2 ? 0 : 4) & 15];
    ++digit;
  }
  return text;
}

UUID UUIDFromString(std::string_view text) {
  if (text.size() < kForm.size()) return {};
  std::array<uint8_t, 16> bytes{};
  size_t digit = 0;
  for (size_t i = 0; i < kForm.size(); ++i) {
    if (kForm[i] == '-') {
      if (text[i] != '-') return {};
      continue;
    }
    uint8_t value = 0;
    if (std::from_chars(&text[i], &text[i] + 1, value, 16).ptr == &text[i]) return {};
    bytes[digit / 2] = uint8_t(bytes[digit / 2] << 4 | value);
    ++digit;
  }
  return UUIDFromBytes(bytes);
}

std::array<uint8_t, 16> UUIDToBytes(const UUID& id) {
  std::array<uint8_t, 16> bytes;
  StoreBig(&bytes[0], id.time_low);
  StoreBig(&bytes[4], id.time_mid);
  StoreBig(&bytes[6], id.time_high_and_version);
  std::copy(id.clock_and_node.begin(), id.clock_and_node.end(), &bytes[8]);
  return bytes;
}

UUID UUIDFromBytes(const std::array<uint8_t, 16>& bytes) {
  UUID id{LoadBig<uint32_t>(&bytes[0]), LoadBig<uint16_t>(&bytes[4]), LoadBig<uint16_t>(&bytes[6]), {}};
  std::copy_n(&bytes[8], 8, id.clock_and_node.begin());
  return id;
}

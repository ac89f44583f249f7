/*
 * Converts identifiers between fields, 16 bytes and text. The text functions go through the byte
 * form, so the field layout is known only to UUIDToBytes and UUIDFromBytes.
 */
#include "foundation/values/uuid.h"

#include <algorithm>
#include <charconv>

#include "foundation/byte_order.h"
#include "foundation/text/hex_digits.h"

std::string UUIDToString(const UUID& id) {
  std::string text;
  for (const uint8_t byte : UUIDToBytes(id)) AppendHexByte(text, byte, HexLetters::kLower);
  // Places count in the finished text, so the hyphens must go in from left to right.
  for (const size_t place : {8, 13, 18, 23}) text.insert(place, 1, '-');
  return text;
}

UUID UUIDFromString(std::string_view text) {
  struct Field {
    size_t bytes;
    bool after_hyphen = false;
  };
  // The sizes add up to the 16 bytes of the array, which the writes below rely on.
  constexpr Field kFields[] = {{4}, {2, true}, {2, true}, {1, true}, {1}, {1, true}, {1}, {1}, {1}, {1}, {1}};
  std::array<uint8_t, 16> bytes{};
  auto byte = bytes.begin();
  for (const Field& field : kFields) {
    if (field.after_hyphen) {
      if (!text.starts_with('-')) return {};
      text.remove_prefix(1);
    }
    uint32_t value = 0;
    // At most two digits a byte, or fields without a hyphen between them would run together.
    const char* limit = text.data() + std::min(text.size(), 2 * field.bytes);
    const auto [end, error] = std::from_chars(text.data(), limit, value, 16);
    // A field needs at least one digit; a shorter one, such as "ab" before a hyphen, reads as
    // 0xab.
    if (error != std::errc{}) return {};
    text.remove_prefix(size_t(end - text.data()));
    for (size_t left = field.bytes; left > 0; --left) *byte++ = uint8_t(value >> 8 * (left - 1));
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

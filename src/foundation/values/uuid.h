#pragma once

#include <array>
#include <compare>
#include <cstdint>
#include <string>
#include <string_view>

// A universally unique identifier (RFC 4122). The default is the nil identifier, which stands for "none yet".
struct UUID {
  uint32_t time_low = 0;
  uint16_t time_mid = 0;
  uint16_t time_high_and_version = 0;
  std::array<uint8_t, 8> clock_and_node{};

  bool IsNil() const { return *this == UUID(); }

  friend constexpr auto operator<=>(const UUID&, const UUID&) = default;
};

// "6ba7b810-9dad-11d1-80b4-00c04fd430c8"
std::string UUIDToString(const UUID& id);

// Reads the first 36 characters, in either letter case; a field may lack its leading zeros. A text of another form
// gives the nil identifier.
UUID UUIDFromString(std::string_view text);

// The 16 bytes in network order, as they are stored and hashed.
std::array<uint8_t, 16> UUIDToBytes(const UUID& id);
UUID UUIDFromBytes(const std::array<uint8_t, 16>& bytes);

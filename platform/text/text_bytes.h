// The same memory seen as a narrow text or as bytes.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

namespace platform {

inline constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";  // which some editors put before UTF-8

inline std::span<const uint8_t> AsBytes(std::string_view text) {
  return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}

inline std::string_view AsText(std::span<const uint8_t> bytes) {
  return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

}  // namespace platform

#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

// Bytes as text (RFC 4648). Reading passes over blanks and padding, and gives nothing for any other foreign character.
std::string EncodeBase64(std::span<const uint8_t> bytes);
std::optional<std::vector<uint8_t>> DecodeBase64(std::string_view text);

}  // namespace platform

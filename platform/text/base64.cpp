#include "platform/text/base64.h"

#include <algorithm>

namespace platform {

namespace {

constexpr std::string_view kBase64Digits = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

}  // namespace

std::string EncodeBase64(std::span<const uint8_t> bytes) {
  std::string text;
  for (size_t i = 0; i < bytes.size(); i += 3) {
    const size_t count = std::min<size_t>(3, bytes.size() - i);
    uint32_t group = 0;
    for (size_t k = 0; k < 3; ++k) group = group << 8 | (k < count ? bytes[i + k] : 0);
    for (size_t k = 0; k < 4; ++k) text += k <= count ? kBase64Digits[group >> (18 - 6 * k) & 63] : '=';
  }
  return text;
}

std::optional<std::vector<uint8_t>> DecodeBase64(std::string_view text) {
  constexpr std::string_view kFillers = "= \t\r\n";
  std::vector<uint8_t> bytes;
  uint32_t group = 0;
  int bits = 0;
  for (char character : text) {
    if (kFillers.find(character) != kFillers.npos) continue;
    const size_t digit = kBase64Digits.find(character);
    if (digit == kBase64Digits.npos) return std::nullopt;
    group = group << 6 | uint32_t(digit);
    bits += 6;
    if (bits < 8) continue;
    bits -= 8;
    bytes.push_back(uint8_t(group >> bits));
  }
  return bytes;
}

}  // namespace platform

// Numbers and texts in big-endian byte order, the order of everything that the editor stores.
#pragma once

#include <bit>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "host/failure.h"
#include "host/utf16.h"

using Bytes = std::vector<uint8_t>;

class BigEndianWriter {
 public:
  void Put8(uint8_t value) { bytes_.push_back(value); }
  void Put16(uint16_t value) { PutNumber(value, 2); }
  void Put32(uint32_t value) { PutNumber(value, 4); }
  void PutDouble(double value) { PutNumber(std::bit_cast<uint64_t>(value), 8); }
  void PutBytes(std::span<const uint8_t> bytes) { bytes_.insert(bytes_.end(), bytes.begin(), bytes.end()); }
  void PutText(std::string_view text) { bytes_.insert(bytes_.end(), text.begin(), text.end()); }

  // The number of UTF-16 units, then the units.
  void PutUTF16(std::u16string_view units) {
    Put32(uint32_t(units.size()));
    for (char16_t unit : units) Put16(unit);
  }
  void PutUTF16(std::string_view text) { PutUTF16(ToUTF16(text)); }

  Bytes Take() { return std::move(bytes_); }

 private:
  void PutNumber(uint64_t value, int size) {
    for (int shift = 8 * (size - 1); shift >= 0; shift -= 8) bytes_.push_back(uint8_t(value >> shift));
  }

  Bytes bytes_;
};

// Throws a Failure when the data ends early.
class BigEndianReader {
 public:
  explicit BigEndianReader(std::span<const uint8_t> bytes) : rest_(bytes) {}

  bool AtEnd() const { return rest_.empty(); }
  uint8_t Get8() { return uint8_t(GetNumber(1)); }
  uint16_t Get16() { return uint16_t(GetNumber(2)); }
  uint32_t Get32() { return uint32_t(GetNumber(4)); }
  double GetDouble() { return std::bit_cast<double>(GetNumber(8)); }

  std::span<const uint8_t> GetBytes(size_t count) {
    if (count > rest_.size()) throw Failure("the data ends early");
    const std::span<const uint8_t> bytes = rest_.first(count);
    rest_ = rest_.subspan(count);
    return bytes;
  }

  std::span<const uint8_t> GetRest() { return GetBytes(rest_.size()); }

  std::string GetText(size_t count) {
    const std::span<const uint8_t> bytes = GetBytes(count);
    return std::string(bytes.begin(), bytes.end());
  }

  std::u16string GetUTF16() {
    const size_t count = Get32();
    BigEndianReader units(GetBytes(count * 2));
    std::u16string text(count, u'\0');
    for (char16_t& unit : text) unit = units.Get16();
    return text;
  }

 private:
  uint64_t GetNumber(int size) {
    uint64_t value = 0;
    for (uint8_t byte : GetBytes(size_t(size))) value = value << 8 | byte;
    return value;
  }

  std::span<const uint8_t> rest_;
};

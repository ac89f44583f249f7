#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

// A filter's mapping of levels, all 0 at first. Its serial number tells whether it has changed since somebody derived
// something from it.
class LookupTable {
 public:
  explicit LookupTable(bool has_wide_table = false);

  const std::array<uint8_t, 256>& GetTable() const { return table_; }
  std::span<const uint16_t> GetWideTable() const { return wide_table_; }  // a curve for 16 bits, or empty
  uint32_t GetSerial() const { return serial_; }

  void FillRange(int32_t first, int32_t last, uint8_t value);  // both included, as far as there are levels
  void MakeThreshold(int32_t level);                           // 0 below it, else 255
  void Invert();

 private:
  void DidChange();

  uint32_t serial_ = 0;
  std::array<uint8_t, 256> table_{};
  std::vector<uint16_t> wide_table_;
};

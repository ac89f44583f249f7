#include "imaging/pixels/planes/lookup_table.h"

#include <algorithm>
#include <atomic>

#include "imaging/suites/sample_math.h"

namespace {

constexpr size_t kWideEntries = 4097;  // one for every eighth level
constinit std::atomic<uint32_t> next_serial = 2;

}  // namespace

LookupTable::LookupTable(bool has_wide_table) : wide_table_(has_wide_table ? kWideEntries : 0) { DidChange(); }

void LookupTable::FillRange(int32_t first, int32_t last, uint8_t value) {
  for (int32_t level = std::max(first, 0); level <= std::min(last, kFull8); ++level) table_[size_t(level)] = value;
  DidChange();
}

void LookupTable::MakeThreshold(int32_t level) {
  FillRange(0, kFull8, 0);
  FillRange(level, kFull8, kFull8);
}

void LookupTable::Invert() {
  for (uint8_t& value : table_) value = uint8_t(kFull8 - value);
  DidChange();
}

void LookupTable::DidChange() {
  serial_ = next_serial++;
  for (size_t i = 0; i < wide_table_.size(); ++i) wide_table_[i] = Sample8To16(table_[Sample16To8(uint16_t(8 * i))]);
}

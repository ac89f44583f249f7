#include "metadata/exif/exif_binary.h"

#include <algorithm>

#include "foundation/byte_order.h"
#include "metadata/exif/exif_field.h"
#include "platform/text/base64.h"

namespace {

constexpr std::string_view kBase64Mark = "base64,";

void SwapNumbers(std::span<uint8_t> bytes, size_t number_size) {
  for (; bytes.size() >= number_size; bytes = bytes.subspan(number_size))
    std::ranges::reverse(bytes.first(number_size));
}

}  // namespace

std::string MakeBinaryText(std::span<const uint8_t> bytes) {
  if (std::ranges::any_of(bytes, [](uint8_t byte) { return byte > 9; }))
    return std::string(kBase64Mark) + platform::EncodeBase64(bytes);
  std::string digits;
  for (uint8_t byte : bytes) digits += char('0' + byte);
  return digits;
}

std::optional<std::vector<uint8_t>> DecodeBase64Text(std::string_view text) {
  if (!text.starts_with(kBase64Mark)) return std::nullopt;
  return platform::DecodeBase64(text.substr(kBase64Mark.size()));
}

// Each record begins with its numbers of columns and rows. Device settings go on with UTF-16 texts, a colour filter
// pattern with a byte a cell, and the two response tables with the columns' names and then a fraction a cell.
void SwapRecordOrder(uint16_t tag, std::span<uint8_t> record, std::endian order) {
  constexpr size_t kHeadSize = 4, kFractionSize = 8;
  if (record.size() < kHeadSize) return;
  if (tag == kDeviceSettingsTag) return SwapNumbers(record, sizeof(char16_t));

  const auto load = order == std::endian::big ? LoadBig<uint16_t> : LoadLittle<uint16_t>;
  const uint64_t cells = uint64_t{load(&record[0])} * load(&record[2]), body_size = record.size() - kHeadSize;
  if (tag == kCFAPatternTag ? cells != body_size : cells * kFractionSize > body_size) return;
  SwapNumbers(record.first(kHeadSize), sizeof(uint16_t));
  if (tag != kCFAPatternTag) SwapNumbers(record.last(cells * kFractionSize), sizeof(uint32_t));
}

#include "host/documents/exif_orientation.h"

#include <algorithm>
#include <cstring>

namespace {

// A TIFF block: numbers in the byte order that its first letters name, 0 where it ends.
class TIFFBlock {
 public:
  explicit TIFFBlock(std::span<const uint8_t> bytes)
      : bytes_(bytes), little_endian_(!bytes.empty() && bytes[0] == 'I') {}

  uint32_t Get(size_t offset, size_t size) const {
    if (offset + size > bytes_.size()) return 0;
    uint32_t value = 0;
    for (size_t i = 0; i < size; ++i) value = value << 8 | bytes_[offset + (little_endian_ ? size - 1 - i : i)];
    return value;
  }

 private:
  std::span<const uint8_t> bytes_;
  bool little_endian_;
};

}  // namespace

int ReadExifOrientation(std::span<const uint8_t> marker) {
  constexpr char kHeader[] = {'E', 'x', 'i', 'f', 0, 0};
  constexpr uint32_t kOrientationTag = 0x112;
  constexpr size_t kEntrySize = 12;
  if (marker.size() < sizeof kHeader || std::memcmp(marker.data(), kHeader, sizeof kHeader) != 0) return 0;
  const TIFFBlock tiff(marker.subspan(sizeof kHeader));
  const size_t directory = tiff.Get(4, 4);
  const size_t count = tiff.Get(directory, 2);
  for (size_t i = 0; i < count; ++i) {
    const size_t entry = directory + 2 + i * kEntrySize;
    if (tiff.Get(entry, 2) != kOrientationTag) continue;
    const uint32_t value = tiff.Get(entry + 8, 2);
    return value <= 8 ? int(value) : 0;
  }
  return 0;
}

Picture Reorient(Picture stored, int orientation) {
  if (orientation <= kUprightOrientation) return stored;
  const bool on_its_side = orientation >= 5;
  const bool mirrored_columns = orientation == 2 || orientation == 3 || orientation == 7 || orientation == 8;
  const bool mirrored_rows = orientation == 3 || orientation == 4 || orientation == 6 || orientation == 7;
  Picture seen(on_its_side ? stored.height : stored.width, on_its_side ? stored.width : stored.height);
  for (int y = 0; y < seen.height; ++y) {
    uint8_t* out = seen.Row(y);
    for (int x = 0; x < seen.width; ++x, out += 4) {
      int column = on_its_side ? y : x;
      int row = on_its_side ? x : y;
      if (mirrored_columns) column = stored.width - 1 - column;
      if (mirrored_rows) row = stored.height - 1 - row;
      std::memcpy(out, stored.Row(row) + size_t(column) * 4, 4);
    }
  }
  seen.profile = std::move(stored.profile);
  seen.resolution = stored.resolution;
  return seen;
}

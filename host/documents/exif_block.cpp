#include "host/documents/exif_block.h"

#include <algorithm>
#include <cstring>
#include <tuple>

#include "host/utf16.h"
#include "platform/text/code_units.h"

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

  // The text of the directory entry at `entry`; empty for none. Up to four bytes stand in the entry itself.
  std::string GetText(size_t entry) const {
    const size_t length = entry == 0 ? 0 : Get(entry + 4, 4), offset = length <= 4 ? entry + 8 : Get(entry + 8, 4);
    if (offset + length > bytes_.size()) return {};
    return MakePictureText({reinterpret_cast<const char*>(bytes_.data()) + offset, length});
  }

 private:
  std::span<const uint8_t> bytes_;
  bool little_endian_;
};

}  // namespace

ExifNotes ReadExifNotes(std::span<const uint8_t> block) {
  constexpr uint32_t kDescription = 0x10E, kOrientation = 0x112, kArtist = 0x13B, kCopyright = 0x8298;
  constexpr size_t kEntrySize = 12;
  const TIFFBlock tiff(block);
  const size_t directory = tiff.Get(4, 4);
  ExifNotes notes;
  size_t caption = 0, author = 0, copyright = 0;  // entries: thousands may name the same long text
  for (size_t i = 0, count = tiff.Get(directory, 2); i < count; ++i) {
    const size_t entry = directory + 2 + i * kEntrySize;
    const uint32_t tag = tiff.Get(entry, 2), number = tiff.Get(entry + 8, 2);
    if (tag == kOrientation && number >= 1 && number <= 8) notes.orientation = int(number);
    if (tag == kDescription) caption = entry;
    if (tag == kArtist) author = entry;
    if (tag == kCopyright) copyright = entry;
  }
  notes.texts = {tiff.GetText(caption), tiff.GetText(author), tiff.GetText(copyright)};
  return notes;
}

std::string MakePictureText(std::string_view stored) {
  constexpr char kBlanks[] = " \t\r\n";
  stored = stored.substr(0, stored.find('\0'));
  stored.remove_prefix(std::min(stored.size(), stored.find_first_not_of(kBlanks)));
  stored = stored.substr(0, stored.find_last_not_of(kBlanks) + 1);
  if (stored.empty() || ToUTF8(ToUTF16(stored)) == stored) return std::string(stored);
  std::string text;
  for (char byte : stored) platform::AppendCharacter(text, platform::DecodeWindowsLatin(uint8_t(byte)));
  return text;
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
  std::tie(stored.width, stored.height) = std::pair(seen.width, seen.height);
  stored.rgba = std::move(seen.rgba);
  return stored;
}

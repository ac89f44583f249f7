/*
 * Lays fields out as EXIF bytes, either a whole block with its header or one directory alone. The
 * writer first works out which directories are needed, then builds them from the top down: one
 * that another points to is made in full while its parent is laid out, and its bytes join the
 * parent's data. This works because the number of entries tells where that data starts. The fields
 * are viewed, not copied, so they must outlive the writer.
 */
#include "metadata/exif/exif_writer.h"

#include <algorithm>
#include <charconv>
#include <iterator>
#include <map>
#include <optional>
#include <set>

#include "foundation/byte_order.h"
#include "foundation/rounding.h"
#include "foundation/text/native_text.h"
#include "metadata/exif/exif_binary.h"
#include "platform/text/ascii.h"

namespace {

using Bytes = std::vector<uint8_t>;

// Two bytes for the order mark, two for the number 42 and four for the offset of the first
// directory.
constexpr uint32_t kHeaderSize = 8;

void AppendText(Bytes& bytes, std::string_view text) { bytes.insert(bytes.end(), text.begin(), text.end()); }
void AppendBytes(Bytes& bytes, const Bytes& more) { bytes.insert(bytes.end(), more.begin(), more.end()); }

// Takes a number from the front of the text; 0 when there is none.
template <class Number = int64_t>
Number TakeNumber(std::string_view& text) {
  // from_chars takes no leading spaces, so they are skipped here. The view then moves past the
  // number: "72/1" gives 72 and leaves "/1".
  text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
  Number number = 0;
  const char* end = std::from_chars(text.data(), text.data() + text.size(), number).ptr;
  text.remove_prefix(size_t(end - text.data()));
  return number;
}

bool IsBlank(char character) { return std::string_view(" \t\r\n").find(character) != std::string_view::npos; }

void AppendDigits(Bytes& bytes, std::string_view text) {
  // A digit is stored as its value and another character as its code, so "1230" becomes the bytes
  // 1, 2, 3, 0.
  for (char character : text) bytes.push_back(uint8_t(platform::IsASCIIDigit(character) ? character - '0' : character));
}

// Readers expect the low byte first here, whatever the order of the block.
void AppendComment(Bytes& bytes, std::string_view text) {
  // The explicit length keeps the closing zero, which belongs to the eight bytes of the code.
  AppendText(bytes, std::string_view("UNICODE\0", 8));
  for (char16_t unit : NativeToWString(text)) {
    bytes.push_back(uint8_t(unit));
    bytes.push_back(uint8_t(unit >> 8));
  }
}

// The directory with the entry that leads to another one.
ExifDirectory GetParent(ExifDirectory directory) {
  return directory == ExifDirectory::kInteroperability ? ExifDirectory::kCamera : ExifDirectory::kImage;
}

class BlockWriter {
 public:
  BlockWriter(std::span<const ExifField> fields, std::endian order, std::initializer_list<ExifDirectory> wanted = {})
      : fields_(fields), order_(order), directories_(wanted) {
    for (const ExifField& field : fields) directories_.insert(field.directory);
    // The entry that leads to this directory stands in the camera's, so without that one nothing
    // would point to it.
    if (directories_.contains(ExifDirectory::kInteroperability)) directories_.insert(ExifDirectory::kCamera);
    // GetParent gives kImage as its own parent; left in the set, it would make MakeDirectory call
    // itself without end.
    directories_.erase(ExifDirectory::kImage);
  }

  // There is no header in front, so offsets count from the directory's own first byte.
  Bytes WriteAlone(ExifDirectory directory) const { return MakeDirectory(directory, 0); }

  Bytes Write() const {
    Bytes block;
    AppendText(block, order_ == std::endian::little ? "II" : "MM");
    Append<uint16_t>(block, 42);
    Append(block, kHeaderSize);
    AppendBytes(block, MakeDirectory(ExifDirectory::kImage, kHeaderSize));
    return block;
  }

 private:
  // The type of the argument sets how many bytes are written, which is why callers cast or name
  // it.
  template <class Whole>
  void Append(Bytes& bytes, Whole number) const {
    uint8_t stored[sizeof number];
    order_ == std::endian::little ? StoreLittle(stored, number) : StoreBig(stored, number);
    bytes.insert(bytes.end(), std::begin(stored), std::end(stored));
  }

  // The entries in the order of their tags, as the format wants it. Those without a field lead to a directory.
  std::map<uint16_t, const ExifField*> CollectEntries(ExifDirectory directory) const {
    std::map<uint16_t, const ExifField*> entries;
    // emplace keeps the first field of a tag and ignores later ones, which FitToJPEG relies on.
    // Types without a size are left out, as MakeDirectory divides by the size.
    for (const ExifField& field : fields_)
      if (field.directory == directory && GetExifTypeSize(field.GetType()) > 0)
        entries.emplace(field.tag->number, &field);
    for (ExifDirectory other : directories_)
      if (GetParent(other) == directory) entries.emplace(uint16_t(other), nullptr);
    return entries;
  }

  // A directory that starts `offset` bytes into the block, then what doesn't fit into its entries. All of it begins at
  // even offsets.
  Bytes MakeDirectory(ExifDirectory directory, size_t offset) const {
    const auto entries = CollectEntries(directory);
    // Two bytes for the count, then the entries, then four for the next offset: three entries at
    // offset 8 put the data at 50.
    const size_t data_offset = offset + 2 + entries.size() * kExifEntrySize + 4;
    Bytes bytes, data;
    Append(bytes, uint16_t(entries.size()));
    for (const auto& [tag, field] : entries) {
      const ExifType type = field ? field->GetType() : ExifType::kLong;
      // The other directory is told the offset that its bytes will get. The same sum is stored in
      // the entry below, so nothing may be added to the data in between.
      Bytes value = field ? PackTexts(*field) : MakeDirectory(ExifDirectory(tag), data_offset + data.size());
      Append(bytes, tag);
      Append(bytes, uint16_t(type));
      // The closing zero of a text counts too: "Ann" has a count of 4 and still fits into the
      // entry.
      Append(bytes, uint32_t(field ? value.size() / GetExifTypeSize(type) : 1));
      if (field && value.size() <= kExifInlineSize) {
        // A short value stands at the front of its place with zeros behind it, in either byte
        // order.
        value.resize(kExifInlineSize);
        AppendBytes(bytes, value);
      } else {
        Append(bytes, uint32_t(data_offset + data.size()));
        AppendBytes(data, value);
        // A value of 5 bytes gets one zero byte, so that the next one starts at an even offset
        // again.
        data.resize(data.size() + data.size() % 2);
      }
    }
    Append<uint32_t>(bytes, 0);  // no other directory of this kind follows
    AppendBytes(bytes, data);
    return bytes;
  }

  Bytes PackTexts(const ExifField& field) const {
    Bytes bytes;
    // Outside lists the first text alone is stored. A field without texts gives no bytes and a
    // count of 0.
    const size_t count =
        field.tag->form == ExifForm::kList ? field.texts.size() : std::min<size_t>(field.texts.size(), 1);
    for (size_t i = 0; i < count; ++i) PackText(field, field.texts[i], bytes);
    return bytes;
  }

  void PackText(const ExifField& field, std::string_view text, Bytes& bytes) const {
    switch (field.GetType()) {
      case ExifType::kASCII:
        AppendText(bytes, text);
        bytes.push_back(0);
        break;
      case ExifType::kShort:
        Append(bytes, Saturate<uint16_t>(TakeNumber(text)));
        break;
      case ExifType::kLong:
        Append(bytes, Saturate<uint32_t>(TakeNumber(text)));
        break;
      case ExifType::kRational:
        AppendFraction<uint32_t>(bytes, text);
        break;
      case ExifType::kSRational:
        AppendFraction<int32_t>(bytes, text);
        break;
      case ExifType::kSByte: {
        // The first character that isn't blank is stored as it is, not read as a number, which
        // matches how ReadNumberText reads this type.
        const auto first = std::ranges::find_if_not(text, IsBlank);
        bytes.push_back(first == text.end() ? 0 : uint8_t(*first));
        break;
      }
      case ExifType::kSShort:
        Append(bytes, Saturate<int16_t>(TakeNumber(text)));
        break;
      case ExifType::kSLong:
        Append(bytes, Saturate<int32_t>(TakeNumber(text)));
        break;
      case ExifType::kFloat:
        // The bits travel as an integer of the same size, so that Append can put them in the order
        // of the block.
        Append(bytes, std::bit_cast<uint32_t>(TakeNumber<float>(text)));
        break;
      case ExifType::kDouble:
        Append(bytes, std::bit_cast<uint64_t>(TakeNumber<double>(text)));
        break;
      case ExifType::kByte:
        AppendDigits(bytes, text);
        break;
      case ExifType::kUndefined:
        PackBytes(*field.tag, text, bytes);
    }
  }

  template <class Whole>
  void AppendFraction(Bytes& bytes, std::string_view text) const {
    Append(bytes, Saturate<Whole>(TakeNumber(text)));
    // Drops the slash: of "1/60" the first number leaves "/60", and this leaves "60". A plain "72"
    // has nothing left and gets the denominator 1.
    text.remove_prefix(std::min<size_t>(text.size(), 1));
    Append(bytes, text.empty() ? Whole(1) : Saturate<Whole>(TakeNumber(text)));
  }

  Bytes PackRecord(const ExifTag& tag, std::string_view text) const {
    Bytes record;
    if (std::optional<Bytes> decoded = DecodeBase64Text(text)) {
      record = std::move(*decoded);
    } else {
      AppendDigits(record, text);
    }
    // The record comes from the text with high bytes first, as ReadRecord put it there, so a
    // big-endian block takes it unchanged.
    if (order_ == std::endian::little) SwapRecordOrder(tag.number, record, std::endian::big);
    return record;
  }

  void PackBytes(const ExifTag& tag, std::string_view text, Bytes& bytes) const {
    if (tag.form == ExifForm::kRecord) return AppendBytes(bytes, PackRecord(tag, text));
    const bool is_comment = tag.number == kUserCommentTag;
    if (is_comment || tag.number == kMakerNoteTag) {
      // What decodes as Base64 is stored byte for byte, without a character code in front; other
      // texts go on below.
      if (const std::optional<Bytes> decoded = DecodeBase64Text(text)) return AppendBytes(bytes, *decoded);
    }
    if (is_comment) {
      AppendComment(bytes, text);
    } else if (tag.form == ExifForm::kCharacters) {
      // Blanks inside are dropped too, so "02 20" is stored as "0220".
      std::ranges::remove_copy_if(text, std::back_inserter(bytes), IsBlank);
    } else {
      AppendDigits(bytes, text);
    }
  }

  std::span<const ExifField> fields_;
  std::endian order_;
  std::set<ExifDirectory> directories_;  // beside the first
};

}  // namespace

std::vector<uint8_t> WriteExifBlock(std::span<const ExifField> fields, std::endian order,
                                    std::initializer_list<ExifDirectory> wanted) {
  return BlockWriter(fields, order, wanted).Write();
}

std::vector<uint8_t> WriteExifIFD(std::span<const ExifField> fields, std::endian order) {
  // Fields of the main and GPS directories are left out, since neither hangs below the camera's.
  return BlockWriter(fields, order).WriteAlone(ExifDirectory::kCamera);
}

std::vector<uint8_t> WriteGPSIFD(std::span<const ExifField> fields, std::endian order) {
  return BlockWriter(fields, order).WriteAlone(ExifDirectory::kGPS);
}

/*
 * Turns the raw bytes of an EXIF block into a list of fields whose values are texts. The mark for
 * the byte order and the number after it are checked first, and a mismatch there throws. Then one
 * stream walks the chain of directories, and an entry that points to another directory is followed
 * at once, so that its fields come where the pointer stands. A value is read through a stream of
 * its own that spans just its bytes. A failed read inside a directory adds a warning and keeps the
 * fields gathered so far.
 */
#include "metadata/exif/exif_reader.h"

#include <algorithm>
#include <bitset>
#include <charconv>
#include <set>

#include "foundation/exceptions.h"
#include "foundation/file_exceptions.h"
#include "foundation/streams/read_stream.h"
#include "metadata/exif/exif_binary.h"
#include "platform/text/text_bytes.h"
#include "platform/text/text_cutting.h"

using NanoTrellis::StringKey;

namespace {

// The main directory has depth 1, one that it points to has 2, and so on; a pointer that would
// lead to depth 5 is ignored.
constexpr int kMaxDepth = 4;

std::endian DetectOrder(std::span<const uint8_t> block) {
  const std::string_view mark = platform::AsText(block).substr(0, 2);
  if (mark == "II") return std::endian::little;
  if (mark == "MM") return std::endian::big;
  NanoTrellis::ThrowOperationFailedText(
      "$$$/Inkwell/ExifReader/ExifReadStream/InvalidEndian=an error occurred while reading the endian type");
}

template <class Real>
std::string RealToText(Real number) {
  // Six significant digits, with an exponent for large and tiny numbers: 1234567 becomes
  // "1.23457e+06". The longest text has 13 characters. No zero byte is written behind it, so the
  // string is made from the end pointer.
  char text[32];
  return {text, std::to_chars(text, std::end(text), number, std::chars_format::general, 6).ptr};
}

std::string CutAtNul(std::string text) { return text.substr(0, text.find('\0')); }

std::string ReadNumberText(SReadStream& values, ExifType type) {
  switch (type) {
    case ExifType::kByte:
    case ExifType::kUndefined:
      return std::to_string(values.ReadByte());
    case ExifType::kShort:
      return std::to_string(values.ReadUShort());
    case ExifType::kLong:
      return std::to_string(values.ReadULong());
    case ExifType::kSByte:
      return CutAtNul(values.ReadText(1));
    case ExifType::kSShort:
      return std::to_string(values.ReadShort());
    case ExifType::kSLong:
      return std::to_string(values.ReadLong());
    case ExifType::kFloat:
      return RealToText(values.ReadFloat());
    case ExifType::kDouble:
      return RealToText(values.ReadDouble());
    default:
      break;
  }
  const ExifType part = type == ExifType::kRational ? ExifType::kLong : ExifType::kSLong;
  // The numerator needs a statement of its own: within one expression the two halves could be read
  // in either order.
  const std::string numerator = ReadNumberText(values, part);
  return numerator + "/" + ReadNumberText(values, part);
}

// Each text ends with a zero byte; the last one may lack it.
std::vector<std::string> SplitAtNuls(std::string_view text) {
  std::vector<std::string> texts;
  do {
    texts.emplace_back(platform::TakeUpTo(text, '\0'));
  } while (!text.empty());
  return texts;
}

// EXIF doesn't say in which order the two bytes of a character stand. We write the low one first, others keep to the
// order of the block. The high bytes of a text are the ones that vary less.
bool HasHighBytesFirst(std::string_view text) {
  std::bitset<256> seen[2];
  for (size_t i = 0; i + 1 < text.size(); i += 2)
    for (size_t half : {0, 1}) seen[half].set(uint8_t(text[i + half]));
  // The bytes 00 48 00 69 have one value in the first places and two in the second, so the high
  // bytes come first. On equal counts, as with 00 41, a zero found in the first places but not in
  // the second decides.
  if (seen[0].count() == seen[1].count()) return seen[0][0] && !seen[1][0];
  return seen[0].count() < seen[1].count();
}

std::string ReadComment(SReadStream& values) {
  constexpr size_t kCodeSize = 8;
  if (values.GetRemaining() < kCodeSize) return {};
  const std::string code = CutAtNul(values.ReadText(kCodeSize)), bytes = values.ReadText(values.GetRemaining());
  if (code == "ASCII") return CutAtNul(bytes);
  if (code != "UNICODE") return {};
  // In a little-endian block the low byte is taken to come first without a look at the text. With
  // low at 1, the bytes 00 41 make bytes[1] | bytes[0] << 8, which is 0x41.
  const size_t low = values.GetByteOrder() == std::endian::big && HasHighBytesFirst(bytes) ? 1 : 0;
  std::u16string text;
  for (size_t i = 0; i + 1 < bytes.size(); i += 2)
    text += char16_t(uint8_t(bytes[i + low]) | uint8_t(bytes[i + 1 - low]) << 8);
  // The cut has to wait until the units are put together, since single zero bytes occur inside
  // ordinary characters.
  return NanoTrellis::UTF16ToUTF8(text.substr(0, text.find(u'\0')));
}

std::string MakePrintable(std::string text) {
  // Bytes above 0x7F are caught whether char is signed or not: as negative numbers they are below
  // the space, otherwise above the tilde.
  std::ranges::replace_if(
      text, [](char character) { return character < ' ' || character > '~'; }, '?');
  return text;
}

std::string ReadRecord(const ExifTag& tag, SReadStream& values) {
  std::vector<uint8_t> record = values.ReadBlock(values.GetRemaining());
  // The text holds the record with high bytes first, whatever the order of the block; PackRecord
  // in the writer swaps back for little-endian blocks.
  if (values.GetByteOrder() == std::endian::little) SwapRecordOrder(tag.number, record, std::endian::little);
  return MakeBinaryText(record);
}

std::vector<std::string> ReadTexts(const ExifTag& tag, ExifType type, uint32_t count, SReadStream& values) {
  // The field stays in the list with one empty text, so that code which takes the first text finds
  // one.
  if (tag.number == kMakerNoteTag || count == 0) return {""};
  if (tag.number == kUserCommentTag) return {ReadComment(values)};
  if (tag.form == ExifForm::kRecord) return {type == ExifType::kUndefined ? ReadRecord(tag, values) : ""};
  if (type == ExifType::kUndefined && tag.form == ExifForm::kCharacters) return {MakePrintable(values.ReadText(count))};
  if (type == ExifType::kASCII) {
    std::vector<std::string> texts = SplitAtNuls(values.ReadText(values.GetRemaining()));
    // SplitAtNuls returns at least one text, so this can only shorten the list.
    if (tag.form != ExifForm::kList) texts.resize(1);
    return texts;
  }
  std::vector<std::string> texts;
  // A huge count can't get here: ReadEntry has already checked that this many values fit into the
  // block.
  for (uint32_t i = 0; i < count; ++i) texts.push_back(ReadNumberText(values, type));
  if (tag.form == ExifForm::kList) return texts;
  if (GetExifTypeSize(type) > 1) return {texts.front()};
  // Single bytes outside a list are run together: 2, 3, 0, 0 become "2300".
  std::string digits;
  for (const std::string& text : texts) digits += text;
  return {digits};
}

class BlockReader {
 public:
  BlockReader(std::span<const uint8_t> block, std::vector<StringKey>& warnings)
      : block_(block), stream_(block, DetectOrder(block)), warnings_(warnings), unread_value_bytes_(block.size()) {}

  std::vector<ExifField> Read() {
    // Leaves the stream at byte 4, where the offset of the first directory is read next.
    CheckHeader();
    // The first directory may be followed by that of a thumbnail.
    for (uint32_t offset = stream_.ReadULong(); offset != 0;) offset = ReadDirectory(ExifDirectory::kImage, offset, 1);
    return std::move(fields_);
  }

 private:
  void CheckHeader() {
    constexpr uint16_t kTIFF = 42;
    stream_.SetPosition(2);
    const uint16_t number = stream_.ReadUShort();
    // 42 with its bytes swapped, 10752, shows that the mark and the numbers disagree, which has a
    // message of its own.
    if (number == SwapBytes16(kTIFF))
      NanoTrellis::ThrowOperationFailedText(
          "$$$/Inkwell/ExifReader/ReadingHeader/InconsistentEndian=the endian type of the data does not match the "
          "endian type specifier");
    if (number != kTIFF)
      NanoTrellis::ThrowOperationFailedText(
          "$$$/Inkwell/ExifReader/ReadingHeader/TiffIndicator=an error occurred while reading the TIFF identifier");
  }

  // Returns where the next directory is, or 0. No directory is read twice, or damaged blocks would keep us for ever.
  uint32_t ReadDirectory(ExifDirectory directory, uint32_t offset, int depth) {
    if (depth > kMaxDepth || !known_offsets_.insert(offset).second) return 0;
    uint64_t position;
    uint16_t count;
    try {
      stream_.SetPosition(offset);
      count = stream_.ReadUShort();
      // Some writers put the directory's own number in front.
      if (directory != ExifDirectory::kImage && count == uint16_t(directory)) count = stream_.ReadUShort();
      position = stream_.GetPosition();
    } catch (const FileException&) {
      warnings_.emplace_back(
          "$$$/Inkwell/ExifReader/ReadingIFD/IFDReadFailure=There was a failure reading the IFD's (^0) number of "
          "fields.",
          int64_t(directory));
      return 0;
    }
    try {
      // The position is counted here and not left to the stream, since ReadEntry may follow a
      // pointer and leave the stream elsewhere. A failed read in that other directory is caught
      // there, and this one goes on.
      for (; count > 0; --count, position += kExifEntrySize) ReadEntry(directory, position, depth);
      stream_.SetPosition(position);
      return stream_.ReadULong();
    } catch (const FileException&) {
      warnings_.emplace_back(
          "$$$/Inkwell/ExifReader/ReadingIFD/GenericIFDEntryReadFailure=There was a failure reading an IFD entry in "
          "the IFD ^0.",
          int64_t(directory));
      return 0;
    }
  }

  void ReadEntry(ExifDirectory directory, uint64_t position, int depth) {
    stream_.SetPosition(position);
    const uint16_t number = stream_.ReadUShort();
    const ExifType type = ExifType(stream_.ReadUShort());
    const uint32_t count = stream_.ReadULong();
    const uint32_t offset = stream_.ReadULong();
    if (IsIFDPointerTag(number)) {
      // The tag number of a pointer is also the number of its directory. The returned offset is
      // dropped, so that chains are followed for the main directory alone.
      ReadDirectory(ExifDirectory(number), offset, depth + 1);
      return;
    }
    const ExifTag* tag = FindExifTag(directory, number);
    // In 64 bits, because a count near the 32-bit limit times the size of a type would overflow.
    const uint64_t size = uint64_t(GetExifTypeSize(type)) * count;
    if (!tag || GetExifTypeSize(type) == 0) return;
    // A short value stands at the end of the entry itself, in the place that holds the offset of a
    // longer one.
    const uint64_t value_position = size <= kExifInlineSize ? position + kExifEntrySize - kExifInlineSize : offset;
    if (!TakeValueBytes(value_position, size)) {
      warnings_.emplace_back(
          "$$$/Inkwell/ExifReader/ReadingIFDField/SpecificIFDEntryReadFailure=There was a failure reading the value "
          "for the EXIF tag '^0'in the IFD '^1'.",
          std::vector<NanoTrellis::StringKeyParam>{int64_t(number), int64_t(directory)});
      return;
    }
    SReadStream values(block_.subspan(value_position, size), stream_.GetByteOrder());
    // Changed after the lookup and the warning, which need the directory where the entry really
    // stands.
    if (directory == ExifDirectory::kInteroperability) directory = ExifDirectory::kImage;  // whose tag it is
    fields_.push_back({directory, tag, ReadTexts(*tag, type, count, values)});
    if (type != tag->type) fields_.back().own_type = type;
  }

  // Values don't overlap in a sound block, so that all of them together are no longer than the block.
  bool TakeValueBytes(uint64_t position, uint64_t size) {
    // The first test also keeps the subtraction from wrapping, as the unread bytes are no more
    // than the block has. In a block of 100 bytes a value of 20 may start at 80 at the latest.
    if (size > unread_value_bytes_ || position > block_.size() - size) return false;
    unread_value_bytes_ -= size;
    return true;
  }

  std::span<const uint8_t> block_;
  SReadStream stream_;
  std::vector<StringKey>& warnings_;
  uint64_t unread_value_bytes_;
  std::set<uint32_t> known_offsets_;
  std::vector<ExifField> fields_;
};

}  // namespace

std::vector<ExifField> ReadExifBlock(std::span<const uint8_t> block, std::vector<StringKey>& warnings) {
  return BlockReader(block, warnings).Read();
}

#include "formats/jpeg/codec/jpeg_extension.h"

#include <string_view>

#include "formats/jpeg/codec/jpeg_file_bytes.h"
#include "foundation/streams/read_stream.h"

namespace {

constexpr std::string_view kName = "Orvan";
constexpr size_t kFixedSize = 12;  // name, version, flags and colours

// Behind them come records: a kind, and for the kinds from here on a length and a content.
constexpr uint8_t kFirstKindWithContent = 3;
constexpr uint8_t kMarksKind = 3;  // a count, then all scan numbers, then all offsets
constexpr uint8_t kTextKind = 4;
constexpr size_t kSmallestRecord = 4;
constexpr size_t kMarkSize = 5;
constexpr size_t kMaxMarks = 32;

std::vector<JpegExtension::ScanMark> ReadMarks(std::span<const uint8_t> record) {
  CheckJpeg(!record.empty() && record[0] <= kMaxMarks && record.size() > kMarkSize * record[0], "marks of scans");
  SReadStream stream(record, std::endian::big);
  std::vector<JpegExtension::ScanMark> marks(stream.ReadByte());
  for (JpegExtension::ScanMark& mark : marks) mark.scan = stream.ReadByte();
  for (JpegExtension::ScanMark& mark : marks) mark.end = stream.ReadULong();
  return marks;
}

}  // namespace

JpegSegment MakeExtensionSegment(const JpegExtension& extension) {
  CheckJpeg(extension.text.size() <= JpegExtension::kMaxTextSize, "length of the text");
  JpegFileBytes content;
  content.Append(kName);
  content.Put16(extension.version);
  content.Put32(extension.flags);
  content.Put8(size_t(extension.colors));
  if (!extension.text.empty()) {
    content.Put8(kTextKind);
    content.Put16(extension.text.size());
    content.Append(extension.text);
  }
  if (extension.marks.size() > 1) {
    content.Put8(kMarksKind);
    content.Put16(1 + kMarkSize * extension.marks.size());
    content.Put8(extension.marks.size());
    for (const JpegExtension::ScanMark& mark : extension.marks) content.Put8(mark.scan);
    for (const JpegExtension::ScanMark& mark : extension.marks) content.Put32(mark.end);
  }
  JpegFileBytes segment;
  segment.PutSegment(JpegMarker::kApp14, content);
  return segment.bytes;
}

std::optional<JpegExtension> ReadExtensionSegment(std::span<const uint8_t> content) {
  SReadStream stream(content, std::endian::big);
  if (content.size() < kFixedSize || stream.ReadText(kName.size()) != kName) return {};
  JpegExtension extension;
  extension.version = stream.ReadUShort();
  extension.flags = stream.ReadULong();
  extension.colors = JpegColors(stream.ReadByte());
  while (stream.GetRemaining() >= kSmallestRecord) {
    const uint8_t kind = stream.ReadByte();
    if (kind < kFirstKindWithContent) continue;
    const uint16_t length = stream.ReadUShort();
    CheckJpeg(length <= stream.GetRemaining(), "length of a record");
    const std::vector<uint8_t> record = stream.ReadBlock(length);
    if (kind == kMarksKind) extension.marks = ReadMarks(record);
    if (kind == kTextKind) {
      CheckJpeg(length <= JpegExtension::kMaxTextSize, "length of the text");
      extension.text.assign(record.begin(), record.end());
    }
  }
  return extension;
}

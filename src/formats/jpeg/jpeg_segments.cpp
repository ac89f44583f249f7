#include "formats/jpeg/jpeg_segments.h"

#include <algorithm>
#include <string_view>

#include "foundation/file_exceptions.h"
#include "foundation/rounding.h"
#include "foundation/streams/memory_port.h"
#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"

namespace {

using namespace std::string_view_literals;

constexpr std::string_view kExifIdentifier = "Exif\0\0"sv;
constexpr std::string_view kSettingsIdentifier = "Copse";  // by which the host knows our files
constexpr std::string_view kEditorName = "Vandel";
constexpr std::string_view kResourceIdentifier = "Vandel 3.0\0"sv;
constexpr std::string_view kProfileIdentifier = "ICC_PROFILE\0"sv;
constexpr std::string_view kXmpIdentifier = "http://ns.adobe.com/xap/1.0/\0"sv;  // as the XMP standard has it
constexpr size_t kMaxSegmentLength = 65535;                                      // counts its own two bytes

// The records of the settings segment.
enum SettingsTag : int16_t { kEndTag, kQualityTag, kCaptionTag, kCopyrightTag };

// Puts marker and length in front of what `write` writes; nothing when it is too long.
template <class Write>
JpegSegment MakeSegment(JpegMarker marker, const Write& write) {
  MemBlockPort port;
  SWriteStream stream(port, std::endian::big);
  stream.WriteShort(int16_t(marker));
  stream.WriteShort(0);
  write(stream);
  stream.Finish();
  const std::span<const uint8_t> bytes = port.GetBlock()->GetBytes();
  const size_t length = bytes.size() - 2;
  if (length > kMaxSegmentLength) return {};
  JpegSegment segment(bytes.begin(), bytes.end());
  StoreBig(segment.data() + 2, uint16_t(length));
  return segment;
}

void WriteTextRecord(SWriteStream& stream, int16_t tag, const NanoTrellis::UnicodeString& text) {
  if (text.IsEmpty()) return;
  stream.WriteShort(tag);
  stream.WriteShort(int16_t(2 * text.GetLength() + 4));
  stream.WriteUnicodeString(text);
}

// The editor's records that travel in a segment of their own.
constexpr uint16_t kEditorRecords[] = {uint16_t(ResourceID::kCaption), uint16_t(ResourceID::kCaptionDigest),
                                       uint16_t(ResourceID::kURL), uint16_t(ResourceID::kCopyrightFlag)};

using Content = std::span<const uint8_t>;

// What follows the identifier; nothing when the content begins with another one.
std::optional<Content> ContentBehind(std::string_view identifier, Content content) {
  if (content.size() < identifier.size() || !std::equal(identifier.begin(), identifier.end(), content.begin()))
    return {};
  return content.subspan(identifier.size());
}

void ReadSettingsSegment(Content content, JpegRecords& records) {
  SReadStream stream(content, std::endian::big);
  try {
    while (const int16_t tag = stream.ReadShort()) {
      const uint16_t length = stream.ReadUShort();
      const uint64_t end = stream.GetPosition() + length;
      if (tag == kQualityTag) records.quality = stream.ReadLong();
      if (tag == kCaptionTag || tag == kCopyrightTag) {
        (tag == kCaptionTag ? records.caption : records.copyright) = stream.ReadUnicodeString();
        records.has_metadata = true;
      }
      stream.SetPosition(end);
    }
  } catch (const ReadOffEndException&) {
    throw JpegError("a settings segment that is cut off");
  }
}

// The editor's name may be followed by any version, and its records may carry any signature.
void ReadResourceSegment(Content content, JpegRecords& records) {
  SReadStream stream(content, std::endian::big);
  try {
    while (stream.ReadByte() != 0) continue;
    while (stream.GetRemaining() > 0) {
      stream.ReadOSType();
      const uint16_t id = stream.ReadUShort();
      stream.ReadPaddedCountedString();
      const std::vector<uint8_t> data = stream.ReadBlock(stream.ReadULong());
      if (std::ranges::count(kEditorRecords, id) > 0) records.resources.Set(id, VMBuffer(data));
      stream.Skip(data.size() % 2);
    }
  } catch (const ReadOffEndException&) {  // what stands before the damage counts
  }
}

// Chunks come in order, each with its number and how many there are.
void ReadProfileSegment(Content content, std::vector<uint8_t>& chunks, JpegRecords& records) {
  if (records.profile || content.size() < 2 || (chunks.empty() && content[0] != 1)) return;
  chunks.insert(chunks.end(), content.begin() + 2, content.end());
  if (content[0] >= content[1]) records.profile = NewMemBlockFromBytes(chunks);
}

}  // namespace

JpegSegment MakeJfifSegment() {
  return MakeSegment(JpegMarker::kApp0, [](SWriteStream& stream) {
    stream.WriteCString("JFIF\0"sv);
    stream.WriteShort(0x0102);  // version 1.02
    stream.WriteByte(0);        // densities are a ratio, not a resolution
    stream.WriteShort(100);
    stream.WriteShort(100);
    stream.WriteShort(0);  // no thumbnail
  });
}

JpegSegment MakeExifSegment(std::span<const uint8_t> exif) {
  return MakeSegment(JpegMarker::kApp1, [&](SWriteStream& stream) {
    stream.WriteCString(kExifIdentifier);
    stream.WriteBytes(exif);
    stream.WriteShort(0);
  });
}

JpegSegment MakeXmpSegment(std::span<const uint8_t> packet) {
  return MakeSegment(JpegMarker::kApp1, [&](SWriteStream& stream) {
    stream.WriteCString(kXmpIdentifier);
    stream.WriteBytes(packet);
  });
}

JpegSegment MakeSettingsSegment(int32_t quality, const NanoTrellis::UnicodeString& caption,
                                const NanoTrellis::UnicodeString& copyright) {
  const auto make = [&](const NanoTrellis::UnicodeString& first, const NanoTrellis::UnicodeString& second) {
    return MakeSegment(JpegMarker::kApp12, [&](SWriteStream& stream) {
      stream.WriteCString(kSettingsIdentifier);
      stream.WriteShort(kQualityTag);
      stream.WriteShort(4);
      stream.WriteLong(quality);
      WriteTextRecord(stream, kCaptionTag, first);
      WriteTextRecord(stream, kCopyrightTag, second);
      stream.WriteShort(kEndTag);
    });
  };
  JpegSegment segment = make(caption, copyright);
  return segment.empty() ? make({}, {}) : segment;
}

JpegSegment MakeResourceSegment(const ImageResources& resources) {
  ImageResources chosen;
  for (const uint16_t id : kEditorRecords)
    if (resources.Has(id)) chosen.Set(id, resources.GetData(id));
  MemBlockPort port;
  SWriteStream section(port, std::endian::big);
  LProgressScope progress;
  chosen.Write(section, progress);
  section.Finish();
  const std::span<const uint8_t> bytes = port.GetBlock()->GetBytes();
  if (bytes.empty()) return {};
  return MakeSegment(JpegMarker::kApp13, [&](SWriteStream& stream) {
    stream.WriteCString(kResourceIdentifier);
    stream.WriteBytes(bytes.subspan(4));  // without the section's own length
  });
}

JpegSegments MakeProfileSegments(std::span<const uint8_t> profile) {
  constexpr size_t kChunk = 32000;
  const size_t count = DivideUp(profile.size(), kChunk);
  JpegSegments segments;
  if (count > 255) return segments;  // the chunks are numbered in a byte
  for (size_t i = 0; i < count; ++i) {
    const std::span<const uint8_t> chunk = profile.subspan(i * kChunk, std::min(kChunk, profile.size() - i * kChunk));
    segments.push_back(MakeSegment(JpegMarker::kApp2, [&](SWriteStream& stream) {
      stream.WriteCString(kProfileIdentifier);
      stream.WriteByte(uint8_t(i + 1));
      stream.WriteByte(uint8_t(count));
      stream.WriteBytes(chunk);
    }));
  }
  return segments;
}

JpegRecords ReadJpegSegments(std::span<const JpegSegmentContent> segments) {
  JpegRecords records;
  std::vector<uint8_t> profile;
  const auto keep = [&](ResourceID id, Content bytes) {
    records.resources.Set(id, VMBuffer(bytes));
    records.has_metadata = true;
  };
  for (const auto& [marker, content] : segments) {
    if (marker == JpegMarker::kApp12) {
      if (const auto settings = ContentBehind(kSettingsIdentifier, content)) ReadSettingsSegment(*settings, records);
    } else if (marker == JpegMarker::kApp13) {
      if (const auto section = ContentBehind(kEditorName, content)) ReadResourceSegment(*section, records);
    } else if (marker == JpegMarker::kApp2) {
      if (const auto chunk = ContentBehind(kProfileIdentifier, content)) ReadProfileSegment(*chunk, profile, records);
    } else if (marker == JpegMarker::kApp1 || marker == JpegMarker::kApp3) {
      if (const auto exif = ContentBehind(kExifIdentifier, content); exif && !records.resources.Has(ResourceID::kEXIF))
        keep(ResourceID::kEXIF, *exif);
      if (const auto packet = ContentBehind(kXmpIdentifier, content)) keep(ResourceID::kXMP, *packet);
    }
  }
  return records;
}

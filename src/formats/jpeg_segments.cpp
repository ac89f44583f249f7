#include "formats/jpeg_segments.h"

#include <string_view>

#include "foundation/streams/memory_port.h"
#include "foundation/streams/write_stream.h"

namespace {

using namespace std::string_view_literals;

constexpr std::string_view kXmpIdentifier = "http://ns.adobe.com/xap/1.0/\0"sv;  // as the XMP standard has it
constexpr size_t kMaxSegmentLength = 65535;                                      // counts its own two bytes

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
    stream.WriteCString("Exif\0\0"sv);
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
      stream.WriteCString("Copse");
      stream.WriteShort(1);
      stream.WriteShort(4);
      stream.WriteLong(quality);
      WriteTextRecord(stream, 2, first);
      WriteTextRecord(stream, 3, second);
      stream.WriteShort(0);
    });
  };
  JpegSegment segment = make(caption, copyright);
  return segment.empty() ? make({}, {}) : segment;
}

JpegSegment MakeResourceSegment(const ImageResources& resources) {
  ImageResources chosen;
  for (const ImageResources::Key key :
       {ImageResources::Key(ResourceID::kCaption), ImageResources::Key(1061), ImageResources::Key(ResourceID::kURL),
        ImageResources::Key(ResourceID::kCopyrightFlag)})
    if (resources.Has(key)) chosen.Set(key, resources.GetData(key));
  MemBlockPort port;
  SWriteStream section(port, std::endian::big);
  LProgressScope progress;
  chosen.Write(section, progress);
  section.Finish();
  const std::span<const uint8_t> bytes = port.GetBlock()->GetBytes();
  if (bytes.empty()) return {};
  return MakeSegment(JpegMarker::kApp13, [&](SWriteStream& stream) {
    stream.WriteCString("Vandel 3.0\0"sv);
    stream.WriteBytes(bytes.subspan(4));  // without the section's own length
  });
}

JpegSegments MakeProfileSegments(std::span<const uint8_t> profile) {
  constexpr size_t kChunk = 32000;
  const size_t count = (profile.size() + kChunk - 1) / kChunk;
  JpegSegments segments;
  if (count > 255) return segments;  // the chunks are numbered in a byte
  for (size_t i = 0; i < count; ++i) {
    const std::span<const uint8_t> chunk = profile.subspan(i * kChunk, std::min(kChunk, profile.size() - i * kChunk));
    segments.push_back(MakeSegment(JpegMarker::kApp2, [&](SWriteStream& stream) {
      stream.WriteCString("ICC_PROFILE\0"sv);
      stream.WriteByte(uint8_t(i + 1));
      stream.WriteByte(uint8_t(count));
      stream.WriteBytes(chunk);
    }));
  }
  return segments;
}

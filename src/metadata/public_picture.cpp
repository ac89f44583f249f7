#include "metadata/public_picture.h"

#include <algorithm>
#include <string_view>
#include <vector>

#include "formats/gif/gif_frame.h"
#include "formats/jpeg/jpeg_segments.h"
#include "foundation/exceptions.h"
#include "foundation/png/png_scanlines.h"
#include "imaging/persistence/image_resources.h"
#include "metadata/document_metadata.h"
#include "metadata/exif/exif_reader.h"
#include "metadata/exif/exif_writer.h"
#include "metadata/public_png.h"
#include "platform/text/text_bytes.h"
#include "webdoc/image_doc_data.h"

namespace {

using namespace std::string_view_literals;
using Bytes = std::span<const uint8_t>;

// Browsers turn a picture by its EXIF alone, whatever its XMP says.
std::vector<ExifField> ReadOrientation(const ImageResources& records) {
  if (!records.Has(ResourceID::kEXIF)) return {};
  MetadataMessages damage;
  try {
    std::vector<ExifField> fields = ReadExifBlock(records.GetData(ResourceID::kEXIF).GetBytes(), damage);
    std::erase_if(fields, [](const ExifField& field) { return field.tag->name != "Orientation"; });
    return fields;
  } catch (const NanoTrellis::OperationFailedException&) {  // no EXIF block
    return {};
  }
}

std::string ReadCopyright(const FileNotes& notes) {
  CImageDocData document;
  document.GetImageResources() = notes.records;
  document.SetText(DocText::kCopyright, notes.copyright);
  MetadataMessages damage;
  ReadMetadata(document, damage);
  return document.GetText(DocText::kCopyright).UTF8();
}

// The EXIF block that is left of a file's notes; empty when nothing is.
std::vector<uint8_t> MakePublicExif(const FileNotes& notes, bool with_copyright) {
  std::vector<ExifField> fields = ReadOrientation(notes.records);
  const std::string notice = with_copyright ? ReadCopyright(notes) : "";
  if (!notice.empty())
    fields.push_back({ExifDirectory::kImage, FindExifTag(ExifDirectory::kImage, "Copyright"), {notice}});
  return fields.empty() ? std::vector<uint8_t>() : WriteExifBlock(fields, std::endian::big);
}

constexpr size_t kMarkerSize = 2;

// Whether FF and this byte begin a segment with a length, or end the file.
bool BeginsSegment(uint8_t code) {
  const bool stands_alone = code >= uint8_t(JpegMarker::kRestart0) && code <= uint8_t(JpegMarker::kStart);
  return code >= uint8_t(JpegMarker::kBaselineFrame) && code != 0xFF && !stands_alone;
}

size_t FindSegment(Bytes file, size_t offset) {
  while (offset + kMarkerSize <= file.size() && !(file[offset] == 0xFF && BeginsSegment(file[offset + 1]))) ++offset;
  return offset;
}

// Calls `visit` with each segment and its marker, up to the end of the picture. A scan comes with its data.
template <class Visit>
void ForEachSegment(Bytes file, const Visit& visit) {
  constexpr size_t kHeaderSize = kMarkerSize + 2;
  for (size_t start = FindSegment(file, 0); start + kHeaderSize <= file.size();) {
    const auto marker = JpegMarker(LoadBig<uint16_t>(&file[start]));
    if (marker == JpegMarker::kEnd) return;
    const size_t length = LoadBig<uint16_t>(&file[start + kMarkerSize]);
    const size_t behind = std::min(file.size(), start + std::max(kHeaderSize, kMarkerSize + length));
    const size_t next = FindSegment(file, behind);
    visit(JpegSegmentContent{marker, file.subspan(start + kHeaderSize, behind - start - kHeaderSize)},
          file.subspan(start, (marker == JpegMarker::kScan ? next : behind) - start));
    start = next;
  }
}

bool IsBesidePicture(JpegMarker marker) {
  return (marker >= JpegMarker::kApp0 && marker <= JpegMarker::kApp15) || marker == JpegMarker::kComment;
}

bool BeginsWith(Bytes content, std::string_view name) { return platform::AsText(content).starts_with(name); }

// IPTC puts 1C 02 in front of each caption, author or place.
bool IsPrivateSegment(const JpegSegmentContent& segment) {
  return segment.marker == JpegMarker::kComment ||
         (segment.marker == JpegMarker::kApp13 &&
          platform::AsText(segment.content).find("\x1C\x02") != std::string::npos);
}

FileNotes ReadJpegNotes(Bytes file) {
  std::vector<JpegSegmentContent> segments;
  FileNotes notes;
  ForEachSegment(file, [&](const JpegSegmentContent& segment, Bytes) {
    if (IsBesidePicture(segment.marker)) segments.push_back(segment);
    notes.has_texts |= IsPrivateSegment(segment);
  });
  try {
    const JpegRecords records = ReadJpegSegments(segments);
    notes.records = records.resources;
    notes.copyright = records.copyright;
  } catch (const JpegError&) {  // damaged notes are none
  }
  return notes;
}

void WritePublicJpeg(Bytes file, bool with_copyright, SWriteStream& out) {
  bool has_jfif = false;
  ForEachSegment(file, [&](const JpegSegmentContent& segment, Bytes) {
    has_jfif |= segment.marker == JpegMarker::kApp0 && BeginsWith(segment.content, "JFIF\0"sv);
  });
  out.WriteShort(int16_t(JpegMarker::kStart));
  if (has_jfif) out.WriteBytes(MakeJfifSegment());  // without the preview that the old one may hold
  const std::vector<uint8_t> exif = MakePublicExif(ReadJpegNotes(file), with_copyright);
  if (!exif.empty()) out.WriteBytes(MakeExifSegment(exif));
  ForEachSegment(file, [&](const JpegSegmentContent& segment, Bytes whole) {
    constexpr size_t kColorsSize = 12;  // of APP14, whose beginning tells what the components stand for
    if (segment.marker == JpegMarker::kApp14 && segment.content.size() >= kColorsSize) {
      out.WriteShort(int16_t(segment.marker));
      out.WriteShort(2 + kColorsSize);
      out.WriteBytes(segment.content.first(kColorsSize));
    }
    const bool is_profile = segment.marker == JpegMarker::kApp2 && BeginsWith(segment.content, "ICC_PROFILE\0"sv);
    if (is_profile || !IsBesidePicture(segment.marker)) out.WriteBytes(whole);
  });
  out.WriteShort(int16_t(JpegMarker::kEnd));
}

// The file consists of blocks, whose data come in pieces with their sizes in front.
bool HasGifComment(Bytes file) {
  constexpr size_t kHeaderSize = 13, kImageHeaderSize = 10;
  const auto get_byte = [&](size_t place) { return place < file.size() ? file[place] : uint8_t(0); };
  const auto get_palette_size = [](uint8_t packed) { return packed & 0x80 ? size_t(6) << (packed & 7) : 0; };
  for (size_t place = kHeaderSize + get_palette_size(get_byte(10));; ++place) {
    const uint8_t block = get_byte(place), label = get_byte(place + 1);
    if (block == kGifExtension && label == kGifCommentLabel) return true;
    if (block != kGifExtension && block != kGifImage) return false;
    place += block == kGifExtension ? 2 : kImageHeaderSize + get_palette_size(get_byte(place + 9)) + 1;
    while (get_byte(place) != 0) place += size_t{1} + get_byte(place);
  }
}

bool IsJpeg(Bytes file) { return BeginsWith(file, "\xFF\xD8\xFF"); }
bool IsPng(Bytes file) { return BeginsWith(file, platform::AsText(kPngSignature)); }

}  // namespace

bool HoldsPrivateNotes(Bytes file) {
  if (IsJpeg(file) || IsPng(file)) {
    const FileNotes notes = IsJpeg(file) ? ReadJpegNotes(file) : ReadPngNotes(file);
    if (notes.has_texts || notes.records.Has(ResourceID::kXMP)) return true;
    if (!notes.records.Has(ResourceID::kEXIF)) return false;
    constexpr size_t kFill = 2;  // which JPEG files have behind the block
    const std::vector<uint8_t> exif = notes.records.GetData(ResourceID::kEXIF).GetBytes();
    const std::vector<uint8_t> harmless = MakePublicExif(notes, true);
    return exif.size() > harmless.size() + kFill || !BeginsWith(exif, platform::AsText(harmless));
  }
  // As WebP and AVIF files call EXIF, and as XMP begins anywhere.
  constexpr std::string_view kNotes[] = {"EXIF", "Exif", "<rdf:RDF"};
  const std::string_view text = platform::AsText(file);
  return std::ranges::any_of(kNotes, [&](std::string_view name) { return text.find(name) != text.npos; }) ||
         (text.starts_with("GIF") && HasGifComment(file));
}

void WritePublicPicture(Bytes file, bool with_copyright, SWriteStream& out) {
  if (IsJpeg(file)) return WritePublicJpeg(file, with_copyright, out);
  if (IsPng(file)) return WritePublicPng(file, MakePublicExif(ReadPngNotes(file), with_copyright), with_copyright, out);
  out.WriteBytes(file);
}

#include "metadata/public_picture.h"

#include <algorithm>
#include <string_view>
#include <utility>
#include <vector>

#include "formats/gif/gif_frame.h"
#include "formats/jpeg/jpeg_segments.h"
#include "formats/png/png_writer.h"
#include "foundation/exceptions.h"
#include "imaging/persistence/image_resources.h"
#include "metadata/document_metadata.h"
#include "metadata/exif/exif_reader.h"
#include "metadata/exif/exif_writer.h"
#include "metadata/hidden_colors.h"
#include "platform/text/text_bytes.h"
#include "webdoc/image_doc_data.h"

namespace {

using namespace std::string_view_literals;
using Bytes = std::span<const uint8_t>;

// What a file says beside its picture.
struct PictureNotes {
  ImageResources records;
  NanoTrellis::UnicodeString copyright;  // that it gives in a way of its own
  bool has_texts = false;                // that may tell who made it
};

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

std::string ReadCopyright(const PictureNotes& notes) {
  CImageDocData document;
  document.GetImageResources() = notes.records;
  document.SetText(DocText::kCopyright, notes.copyright);
  MetadataMessages damage;
  ReadMetadata(document, damage);
  return document.GetText(DocText::kCopyright).UTF8();
}

// The EXIF block that is left of a file's notes; empty when nothing is.
std::vector<uint8_t> MakePublicExif(const PictureNotes& notes, bool with_copyright) {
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

PictureNotes ReadJpegNotes(Bytes file) {
  std::vector<JpegSegmentContent> segments;
  PictureNotes notes;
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

// Calls `visit` with the type and the data of each chunk. What follows the last one is no part of the picture: some
// programs leave the end of a longer file there that they have written over.
template <class Visit>
void ForEachChunk(Bytes file, const Visit& visit) {
  constexpr size_t kHeaderSize = 8, kChecksumSize = 4;
  for (Bytes rest = file.subspan(kPngSignature.size()); rest.size() >= kHeaderSize;) {
    const size_t size = std::min<size_t>(LoadBig<uint32_t>(rest.data()), rest.size() - kHeaderSize);
    const std::string_view type = platform::AsText(rest.subspan(4, 4));
    visit(type, rest.subspan(kHeaderSize, size));
    if (type == "IEND") return;
    rest = rest.subspan(std::min(rest.size(), kHeaderSize + size + kChecksumSize));
  }
}

bool IsText(std::string_view type) { return type == "tEXt" || type == "zTXt" || type == "iTXt"; }

// Converters keep the notes of photographs as raw profiles.
bool IsPrivateText(Bytes text) {
  constexpr std::string_view kNames[] = {"Author\0"sv, "Comment\0"sv, kPngXmpKeyword, "Raw profile type "};
  return std::ranges::any_of(kNames, [&](std::string_view name) { return BeginsWith(text, name); });
}

// Chunks without which a picture can't be read have a capital in front.
bool BelongsToPicture(std::string_view type) {
  constexpr std::string_view kOthers[] = {"tRNS", "gAMA", "cHRM", "sRGB", "iCCP", "cICP", "mDCV",
                                          "cLLI", "sBIT", "pHYs", "acTL", "fcTL", "fdAT"};
  return (type[0] & 0x20) == 0 || std::ranges::count(kOthers, type) > 0;
}

PictureNotes ReadPngNotes(Bytes file) {
  PictureNotes notes;
  ForEachChunk(file, [&](std::string_view type, Bytes data) {
    if (type == "eXIf") notes.records.Set(ResourceID::kEXIF, VMBuffer(data));
    const size_t packet = platform::AsText(data).find('<');
    if (type == "iTXt" && BeginsWith(data, kPngXmpKeyword) && packet != std::string_view::npos)
      notes.records.Set(ResourceID::kXMP, VMBuffer(data.subspan(packet)));
    notes.has_texts |= IsText(type) && IsPrivateText(data);
  });
  return notes;
}

// Copies the chunks of a PNG file's picture without the colours that it hides. The data of each frame become one chunk.
class PngPictureCopier {
 public:
  PngPictureCopier(const PngHiddenColors& hidden, PngWriter& writer) : hidden_(hidden), writer_(writer) {}

  void Copy(std::string_view type, Bytes data) {
    if (IsNumbered(type)) data = data.subspan(std::min(data.size(), kNumberSize));
    if (type == "IDAT" || type == "fdAT") {
      rows_type_ = type;
      rows_.insert(rows_.end(), data.begin(), data.end());
      return;
    }
    if (type == "fcTL" || type == "IEND") CopyRows();
    if ((type == "IHDR" || type == "fcTL") && data.size() > 2 * sizeof(int32_t)) {
      width_ = LoadBig<int32_t>(data.data());
      height_ = LoadBig<int32_t>(data.data() + sizeof width_);
    }
    Write(type, type == "PLTE" ? hidden_.RemoveFromPalette(data) : std::vector(data.begin(), data.end()));
  }

  void CopyRows() {
    if (!rows_.empty()) Write(rows_type_, hidden_.RemoveFromRows(std::exchange(rows_, {}), width_, height_));
  }

 private:
  static constexpr size_t kNumberSize = 4;

  static bool IsNumbered(std::string_view type) { return type == "fcTL" || type == "fdAT"; }  // what is about frames

  void Write(std::string_view type, std::vector<uint8_t> data) {
    if (IsNumbered(type)) {
      data.insert(data.begin(), kNumberSize, 0);
      StoreBig(data.data(), next_number_++);
    }
    writer_.WriteChunk(type, data);
  }

  const PngHiddenColors& hidden_;
  PngWriter& writer_;
  int32_t width_ = 0;
  int32_t height_ = 0;
  uint32_t next_number_ = 0;
  std::string_view rows_type_;
  std::vector<uint8_t> rows_;  // of one frame
};

void WritePublicPng(Bytes file, bool with_copyright, SWriteStream& out) {
  Bytes header, transparency;
  ForEachChunk(file, [&](std::string_view type, Bytes data) {
    if (type == "IHDR") header = data;
    if (type == "tRNS") transparency = data;
  });

  const PngHiddenColors hidden(header, transparency);
  PngWriter writer(out);
  PngPictureCopier picture(hidden, writer);
  out.WriteBytes(kPngSignature);
  ForEachChunk(file, [&](std::string_view type, Bytes data) {
    const bool is_copyright = IsText(type) && BeginsWith(data, "Copyright\0"sv);
    if (BelongsToPicture(type)) picture.Copy(type, data);
    if (is_copyright && with_copyright) writer.WriteChunk(type, data);
    if (type != "IHDR") return;
    const std::vector<uint8_t> exif = MakePublicExif(ReadPngNotes(file), with_copyright);
    if (!exif.empty()) writer.WriteChunk("eXIf", exif);
  });
  picture.CopyRows();  // of a file that breaks off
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
    const PictureNotes notes = IsJpeg(file) ? ReadJpegNotes(file) : ReadPngNotes(file);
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
  if (IsPng(file)) return WritePublicPng(file, with_copyright, out);
  out.WriteBytes(file);
}

/*
 * Writes an 8 × 8 picture through CJPEGFormat and checks the segments in front of the quantisation
 * tables, not the picture data. Write runs the format into memory, ListSegments walks the bytes
 * from segment to segment and ListMarkers keeps just the markers. Settings and metadata go into
 * the format's constructor, resources or a profile into its setters, and all of that has to happen
 * before Write. One test does without the writer and hands a resource segment straight to the
 * segment reader.
 */
#include "formats/jpeg/jpeg_format.h"

#include <gtest/gtest.h>

#include "formats/jpeg/jpeg_segments.h"
#include "foundation/streams/memory_port.h"
#include "imaging/core/image/image.h"
#include "imaging/core/register_core.h"

namespace {

using Bytes = std::vector<uint8_t>;

// The size is the length as stored: it counts its own two bytes but not the two of the marker.
struct Segment {
  int marker;
  size_t size;
};

Bytes Write(CJPEGFormat& format) {
  RegisterImagingCore();
  CImage image(8, 8);
  image.AddLayer(std::make_unique<Tamarind::PixelLayer>(
      Tamarind::ImageTileArray(image.GetBounds(), image.GetColorSpace(), 200, 255, true)));
  MemBlockPort port;
  SWriteStream stream(port, std::endian::big);
  LProgressScope progress;
  format.WriteImage(image, stream, progress, {});
  stream.Finish();
  const auto bytes = port.GetBlock()->GetBytes();
  return {bytes.begin(), bytes.end()};
}

// The segments between the file's start and its quantisation tables.
std::vector<Segment> ListSegments(const Bytes& file) {
  std::vector<Segment> segments;
  // Starts behind the two bytes of the start marker. A stored size of 16 at offset 2 leads to the
  // next marker at 2 + 2 + 16 = 20. Only a 0xDB marker ends the walk, so the file must hold one.
  for (size_t at = 2; file[at + 1] != 0xDB; at += 2 + segments.back().size)
    segments.push_back({file[at + 1], size_t(file[at + 2]) << 8 | file[at + 3]});
  return segments;
}

std::vector<int> ListMarkers(const Bytes& file) {
  std::vector<int> markers;
  for (const Segment& segment : ListSegments(file)) markers.push_back(segment.marker);
  return markers;
}

TEST(JpegFormat, WritesTheSegmentsThatAreAskedFor) {
  // Exif takes the place of the 0xE0 segment, XMP adds an 0xE1 behind 0xEC, and the sidecar flag
  // keeps XMP out of the file.
  enum { kExif = 1, kXmp = 2, kSidecar = 4, kTexts = 8, kLongRecords = 16 };
  const struct {
    int flags;
    std::vector<int> markers;
  } kCases[] = {
      {0, {0xE0, 0xEC, 0xEE}},
      {kExif, {0xE1, 0xEC, 0xEE}},
      {kExif | kXmp, {0xE1, 0xEC, 0xE1, 0xEE}},
      {kXmp | kSidecar, {0xE0, 0xEC, 0xEE}},
      {kTexts, {0xE0, 0xEC, 0xEE}},
      {kExif | kXmp | kLongRecords, {0xE0, 0xEC, 0xEE}},  // cut records would be worse than none
  };
  for (const auto& [flags, markers] : kCases) {
    FormatMetadata metadata;
    metadata.output = {.add_copyright = (flags & kTexts) != 0,
                       .add_exif = (flags & kExif) != 0,
                       .add_xmp = (flags & kXmp) != 0,
                       .write_xmp_to_sidecar_files = (flags & kSidecar) != 0};
    metadata.caption = NanoTrellis::UnicodeString(u"caption");
    ImageResources resources;
    // 70000 bytes are more than the 16-bit length of a segment can express.
    const VMBuffer record(Bytes(flags & kLongRecords ? 70000 : 100, 'x'));
    // Both records are there in every case, so the flags and the length alone decide what is
    // written.
    resources.Set(ResourceID::kEXIF, record);
    resources.Set(ResourceID::kXMP, record);
    CJPEGFormat format(MakeDefaultSettings(FileFormat::kJPEG), metadata);
    format.SetImageResources(resources);
    const Bytes file = Write(format);
    EXPECT_EQ(ListMarkers(file), markers) << flags;
    // The second segment is 0xEC in all cases. Texts add 22 bytes to its 17, of which 14 are the
    // seven UTF-16 units of the caption.
    EXPECT_EQ(ListSegments(file)[1].size, flags & kTexts ? 17u + 4 + 4 + 14 : 17u);
  }
}

TEST(JpegFormat, OnlyTheEditorsOwnRecordsTravelInItsSegment) {
  ImageResources resources;
  resources.Set(ResourceID::kXMP, VMBuffer(Bytes{1}));
  // Without a record of its own there is no segment at all, not an empty shell.
  EXPECT_TRUE(MakeResourceSegment(resources).empty());
  resources.Set(ResourceID::kURL, VMBuffer(Bytes{'a', 'b', 'c'}));
  resources.Set(ResourceID::kCopyrightFlag, VMBuffer(Bytes{1}));
  const JpegSegment segment = MakeResourceSegment(resources);
  // The reader wants the content alone, so the marker and the length, two bytes each, are taken
  // off.
  const JpegSegmentContent contents[] = {{JpegMarker::kApp13, std::span(segment).subspan(4)}};
  const ImageResources read = ReadJpegSegments(contents).resources;
  EXPECT_EQ(read.GetData(ResourceID::kURL).GetBytes().size(), 3u);
  EXPECT_TRUE(read.Has(ResourceID::kCopyrightFlag));
  EXPECT_FALSE(read.Has(ResourceID::kXMP));
}

TEST(JpegFormat, CutsTheProfileIntoNumberedChunks) {
  CJPEGFormat format(MakeDefaultSettings(FileFormat::kJPEG), {});
  format.SetColorProfile(NewMemBlock(100000));
  const auto segments = ListSegments(Write(format));
  // The usual three segments and four chunks, which stand between 0xEC and 0xEE: 100000 = 3 ×
  // 32000 + 4000. The 16 bytes on top are the length, the name of the profile segment, and the
  // chunk's number and count.
  ASSERT_EQ(segments.size(), 7u);
  for (size_t i = 0; i < 4; ++i) {
    EXPECT_EQ(segments[2 + i].marker, 0xE2);
    EXPECT_EQ(segments[2 + i].size, (i < 3 ? 32000u : 4000u) + 16);
  }
}

TEST(JpegFormat, StartsWithKnownBytes) {
  CJPEGFormat format(MakeDefaultSettings(FileFormat::kJPEG), {});
  const Bytes start = {0xFF, 0xD8, 0xFF, 0xE0, 0,  16,  'J', 'F', 'I', 'F', 0, 1,   2,    0, 0, 100, 0, 100,  0,
                       0,    0xFF, 0xEC, 0,    17, 'C', 'o', 'p', 's', 'e', 0, 1,   0,    4, 0, 0,   0, 60,   0,
                       0,    0xFF, 0xEE, 0,    14, 'O', 'r', 'v', 'a', 'n', 0, 100, 0xC0, 0, 0, 0,   1, 0xFF, 0xDB};
  const Bytes file = Write(format);
  EXPECT_EQ(Bytes(file.begin(), file.begin() + ptrdiff_t(start.size())), start);
}

}  // namespace

#pragma once

#include <optional>
#include <span>
#include <vector>

#include "formats/jpeg/codec/jpeg_codec.h"
#include "foundation/streams/mem_block.h"
#include "foundation/text/unicode_string.h"
#include "imaging/persistence/image_resources.h"

// The marker segments that stand between the start of a JPEG file and its picture. A segment has room for 65,533 bytes;
// what doesn't fit whole is left out, so that no reader meets half a record: the functions then return no segment.

using JpegSegments = std::vector<JpegSegment>;

JpegSegment MakeJfifSegment();
JpegSegment MakeExifSegment(std::span<const uint8_t> exif);
JpegSegment MakeXmpSegment(std::span<const uint8_t> packet);
// The plug-in's own record: how the file was made, and its texts unless they are empty.
JpegSegment MakeSettingsSegment(int32_t quality, const NanoTrellis::UnicodeString& caption,
                                const NanoTrellis::UnicodeString& copyright);
// The editor's records of title, address and copyright.
JpegSegment MakeResourceSegment(const ImageResources& resources);
JpegSegments MakeProfileSegments(std::span<const uint8_t> profile);

// What the segments of a file say beside its picture.
struct JpegRecords {
  std::optional<int32_t> quality;
  NanoTrellis::UnicodeString caption;
  NanoTrellis::UnicodeString copyright;
  ImageResources resources;
  MemBlockRef profile;
  bool has_metadata = false;
};

// A damaged settings segment is a JpegError; any other damaged segment says nothing.
JpegRecords ReadJpegSegments(std::span<const JpegSegmentContent> segments);

/*
 * Stores the annotations of a layered file as a list of records that tell their own lengths, and
 * keeps that list with the image as an extension. Sizes are computed apart from writing, so both
 * must follow the same layout. The extension has to be registered before an image is asked for it.
 */
#include "imaging/persistence/image_extra_data.h"

#include "imaging/core/image/image.h"
#include "imaging/core/layers/extension_slot.h"
#include "imaging/pixels/storage/bounded_record.h"

namespace {

constexpr int16_t kMajorVersion = 2;
constexpr int16_t kMinorVersion = 1;
constexpr uint32_t kListHeaderSize = 8;    // versions and count
constexpr uint32_t kRecordHeaderSize = 8;  // length and key, which the length includes

}  // namespace

uint64_t AnnotationRecord::GetSize() const { return kRecordHeaderSize + data.GetSize(); }

void AnnotationRecord::Write(SWriteStream& stream) const {
  stream.WriteCount(GetSize());
  stream.WriteOSType(key);
  data.WriteToStream(stream);
}

void AnnotationRecord::Read(SReadStream& stream, uint64_t limit) {
  const uint32_t length = stream.ReadULong();
  // The length counts its own 8 bytes of header: 20 leaves 12 for the data. Anything below 8 would
  // wrap around in the subtraction below.
  if (length < kRecordHeaderSize || length > limit) ThrowUnknownLayeredFormat();
  key = stream.ReadOSType();
  data.ReadFromStream(stream, length - kRecordHeaderSize);
}

uint64_t GetAnnotationListSize(const AnnotationList& list) {
  uint64_t size = kListHeaderSize;
  for (const AnnotationRecord& record : list) size += record.GetSize();
  return size;
}

void WriteAnnotationList(const AnnotationList& list, SWriteStream& stream) {
  stream.WriteShort(kMajorVersion);
  stream.WriteShort(kMinorVersion);
  stream.WriteCount(list.size());
  for (const AnnotationRecord& record : list) record.Write(stream);
}

AnnotationList ReadAnnotationList(SReadStream& stream, uint64_t length) {
  return ReadBoundedRecord(stream, length, [](SReadStream& block) {
    block.Skip(sizeof kMajorVersion + sizeof kMinorVersion);  // records tell their lengths in every version
    AnnotationList list;
    // A record may take no more than what the block still holds, so one with too great a length
    // fails instead of reaching into what follows.
    for (uint32_t left = block.ReadCount(kRecordHeaderSize); left > 0; --left)
      list.emplace_back().Read(block, block.GetRemaining());
    return list;
  });
}

namespace Tamarind {

std::unique_ptr<ImageExtension> ImageExtraData::Clone(CImage&) const { return std::make_unique<ImageExtraData>(*this); }

void ImageExtraData::Assign(const ImageExtension& other) {
  // The cast checks nothing: `other` must be an ImageExtraData.
  annotations_ = static_cast<const ImageExtraData&>(other).annotations_;
}

void RegisterImageExtraData() { ImageExtensionSlot<ImageExtraData>::Register(); }

ImageExtraData& GetImageExtraData(CImage& image) { return ImageExtensionSlot<ImageExtraData>::Get(image); }

// The lookup needs an image that can be changed; the return type makes the result constant again.
const ImageExtraData& GetImageExtraData(const CImage& image) { return GetImageExtraData(const_cast<CImage&>(image)); }

}  // namespace Tamarind

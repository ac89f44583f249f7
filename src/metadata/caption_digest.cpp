#include "metadata/caption_digest.h"

#include "imaging/persistence/image_resources.h"

MD5::Digest ComputeIPTCDigest(const ImageResources& records) {
  const std::vector<uint8_t> record = records.GetData(ResourceID::kCaption).GetBytes();
  return record.empty() ? MD5::Digest{} : MD5::Of(record);
}

MD5::Digest ReadCaptionDigest(const ImageResources& records) {
  const VMBuffer stored = records.GetData(ResourceID::kCaptionDigest);
  MD5::Digest digest{};
  if (stored.GetSize() == digest.size()) stored.CopyRange(0, digest);
  return digest;
}

void WriteCaptionDigest(const MD5::Digest& digest, ImageResources& records) {
  records.Set(ResourceID::kCaptionDigest, VMBuffer(digest));
}

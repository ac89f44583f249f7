#pragma once

#include <cstdint>
#include <vector>

#include "imaging/core/image/image_extension.h"
#include "imaging/persistence/vm_buffer.h"

// A note that the editor attached to the image. Its bytes are only carried along.
struct AnnotationRecord {
  uint32_t key = 0;
  VMBuffer data = {};

  uint64_t GetSize() const;  // in a file
  void Write(SWriteStream& stream) const;
  void Read(SReadStream& stream, uint64_t limit);  // a record of more than `limit` bytes is of an unknown format
};

using AnnotationList = std::vector<AnnotationRecord>;

// The data of a layered file's annotations block, without padding.
uint64_t GetAnnotationListSize(const AnnotationList& list);
void WriteAnnotationList(const AnnotationList& list, SWriteStream& stream);
AnnotationList ReadAnnotationList(SReadStream& stream,
                                  uint64_t length);  // what `length` can't hold is of an unknown format

namespace Tamarind {

// What an image keeps from one layered file for the next, without showing it.
class ImageExtraData : public ImageExtension {
 public:
  AnnotationList& GetAnnotations() { return annotations_; }
  const AnnotationList& GetAnnotations() const { return annotations_; }

  std::unique_ptr<ImageExtension> Clone(CImage& new_image) const override;
  void Assign(const ImageExtension& other) override;

 private:
  AnnotationList annotations_;
};

void RegisterImageExtraData();  // by RegisterPersistence()

// An image that was made before the registration fails an assertion.
ImageExtraData& GetImageExtraData(CImage& image);
const ImageExtraData& GetImageExtraData(const CImage& image);

}  // namespace Tamarind

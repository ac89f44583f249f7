#pragma once

#include <bit>
#include <functional>
#include <memory>

#include "formats/optimized_layer_store.h"
#include "imaging/core/image_ids.h"
#include "imaging/persistence/file_format.h"

class CImage;
class LProgressScope;
class SWriteStream;

// An image file with everything that belongs into it, ready to be written. Different files may be written on different
// threads, as long as nobody changes the document.
class TargetFile {
 public:
  // `frames` holds one picture, or an animation in the timing of a frame set of the document.
  TargetFile(std::unique_ptr<CFileFormat> format, std::endian byte_order, OptimizedLayerStore frames,
             const CImage& document, FrameSetID timing);

  std::endian GetByteOrder() const { return byte_order_; }  // which the stream must have
  void Write(SWriteStream& stream, LProgressScope& progress) const;
  uint64_t MeasureSize(LProgressScope& progress) const;

 private:
  std::unique_ptr<CFileFormat> format_;
  std::endian byte_order_;
  OptimizedLayerStore frames_;
  const CImage& document_;
  FrameSetID timing_;
};

// How many of the next `count` files are worth writing side by side: small ones are, while a large one has work for all
// cores in itself. `get_bounds(i)` tells what the file shows.
size_t CountFilesAtOnce(size_t count, const std::function<GRect(size_t)>& get_bounds);

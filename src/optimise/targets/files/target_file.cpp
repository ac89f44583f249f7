#include "optimise/targets/files/target_file.h"

#include <algorithm>
#include <utility>

#include "foundation/streams/counting_port.h"
#include "foundation/streams/write_stream.h"

TargetFile::TargetFile(std::unique_ptr<CFileFormat> format, std::endian byte_order, OptimizedLayerStore frames,
                       const CImage& document, FrameSetID timing)
    : format_(std::move(format)),
      byte_order_(byte_order),
      frames_(std::move(frames)),
      document_(document),
      timing_(timing) {}

void TargetFile::Write(SWriteStream& stream, LProgressScope& progress) const {
  if (frames_.GetFrameCount(kDefaultSliceGroup) > 1) {
    format_->WriteAnimation(frames_, document_, timing_, stream, progress);
  } else {
    format_->WriteImage(*frames_.Get(kDefaultSliceGroup, 0), stream, progress);
  }
}

uint64_t TargetFile::MeasureSize(LProgressScope& progress) const {
  CountingPort port;
  SWriteStream stream(port, byte_order_);
  Write(stream, progress);
  stream.Finish();
  return port.GetLength();
}

size_t CountFilesAtOnce(size_t count, const std::function<GRect(size_t)>& get_bounds) {
  constexpr int64_t kSmallPicture = 1 << 20;
  constexpr size_t kMostFiles = 32;  // between two reports, which are chances to cancel
  size_t small = 0;
  while (small < std::min(count, kMostFiles) && get_bounds(small).Area() < kSmallPicture) ++small;
  return std::max(small, std::min<size_t>(count, 1));
}

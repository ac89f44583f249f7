#include "formats/optimized_layer_store.h"

#include "foundation/exceptions.h"

void OptimizedLayerStore::Put(ImageRef image, SliceGroupID group, int32_t frame, SliceID slice) {
  std::vector<Frame>& frames = groups_[group];
  NanoTrellis::Require(frame >= 0 && size_t(frame) <= frames.size());
  if (size_t(frame) == frames.size()) frames.emplace_back();
  frames[size_t(frame)][slice] = std::move(image);
}

OptimizedLayerStore::ImageRef OptimizedLayerStore::Get(SliceGroupID group, int32_t frame, SliceID slice) const {
  const auto frames = groups_.find(group);
  if (frames == groups_.end()) return nullptr;
  NanoTrellis::Require(frame >= 0 && size_t(frame) < frames->second.size());
  const auto image = frames->second[size_t(frame)].find(slice);
  return image == frames->second[size_t(frame)].end() ? nullptr : image->second;
}

int32_t OptimizedLayerStore::GetFrameCount(SliceGroupID group, SliceID slice) const {
  const auto frames = groups_.find(group);
  if (frames == groups_.end()) return 0;
  const int32_t count = int32_t(frames->second.size());
  return count > 1 && !frames->second[1].contains(slice) ? 1 : count;
}

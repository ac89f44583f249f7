#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

#include "imaging/core/image/image.h"
#include "target_settings/slice_id.h"

// Stands for the whole picture instead of one of its slices.
inline constexpr SliceID kWholeImageSlice{-2};

// The optimised pictures on their way to the file writers: an image of one layer for each frame and slice.
class OptimizedLayerStore {
 public:
  using ImageRef = std::shared_ptr<const CImage>;

  // Replaces what is stored there. Frames are added in order: one past the last makes a new one, more fails.
  void Put(ImageRef image, SliceGroupID group, int32_t frame, SliceID slice = kWholeImageSlice);

  // Null when there is none. A frame that doesn't exist fails.
  ImageRef Get(SliceGroupID group, int32_t frame, SliceID slice = kWholeImageSlice) const;

  // A slice that is only in the first frame counts one, though its group may be animated.
  int32_t GetFrameCount(SliceGroupID group, SliceID slice = kWholeImageSlice) const;

 private:
  using Frame = std::map<SliceID, ImageRef>;
  std::map<SliceGroupID, std::vector<Frame>> groups_;
};

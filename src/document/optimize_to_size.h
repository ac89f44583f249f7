#pragma once

#include <cstdint>
#include <optional>

#include "target_settings/slice_id.h"

class CImageDocument;
class COptimizationSettings;
class LProgressScope;

// What has to fit into the desired size. The preferences hold these numbers.
enum class SliceMode : int32_t {
  kCurrentSlice = 0,
  kEachSlice = 1,
  kTotal = 2,  // all slices together: each group gets its share by area
};

struct SizeWish {
  int64_t bytes = 32768;
  bool auto_select = true;  // GIF or JPEG, as the picture asks, in place of the current formats
  SliceMode slice_mode = SliceMode::kCurrentSlice;
};

// Gives the targets of a document the best settings whose files fit into a size, one group of slices after the other.
class OptimizeToSizeEngine {
 public:
  explicit OptimizeToSizeEngine(CImageDocument& document) : document_(document) {}

  // The message of `progress` tells each attempt. After a failure or a cancel, finished groups keep their new settings.
  // When the size is out of reach, the targets become as small as they can, and the answer is the size that this gives.
  std::optional<int64_t> Run(const SizeWish& wish, LProgressScope& progress);

  // Whether the current settings of what has to fit have a number to search; several slices need one that has.
  bool CanSearch(SliceMode mode) const;
  // Whether there is one slice to speak of: the only one of the document, or the only selected one if a user made it
  // and it shows an image.
  bool HasCurrentSlice() const;
  SliceID GetCurrentSliceID() const;  // fails an assertion when several are selected, or none of several

  // These measure the slices of a group.
  int64_t GetLargestSliceSize(const COptimizationSettings& settings, SliceGroupID group, LProgressScope& progress);
  int64_t GetTotalSliceSize(const COptimizationSettings& settings, SliceGroupID group, LProgressScope& progress);

 private:
  CImageDocument& document_;
};

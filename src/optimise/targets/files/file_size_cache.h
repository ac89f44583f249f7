#pragma once

#include <cstdint>
#include <optional>

#include "formats/format_helper.h"
#include "imaging/persistence/image_resources.h"
#include "optimise/keyed_cache.h"
#include "optimise/targets/target_request.h"

// The sizes of image files that were really written. A size holds for as long as the file's texts are the same and its
// records as long: what they say differs from file to file, since each gets a date and an identity of its own.
class FileSizeCache {
 public:
  // `picture` is the request that the file is cut from; `records` may be null for "whatever they were".
  std::optional<int64_t> Find(const TargetRequest& picture, const GRect& cell, const FormatMetadata& metadata,
                              const ImageResources* records) const;
  void Store(const TargetRequest& picture, const GRect& cell, const FormatMetadata& metadata,
             const ImageResources& records, int64_t size);

  void Invalidate(const ChangeTest& is_touched);
  // Forgets the sizes of formats that can hold several frames, for the frame sets that `test` picks.
  void InvalidateAnimations(const std::function<bool(FrameSetID)>& test);
  void Trim();
  void Clear() { sizes_.Clear(); }

 private:
  using Key = std::pair<GRegion, TargetRequest>;
  using RecordSizes = std::pair<uint64_t, uint64_t>;
  struct Entry {
    int64_t size;
    FormatMetadata metadata;
    RecordSizes record_sizes;
  };

  static Key MakeKey(TargetRequest picture, const GRect& cell);
  static RecordSizes Measure(const ImageResources& records);

  KeyedCache<Key, Entry> sizes_;
};

#include "optimise/targets/files/file_size_cache.h"

// Only a palette makes a file depend on what lies beside it.
FileSizeCache::Key FileSizeCache::MakeKey(TargetRequest picture, const GRect& cell) {
  const FormatCapabilities& format = GetFormatCapabilities(picture.settings.file_format);
  picture.cells = nullptr;
  if (!format.indexed) picture.region = cell;
  if (HoldsAllFrames(picture.settings.file_format)) picture.frame = 0;
  return {cell, std::move(picture)};
}

FileSizeCache::RecordSizes FileSizeCache::Measure(const ImageResources& records) {
  return {records.GetData(ResourceID::kEXIF).GetSize(), records.GetData(ResourceID::kXMP).GetSize()};
}

std::optional<int64_t> FileSizeCache::Find(const TargetRequest& picture, const GRect& cell,
                                           const FormatMetadata& metadata, const ImageResources* records) const {
  const Entry* entry = sizes_.Find(MakeKey(picture, cell));
  if (!entry || entry->metadata != metadata || (records && entry->record_sizes != Measure(*records))) return {};
  return entry->size;
}

void FileSizeCache::Store(const TargetRequest& picture, const GRect& cell, const FormatMetadata& metadata,
                          const ImageResources& records, int64_t size) {
  sizes_.Store(MakeKey(picture, cell), {size, metadata, Measure(records)});
}

void FileSizeCache::Invalidate(const ChangeTest& is_touched) {
  sizes_.EraseIf([&](const Key& key) { return is_touched(key.second.GetDependence()); });
}

void FileSizeCache::InvalidateAnimations(const std::function<bool(FrameSetID)>& test) {
  sizes_.EraseIf(
      [&](const Key& key) { return HoldsAllFrames(key.second.settings.file_format) && test(key.second.frame_set); });
}

void FileSizeCache::Trim() {
  constexpr size_t kSizesToKeep = 32768;  // four panes of the most cells that a page can have
  // With room to spare, so that not every request has to look through all of them.
  if (sizes_.GetCount() > kSizesToKeep + kSizesToKeep / 4) sizes_.Trim(kSizesToKeep);
}

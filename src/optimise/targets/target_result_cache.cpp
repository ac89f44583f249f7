#include "optimise/targets/target_result_cache.h"

#include <algorithm>

#include "foundation/rounding.h"
#include "imaging/pixels/tiles/tile_walk.h"

using Tamarind::Channel;

namespace {

constexpr int64_t kBytesBesidePixels = 8192;  // so that there is a limit for empty pictures too

int64_t CountTileBytes(const GRect& rect) {
  return DivideUp<int64_t>(rect.Width(), Channel::kTileSize) * DivideUp<int64_t>(rect.Height(), Channel::kTileSize) *
         int64_t{Tamarind::kTileBytes};
}

// Tiles of one value take no memory.
int64_t CountPixelBytes(const Channel& plane) {
  int64_t bytes = 0;
  Tamarind::WalkTiles(plane.GetBounds(), plane.GetBounds(), [&](const Tamarind::TilePiece& tile) {
    if (!plane.GetKnownValue(tile.rect)) bytes += int64_t{Tamarind::kTileBytes};
    return true;
  });
  return bytes;
}

int64_t CountBytes(const TargetResult& result) {
  int64_t bytes = kBytesBesidePixels + CountPixelBytes(result.indexes);
  if (!result.pixels) return bytes;
  for (int i = 0; i < result.pixels->GetColorChannelCount(); ++i)
    bytes += CountPixelBytes(result.pixels->GetChannel(i));
  if (result.pixels->HasAlpha()) bytes += CountPixelBytes(result.pixels->GetChannel(Tamarind::kAlphaChannel));
  return bytes;
}

}  // namespace

int64_t TargetResultCache::EstimateBytes(const GRegion& region, int planes) {
  int64_t bytes = 0;
  for (const GRect& rect : region.GetRects()) bytes += CountTileBytes(rect);
  return kBytesBesidePixels + planes * std::min(bytes, CountTileBytes(region.GetBounds()));
}

TargetResultRef TargetResultCache::FindCachedResult(const TargetRequest& request, Age age) const {
  const auto found = entries_.find(request);
  if (found == entries_.end() || (age == Age::kFresh && !found->second.is_fresh)) return nullptr;
  uses_.splice(uses_.end(), uses_, found->second.use);
  return found->second.result;
}

TargetResultRef TargetResultCache::Store(const TargetRequest& request, TargetResult result) {
  const int64_t bytes = CountBytes(result);
  if (const auto stale = entries_.find(request); stale != entries_.end()) Drop(stale);
  Trim(byte_limit_ - bytes);
  std::list<Entries::iterator> use(1);  // first of all, since memory may run out at each step
  const auto entry =
      entries_.emplace(request, Entry{std::make_shared<const TargetResult>(std::move(result)), bytes, use.begin()});
  use.front() = entry.first;
  uses_.splice(uses_.end(), use);
  bytes_ += bytes;
  return entry.first->second.result;
}

void TargetResultCache::Invalidate(const ChangeTest& is_touched) {
  for (auto& [request, entry] : entries_) entry.is_fresh = entry.is_fresh && !is_touched(request.GetDependence());
}

void TargetResultCache::Clear() {
  for (auto& [request, entry] : entries_) entry.is_fresh = false;
  Trim(byte_limit_ / 4);
}

void TargetResultCache::Drop(Entries::iterator entry) {
  bytes_ -= entry->second.bytes;
  uses_.erase(entry->second.use);
  entries_.erase(entry);
}

void TargetResultCache::Trim(int64_t byte_limit) {
  while (!uses_.empty() && bytes_ > byte_limit) Drop(uses_.front());
}

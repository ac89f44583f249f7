#include "optimise/targets/target_result_cache.h"

#include <algorithm>

int64_t TargetResultCache::CountBytes(const GRegion& region, bool is_indexed) {
  constexpr int64_t kBytesBesidePixels = 8192;  // so that there is a limit for tiny pictures too
  int64_t pixels = 0;
  for (const GRect& rect : region.GetRects()) pixels += rect.Area();
  return kBytesBesidePixels + pixels * (is_indexed ? 1 : 4);
}

TargetResultRef TargetResultCache::FindCachedResult(const TargetRequest& request, Age age) const {
  const auto found = entries_.find(request);
  if (found == entries_.end() || (age == Age::kFresh && !found->second.is_fresh)) return nullptr;
  found->second.last_use = ++uses_;
  return found->second.result;
}

TargetResultRef TargetResultCache::Store(const TargetRequest& request, TargetResult result) {
  const int64_t bytes = CountBytes(request.region, !result.pixels);
  if (const auto stale = entries_.extract(request)) bytes_ -= stale.mapped().bytes;
  Trim(byte_limit_ - bytes);
  const Entry& entry = entries_[request] = {std::make_shared<const TargetResult>(std::move(result)), bytes, ++uses_};
  bytes_ += bytes;
  return entry.result;
}

void TargetResultCache::Invalidate(const ChangeTest& is_touched) {
  for (auto& [request, entry] : entries_) entry.is_fresh = entry.is_fresh && !is_touched(request.GetDependence());
}

void TargetResultCache::Clear() {
  for (auto& [request, entry] : entries_) entry.is_fresh = false;
  Trim(byte_limit_ / 4);
}

void TargetResultCache::Trim(int64_t byte_limit) {
  while (!entries_.empty() && bytes_ > byte_limit) {
    const auto oldest = std::ranges::min_element(entries_, {}, [](const auto& entry) { return entry.second.last_use; });
    bytes_ -= oldest->second.bytes;
    entries_.erase(oldest);
  }
}

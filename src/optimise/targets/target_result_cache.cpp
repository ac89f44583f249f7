#include "optimise/targets/target_result_cache.h"

#include <algorithm>

std::optional<Tamarind::Channel> TargetResultCache::Find(const TargetRequest& request) {
  auto found = results_.find(request);
  if (found == results_.end()) return {};
  found->second.last_use = ++uses_;
  return found->second.indexes;
}

void TargetResultCache::Store(const TargetRequest& request, const Tamarind::Channel& indexes) {
  const int64_t bytes = indexes.GetBounds().Area();
  while (!results_.empty() && !HasRoomFor(bytes)) DropOldest();
  if (results_.emplace(request, Result{indexes, ++uses_}).second) bytes_ += bytes;
}

void TargetResultCache::Clear() {
  results_.clear();
  bytes_ = 0;
}

void TargetResultCache::DropOldest() {
  auto oldest = std::ranges::min_element(results_, {}, [](const auto& entry) { return entry.second.last_use; });
  bytes_ -= oldest->second.indexes.GetBounds().Area();
  results_.erase(oldest);
}

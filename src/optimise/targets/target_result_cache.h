#pragma once

#include <cstdint>
#include <map>

#include "optimise/keyed_cache.h"
#include "optimise/targets/target_request.h"
#include "optimise/targets/target_result.h"

// Optimised pictures by request. One that a change of the document has touched stays as a stale picture, which a pane
// may show until there is a new one. When they take too much memory the one that wasn't asked for the longest goes.
class TargetResultCache {
 public:
  static constexpr int64_t kUsualByteLimit = int64_t{1} << 29;

  void SetByteLimit(int64_t bytes) { byte_limit_ = bytes; }
  static int64_t CountBytes(const GRegion& region, bool is_indexed);  // that such a picture takes
  bool HasRoomFor(int64_t bytes) const { return bytes <= byte_limit_; }

  TargetResultRef FindCachedResult(const TargetRequest& request, Age age) const;  // null when there is none
  bool IsCached(const TargetRequest& request) const { return FindCachedResult(request, Age::kFresh) != nullptr; }
  TargetResultRef Store(const TargetRequest& request, TargetResult result);  // in place of a stale one

  void Invalidate(const ChangeTest& is_touched);
  void Clear();  // all become stale, and only the newest of them stay

 private:
  struct Entry {
    TargetResultRef result;
    int64_t bytes = 0;
    mutable uint64_t last_use = 0;
    bool is_fresh = true;
  };

  void Trim(int64_t byte_limit);

  int64_t byte_limit_ = kUsualByteLimit;
  int64_t bytes_ = 0;
  mutable uint64_t uses_ = 0;
  std::map<TargetRequest, Entry> entries_;
};

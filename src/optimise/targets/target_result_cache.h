#pragma once

#include <cstdint>
#include <list>
#include <map>

#include "optimise/keyed_cache.h"
#include "optimise/targets/target_request.h"
#include "optimise/targets/target_result.h"

// Optimised pictures by request. One that a change of the document has touched stays as a stale picture, which a pane
// may show until there is a new one. When they take too much memory the one that wasn't asked for the longest goes.
class TargetResultCache {
 public:
  static constexpr int64_t kUsualByteLimit = int64_t{384} << 20;

  void SetByteLimit(int64_t bytes) { byte_limit_ = bytes; }
  static int64_t EstimateBytes(const GRegion& region, int planes);  // that such a picture will take
  bool HasRoomFor(int64_t bytes) const { return bytes <= byte_limit_; }

  TargetResultRef FindCachedResult(const TargetRequest& request, Age age) const;  // null when there is none
  bool IsCached(const TargetRequest& request) const { return FindCachedResult(request, Age::kFresh) != nullptr; }
  TargetResultRef Store(const TargetRequest& request, TargetResult result);  // in place of a stale one

  void Invalidate(const ChangeTest& is_touched);
  void Clear();  // all become stale, and only the newest of them stay

 private:
  struct Entry;
  using Entries = std::map<TargetRequest, Entry>;
  struct Entry {
    TargetResultRef result;
    int64_t bytes;
    std::list<Entries::iterator>::iterator use;
    bool is_fresh = true;
  };

  void Drop(Entries::iterator entry);
  void Trim(int64_t byte_limit);

  int64_t byte_limit_ = kUsualByteLimit;
  int64_t bytes_ = 0;
  Entries entries_;
  mutable std::list<Entries::iterator> uses_;  // all entries; the one that was asked for last stands last
};

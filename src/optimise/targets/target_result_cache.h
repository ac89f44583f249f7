#pragma once

#include <cstdint>
#include <map>
#include <optional>

#include "imaging/core/pixels/channel.h"
#include "optimise/targets/target_request.h"

// Optimised pictures by request, as entries of their palettes. When they take too much memory the one that wasn't asked
// for the longest goes.
class TargetResultCache {
 public:
  explicit TargetResultCache(int64_t byte_limit = int64_t{1} << 29) : byte_limit_(byte_limit) {}

  std::optional<Tamarind::Channel> Find(const TargetRequest& request);
  bool Contains(const TargetRequest& request) const { return results_.contains(request); }
  void Store(const TargetRequest& request, const Tamarind::Channel& indexes);
  bool HasRoomFor(int64_t bytes) const { return bytes_ + bytes <= byte_limit_; }
  void Clear();

 private:
  struct Result {
    Tamarind::Channel indexes;
    uint64_t last_use;
  };

  void DropOldest();

  int64_t byte_limit_;
  int64_t bytes_ = 0;
  uint64_t uses_ = 0;
  std::map<TargetRequest, Result> results_;
};

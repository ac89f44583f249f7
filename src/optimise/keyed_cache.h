#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <map>
#include <mutex>
#include <utility>
#include <vector>

// Which values a look into a cache accepts: those that hold, or also those that held before the document changed.
enum class Age { kFresh, kAny };

// Values that are worked out once for each key. Several threads may ask; when two of them miss the same value, both
// work it out and the first one counts. Values go only when their owner says so, which it does between requests, on its
// own thread: until then references to them are good.
template <class Key, class Value>
class KeyedCache {
 public:
  // Replaces a stale value. When `make` fails, nothing changes.
  template <class Make>
  const Value& GetOrMake(const Key& key, const Make& make) {
    if (const Value* known = Find(key)) return *known;
    Value value = make();
    std::lock_guard lock(mutex_);
    auto entry = entries_.find(key);
    if (entry == entries_.end() || !entry->second.is_fresh)
      entry = entries_.insert_or_assign(key, Entry{std::move(value), ++uses_}).first;
    return entry->second.value;
  }

  // Null when there is none.
  const Value* Find(const Key& key, Age age = Age::kFresh) const {
    std::lock_guard lock(mutex_);
    const auto found = entries_.find(key);
    if (found == entries_.end() || (age == Age::kFresh && !found->second.is_fresh)) return nullptr;
    found->second.last_use = ++uses_;
    return &found->second.value;
  }

  void Store(const Key& key, Value value) { entries_.insert_or_assign(key, Entry{std::move(value), ++uses_}); }

  // Each asks `test(key)`.
  template <class Test>
  void EraseIf(const Test& test) {
    std::erase_if(entries_, [&](const auto& entry) { return test(entry.first); });
  }
  template <class Test>
  void MakeStaleIf(const Test& test) {
    for (auto& [key, entry] : entries_) entry.is_fresh = entry.is_fresh && !test(key);
  }
  void MakeStale() {
    for (auto& [key, entry] : entries_) entry.is_fresh = false;
  }

  // When there are more values than that, those that weren't asked for the longest go.
  void Trim(size_t limit) {
    if (entries_.size() <= limit) return;
    std::vector<uint64_t> uses;
    for (const auto& [key, entry] : entries_) uses.push_back(entry.last_use);
    const auto newest_to_go = uses.end() - ptrdiff_t(limit) - 1;
    std::ranges::nth_element(uses, newest_to_go);
    std::erase_if(entries_, [&](const auto& entry) { return entry.second.last_use <= *newest_to_go; });
  }

  size_t GetCount() const { return entries_.size(); }
  void Clear() { entries_.clear(); }

 private:
  struct Entry {
    Value value;
    mutable uint64_t last_use;
    bool is_fresh = true;
  };

  mutable std::mutex mutex_;
  mutable uint64_t uses_ = 0;
  std::map<Key, Entry> entries_;
};

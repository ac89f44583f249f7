#pragma once

#include <cstddef>
#include <map>
#include <mutex>
#include <utility>

// Values that are worked out once for each key. Several threads may ask; when two of them miss the same value, both
// work it out and the first one counts.
template <class Key, class Value>
class KeyedCache {
 public:
  // Good until the next Clear(). When `make` fails, nothing is kept.
  template <class Make>
  const Value& GetOrMake(const Key& key, const Make& make) {
    {
      std::lock_guard lock(mutex_);
      if (auto found = values_.find(key); found != values_.end()) return found->second;
    }
    Value value = make();
    std::lock_guard lock(mutex_);
    return values_.emplace(key, std::move(value)).first->second;
  }

  size_t GetCount() const { return values_.size(); }
  void Clear() { values_.clear(); }

 private:
  std::mutex mutex_;
  std::map<Key, Value> values_;
};

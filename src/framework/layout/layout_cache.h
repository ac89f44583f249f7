#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "foundation/files/file_path.h"
#include "foundation/values/value.h"

// Keeps the descriptions that layouts were turned into, by the layouts' names, and can keep them in a file between
// runs. A `stamp` names all that the descriptions depend on; a file with another one is stale.
class LayoutCache {
 public:
  // Keeps a description whose "cacheLayout" is true; every one when told so, and after a failed Load.
  void SetCachesAll(bool caches_all) { caches_all_ = caches_all; }
  void CacheLayout(const Value& description, std::string_view name);
  Value LookupCachedLayout(std::string_view name) const;  // void when there is none
  void Clear() { layouts_.RemoveAll(); }

  // False when the file is missing, stale, damaged or not to be used: the cache is then empty and the file is gone.
  bool Load(const FilePath& file, const std::string& stamp, bool may_use_file);
  void Save(const FilePath& file, const std::string& stamp);   // unless the file has it all
  void Flush(const FilePath& file, const std::string& stamp);  // saves, and is as new

 private:
  ValueDictionary layouts_;
  bool caches_all_ = false;
  bool is_dirty_ = true;
};

// The layouts in the bytes of a cache file; nothing when they are stale or damaged.
std::optional<ValueDictionary> ParseLayoutCache(std::span<const uint8_t> bytes, const std::string& stamp);

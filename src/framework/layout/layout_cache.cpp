/*
 * Keeps layout descriptions in a dictionary and moves them to and from a stamped file. Load comes
 * before CacheLayout, since it replaces whatever is held; its outcome also decides whether later
 * descriptions are all kept or only those that ask for it. Save writes only after a change and
 * then sets the preference without which Load won't read the file.
 */
#include "framework/layout/layout_cache.h"

#include "foundation/files/file_system.h"
#include "foundation/files/safe_file_writer.h"
#include "foundation/values/value_stream.h"
#include "framework/core/properties/property_scope.h"

namespace {

// Deleting the preferences thus also gets rid of the cache.
const char* const kHasCacheKey = "HasPaletteCache";

bool AsksToBeCached(const Value& description) {
  if (description.GetType() != ValueType::kDictionary) return false;
  const Value& wish = description.GetDictionary().Get("cacheLayout");
  return wish == Value(true) || wish == Value(1);  // the layout language's `true` is a number
}

std::optional<ValueDictionary> ReadLayouts(const FilePath& file, const std::string& stamp) {
  try {
    // A file that can't be read is treated like a stale one, so the caller sees a single kind of
    // failure.
    return ParseLayoutCache(ReadWholeFile(file), stamp);
  } catch (const NanoTrellis::StringException&) {
    return {};
  }
}

}  // namespace

void LayoutCache::CacheLayout(const Value& description, std::string_view name) {
  if (!caches_all_ && !AsksToBeCached(description)) return;
  layouts_.Set(Atom(name), description);
  is_dirty_ = true;
}

Value LayoutCache::LookupCachedLayout(std::string_view name) const { return layouts_.Get(Atom(name)); }

bool LayoutCache::Load(const FilePath& file, const std::string& stamp, bool may_use_file) {
  const bool is_wanted = may_use_file && GetGlobalProperties().HasProperty(kHasCacheKey);
  const std::optional<ValueDictionary> layouts = is_wanted ? ReadLayouts(file, stamp) : std::nullopt;
  layouts_ = layouts.value_or(ValueDictionary());
  // A good file already has everything worth keeping, so both flags go off; otherwise the cache is
  // filled anew and must be written.
  caches_all_ = is_dirty_ = !layouts;
  if (!layouts && Exists(file)) DeleteFile(file);
  return layouts.has_value();
}

void LayoutCache::Save(const FilePath& file, const std::string& stamp) {
  if (!is_dirty_) return;
  // The byte order has to match the one in ParseLayoutCache.
  StSafeFileWriter writer(file, std::endian::big);
  WriteValueToStream(writer.GetStream(), ValueDictionary{{"stamp", stamp}, {"layouts", layouts_}});
  writer.Commit();
  // Set only after the commit: if writing throws, the cache stays dirty and the preference isn't
  // touched.
  GetGlobalProperties().SetInteger(kHasCacheKey, 1);
  is_dirty_ = false;
}

void LayoutCache::Flush(const FilePath& file, const std::string& stamp) {
  // If this throws, the reset below is skipped and the layouts are still held.
  Save(file, stamp);
  *this = {};
}

std::optional<ValueDictionary> ParseLayoutCache(std::span<const uint8_t> bytes, const std::string& stamp) {
  try {
    SReadStream stream(bytes, std::endian::big);
    const ValueDictionary content = ReadValueFromStream(stream).GetDictionary();
    if (content.Get("stamp") == Value(stamp)) return content.Get("layouts").GetDictionary();
  } catch (const NanoTrellis::StringException&) {  // cut short, or not what it should hold
  }
  return {};
}

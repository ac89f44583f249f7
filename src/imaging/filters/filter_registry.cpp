/*
 * Keeps one map from name to owned filter, built on first use and shared by the functions below;
 * those who find or visit a filter only borrow it until it is unregistered or the registry is
 * cleared.
 */
#include "imaging/filters/filter_registry.h"

#include <map>

#include "foundation/values/descriptor_keys.h"

using NanoTrellis::UnicodeString;
using Tamarind::Filter;

namespace {

using FilterRegistry = std::map<UnicodeString, std::unique_ptr<Filter>>;

FilterRegistry& GetRegistry() {
  static FilterRegistry registry;
  return registry;
}

}  // namespace

std::unique_ptr<Filter> RegisterFilter(std::unique_ptr<Filter> filter) {
  std::unique_ptr<Filter>& entry = GetRegistry()[filter->GetName()];
  // A new name has just got an empty entry, so the swap leaves `filter` null; a taken name keeps
  // its holder.
  if (!entry) entry.swap(filter);
  return filter;
}

std::unique_ptr<Filter> UnregisterFilter(const Filter& filter) {
  auto entry = GetRegistry().extract(filter.GetName());
  return entry ? std::move(entry.mapped()) : nullptr;
}

Filter* FindFilterByName(const UnicodeString& name) {
  const auto found = GetRegistry().find(name);
  return found != GetRegistry().end() ? found->second.get() : nullptr;
}

Filter* FindFilterByID(Atom id) {
  if (DescriptorKeysEqual(id, "null")) return nullptr;
  for (const auto& [name, filter] : GetRegistry()) {
    if (DescriptorKeysEqual(filter->GetID(), id)) return filter.get();
  }
  return nullptr;
}

void EnumerateFilters(const std::function<void(Filter&)>& visit) {
  // `visit` must not unregister the filter it is given, as that would invalidate the loop's
  // iterator.
  for (const auto& [name, filter] : GetRegistry()) visit(*filter);
}

SInitializer MakeFilterInitializer() {
  return {.initialize = {}, .terminate = [] { GetRegistry().clear(); }};
}

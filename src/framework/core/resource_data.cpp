/*
 * Finds resources through the platform by type and name, and searches bytes for a pattern. Loading
 * and asking map the type in the same way, so they agree on what exists.
 */
#include "framework/core/resource_data.h"

#include <string>

#include "foundation/exceptions.h"
#include "foundation/text/four_char_code.h"
#include "platform/resources.h"

namespace {

uint32_t StoredType(uint32_t type) {
  for (uint32_t icon : {FourCC("ics4"), FourCC("ics8"), FourCC("icl4"), FourCC("icl8")}) {
    // Asking for "icl8" searches under "ICON"; a type outside the list passes unchanged.
    if (type == icon) return FourCC("ICON");
  }
  return type;
}

}  // namespace

std::span<const uint8_t> LoadResourceData(uint32_t type, std::string_view name) {
  const auto bytes = platform::FindResource(StoredType(type), name);
  if (!bytes) NanoTrellis::ThrowNullPointerException();
  return *bytes;
}

bool HasResourceData(uint32_t type, std::string_view name) {
  return platform::FindResource(StoredType(type), name).has_value();
}

bool ContainsBytes(std::span<const uint8_t> bytes, std::string_view pattern) {
  return std::string(bytes.begin(), bytes.end()).find(pattern) != std::string::npos;
}

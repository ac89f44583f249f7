#include "platform/resources.h"

#include "platform/text/ascii.h"

namespace platform {
namespace {

bool EqualWithoutCase(std::string_view a, std::string_view b) {
  return a.size() == b.size() && ToLowerASCII(a) == ToLowerASCII(b);
}

}  // namespace

std::optional<std::span<const uint8_t>> FindResource(uint32_t type, std::string_view name) {
  const char type_name[] = {char(type >> 24), char(type >> 16), char(type >> 8), char(type)};
  for (const Resource* resource = kResources; resource->type; ++resource) {
    if (EqualWithoutCase(resource->type, {type_name, sizeof type_name}) && EqualWithoutCase(resource->name, name)) {
      return std::span(resource->begin, resource->end);
    }
  }
  return {};
}

}  // namespace platform

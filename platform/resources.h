#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>

// Files that the build puts into the library: texts and pictures of the program itself.
namespace platform {

// The bytes of a resource, or nothing when there is none. `type` is a four-character code, such as 'TEXT'. Letter case
// doesn't matter. The bytes live as long as the library.
std::optional<std::span<const uint8_t>> FindResource(uint32_t type, std::string_view name);

struct Resource {
  const char* type;
  const char* name;
  const uint8_t* begin;
  const uint8_t* end;
};
extern const Resource kResources[];  // made by the build; ends with an empty row

}  // namespace platform

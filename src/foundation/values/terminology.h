#pragma once

#include <cstdint>
#include <string_view>

// The four-character code under which the editor knows a term such as "opacity", or 0 for a name without one. Letter
// case counts.
uint32_t LookupTerminologyCode(std::string_view name);

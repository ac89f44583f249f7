#include "host/actions/string_ids.h"

#include <algorithm>
#include <mutex>
#include <vector>

namespace {

// Documents are opened while the plug-in works.
std::mutex names_mutex;

// A name's code is its place here, from 1. Four letters are always far above.
std::vector<std::string>& Names() {
  static std::vector<std::string> names;
  return names;
}

}  // namespace

uint32_t CodeOfName(std::string_view name) {
  const std::lock_guard lock(names_mutex);
  std::vector<std::string>& names = Names();
  auto found = std::find(names.begin(), names.end(), name);
  if (found == names.end()) found = names.insert(names.end(), std::string(name));
  return uint32_t(found - names.begin()) + 1;
}

std::string NameOfCode(uint32_t code) {
  const std::lock_guard lock(names_mutex);
  return code >= 1 && code <= Names().size() ? Names()[code - 1] : std::string();
}

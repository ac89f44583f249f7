#pragma once

#include <string>
#include <vector>

namespace platform {

// The languages that the installed fonts of a family can write, as "ja" or "zh-cn"; none when there is no such family.
// The first call loads the system's font library, which takes its time.
std::vector<std::string> GetFontLanguages(const std::string& family);

}  // namespace platform

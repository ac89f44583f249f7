#pragma once

#include <string>

namespace platform {

// Whether this is an ordinary file that begins as the pictures do that browsers show. Its name doesn't matter.
bool IsPictureFile(const std::string& path);

}  // namespace platform

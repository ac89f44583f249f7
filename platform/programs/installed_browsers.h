#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace platform {

// The programs whose desktop entries say that they open web addresses, the user's default first. Each is an absolute
// path, as it was found: a link isn't followed.
std::vector<std::string> FindInstalledBrowsers();

// The program that the text of a desktop entry starts for a web address, as the entry names it. Empty for an entry
// that is hidden or no browser's, and for a launcher that needs a terminal, or arguments beside the address.
std::string GetBrowserOfDesktopEntry(std::string_view entry);

bool IsRunnableFile(const std::string& path);

}  // namespace platform

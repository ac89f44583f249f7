#pragma once

#include <string>
#include <string_view>
#include <vector>

// Launch parameters travel as one text: arguments with blanks between them, and in double quotes where they hold some.
namespace Tanager {

std::vector<std::string> SplitArguments(std::string_view text);
std::string GetCommandLineTail();  // this process's own

bool StartProcess(std::string_view path, std::string_view arguments);  // the path may stand in double quotes

}  // namespace Tanager

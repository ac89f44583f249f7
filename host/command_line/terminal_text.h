#pragma once

#include <string>
#include <string_view>

// A text of one line for the terminal. File names and the words of documents may hold control characters, which would
// steer it: they show as "\x1b".
std::string MakeTerminalText(std::string_view text);

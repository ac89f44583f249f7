#pragma once

#include <iosfwd>
#include <string>
#include <string_view>

// A text of one line for the terminal. File names and the words of documents may hold control characters, which would
// steer it: they show as "\x1b".
std::string MakeTerminalText(std::string_view text);

// A line of its own for the user.
void Tell(std::ostream& errors, const std::string& text);

#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace platform {

// Starts a program that lives on by itself: it works in its own folder, inherits no open file and no terminal, and is
// nobody's child. No shell sees the path or the arguments. False when it could not be executed, or ended at once with
// an error.
bool StartProgram(const std::string& path, const std::vector<std::string>& arguments);

std::vector<std::string> GetOwnArguments();  // without the program's name
uint32_t GetProcessID();

}  // namespace platform

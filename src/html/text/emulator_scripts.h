#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// The lines that ask the device emulator to show a file. Paths come as they are.

std::u16string MakeEmulateScript(std::u16string_view path);

// For SVG, whose profile is 0 for all of it, 1 for Basic, 2 for Tiny and 3 for Tiny Plus. Empty without a path or a
// profile.
std::u16string MakeEmulateVersionScript(int32_t profile, std::u16string_view version, std::u16string_view path);

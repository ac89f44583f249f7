// Keys, types and values with a name instead of four letters: each name has a code of its own while the program runs.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

uint32_t CodeOfName(std::string_view name);

// The name behind a code; empty for four letters.
std::string NameOfCode(uint32_t code);

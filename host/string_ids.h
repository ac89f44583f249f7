// Keys, types and values with a name instead of four letters: each name has a code of its own while the program runs.
#ifndef TRIMWELL_HOST_STRING_IDS_H
#define TRIMWELL_HOST_STRING_IDS_H

#include <cstdint>
#include <string>
#include <string_view>

uint32_t CodeOfName(std::string_view name);

// The name behind a code; empty for four letters.
std::string NameOfCode(uint32_t code);

#endif

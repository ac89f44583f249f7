#pragma once

#include <cstdint>
#include <string>

// What the nth file of the same name gets behind it: "-07", "-7", "-007", "G" or "g", by the saving settings' behaviour
// for duplicate names. Nothing for the number 0 and for behaviours that have no name.
std::u16string MakeNumberSuffix(int32_t number, int32_t behavior);

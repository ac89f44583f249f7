#pragma once

#include <string>
#include <string_view>

// Text in the 8-bit encodings that files name: Mac OS Roman (with the euro sign) and Windows code page 1252.
//
// Curly quotation marks become straight ones. A character that the encoding lacks is written as something readable
// where there is such a thing ("TM"), else as "?", and `lossy` is set.
std::string WStringToMacRoman(std::u16string_view text, bool* lossy = nullptr);
std::string WStringToWindowsLatin(std::u16string_view text, bool* lossy = nullptr);

std::u16string MacRomanToWString(std::string_view text);
std::u16string WindowsLatinToWString(std::string_view text);

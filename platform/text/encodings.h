#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace platform {

inline constexpr int kUTF8CodePage = 65001;

// Text in the encoding of a Windows code page number: 932, 936, 949, 950, 1250 to 1258, the Mac's from 10000 on, 28591
// and its kin, 65001 for UTF-8. What has no code on the other side becomes "?" and sets `lossy`. An unknown code page
// is taken for UTF-8.
std::string EncodeText(std::u16string_view text, int code_page, bool* lossy = nullptr);
std::u16string DecodeText(std::string_view text, int code_page, bool* lossy = nullptr);

bool IsKnownCodePage(int code_page);

// Code page 1252, in which older programs write texts into pictures. Needs nothing of the system, which may lack the
// other code pages.
char16_t DecodeWindowsLatin(uint8_t byte);

}  // namespace platform

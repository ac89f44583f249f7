#pragma once

#include <cstddef>
#include <string>
#include <string_view>

// Three rules that make names from documents and users fit for files. They take a bare name, before it is joined to a
// folder, and cut it so that `reserve` bytes can be added. Characters that other systems forbid are replaced too, since
// pages travel.

constexpr size_t kMaxNameLength = 255;  // bytes of UTF-8

std::string SanitizeName(std::string_view name, size_t reserve = 0);       // for any file system
std::string SanitizeWebName(std::string_view name, size_t reserve = 0);    // without blanks, for addresses
std::string SanitizeShortName(std::string_view name, size_t reserve = 0);  // 31 bytes, not hidden, no colon

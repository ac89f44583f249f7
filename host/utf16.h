#ifndef TRIMWELL_HOST_UTF16_H
#define TRIMWELL_HOST_UTF16_H

#include <string>
#include <string_view>

// What isn't valid becomes U+FFFD in either direction.
std::u16string ToUTF16(std::string_view text);
std::string ToUTF8(std::u16string_view text);

#endif

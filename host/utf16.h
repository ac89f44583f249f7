#pragma once

#include <string>
#include <string_view>

#include "platform/encodings.h"

inline constexpr int kUTF8 = 65001;  // number of its code page

inline std::u16string ToUTF16(std::string_view text) { return platform::DecodeText(text, kUTF8); }
inline std::string ToUTF8(std::u16string_view text) { return platform::EncodeText(text, kUTF8); }

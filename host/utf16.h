#pragma once

#include <string>
#include <string_view>

#include "platform/text/encodings.h"

inline std::u16string ToUTF16(std::string_view text) { return platform::DecodeText(text, platform::kUTF8CodePage); }
inline std::string ToUTF8(std::u16string_view text) { return platform::EncodeText(text, platform::kUTF8CodePage); }

#pragma once

#include <string>
#include <string_view>

#include "foundation/text/unicode_string.h"

// The texts of the editor, of paths and of the system are UTF-8: "native" text.

// Bytes that are no UTF-8 become U+FFFD each, so that any text can be shown.
std::u16string NativeToWString(std::string_view text);
inline std::string WStringToNativeString(std::u16string_view text) { return NanoTrellis::UTF16ToUTF8(text); }

inline std::string UnicodeToNativeString(const NanoTrellis::UnicodeString& text) { return text.UTF8(); }
NanoTrellis::UnicodeString UnicodeStringFromNative(std::string_view text);

inline size_t NativeByteLength(const NanoTrellis::UnicodeString& text) { return text.GetUTF8Length(); }

// The whole characters that fit into `limit` bytes.
std::string_view TruncateNativeText(std::string_view text, size_t limit);
NanoTrellis::UnicodeString TruncateToNativeBytes(const NanoTrellis::UnicodeString& text, size_t limit);

#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// XMP is UTF-8. EXIF and IPTC don't say what their texts are.

int UTF8SequenceLength(uint8_t byte);     // its leading one bits: 0 for ASCII, 1 for a byte that continues a sequence
bool IsValidUTF8(std::string_view text);  // whole sequences, whatever they stand for

// What isn't UTF-8 already is taken as code page 1252, as older programs wrote it. A text that `may_be_cut` at any byte
// is also UTF-8 when only its last sequence isn't whole, and loses that.
std::string NativeToUTF8(std::string_view text, bool may_be_cut = false);
std::string UTF8ToNative(std::string_view text);  // our own texts are UTF-8, too: only what is no character changes

#pragma once

#include <cstddef>
#include <string>
#include <string_view>

std::u16string ToUpperString(std::u16string_view text);
std::u16string ToLowerString(std::u16string_view text);

// The text without the spaces at its start, its end or both; tabs and other blanks stay.
std::u16string TrimLeadingBlanks(std::u16string_view text);
std::u16string TrimTrailingBlanks(std::u16string_view text);
std::u16string TrimBlanks(std::u16string_view text);

// What stands before the last full stop; everything when there is none.
std::u16string StripExtension(std::u16string_view text);

// What follows the last occurrence of `unit`; nothing when there is none.
std::u16string TextAfterLast(std::u16string_view text, char16_t unit);

std::u16string DropLast(std::u16string_view text, size_t count);
std::u16string RemoveTrailingEllipsis(std::u16string_view text);  // the one character, then three full stops
std::u16string StripTrailingNumber(std::u16string_view text);     // "Layer 2" becomes "Layer"

// These work between two indexes, both included; a `last` below 0 is the end.
std::u16string ReplaceChar(std::u16string text, char16_t from, char16_t to, size_t first = 0, ptrdiff_t last = -1);
std::u16string RemoveChar(std::u16string text, char16_t unit, size_t first = 0, ptrdiff_t last = -1);

// Replaces every `from`, which isn't empty, and tells how many there were. What was put in isn't searched again.
size_t ReplaceText(std::u16string& text, std::u16string_view from, std::u16string_view to);

// Replaces every ^n, with n from 0 to 9, and tells how many there were.
size_t ReplaceCaretParam(std::u16string& text, int n, std::u16string_view replacement);

// Labels mark the key that chooses them with "&", written "&&" for the character itself. Takes the marks away, also a
// whole "(&S)" unless it is to be kept, and what follows a backspace.
std::u16string StripMnemonics(std::u16string text, bool keep_bracketed = false);
std::u16string EscapeAmpersands(std::u16string text);

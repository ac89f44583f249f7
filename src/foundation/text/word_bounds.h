#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "foundation/text/char_classes.h"
#include "foundation/text/languages.h"

// Characters and words of a text in the code page of a language, where a character may have two bytes. Offsets count
// bytes.

// The bytes of the character that the offset falls on; none at the end.
std::string_view NativeCharAt(std::string_view text, size_t offset, LanguageID locale);

// Characters are numbered from 1. An offset inside a character gives the next one, a number beyond the text its length.
size_t CharNumberAtByte(size_t offset, std::string_view text, LanguageID locale);
size_t ByteOffsetOfChar(size_t number, std::string_view text, LanguageID locale);

bool IsSpaceClass(CharClass char_class);  // blanks and control characters
bool IsPunctClass(CharClass char_class);  // punctuation and symbols
bool IsWhiteSpaceAt(std::string_view text, size_t offset, LanguageID locale);
bool IsWordBreakAt(std::string_view text, size_t offset, LanguageID locale);  // white space or punctuation

// What kind of writing a character is, as bits. A word is a run of characters of one kind.
namespace word_class {
constexpr uint16_t kNonspacing = 0x01, kDiacritic = 0x02, kSymbol = 0x08, kKatakana = 0x10, kHiragana = 0x20;
constexpr uint16_t kHalfWidth = 0x40, kFullWidth = 0x80, kIdeograph = 0x100, kLetter = 0x8000;
constexpr uint16_t kPlain = kLetter | kHalfWidth;  // letters and digits of scripts that set blanks between words
}  // namespace word_class

// Gives the same class to the characters that make up one word; `classes` has one for each character of the text.
void NormalizeWordClasses(std::span<uint16_t> classes, std::string_view text);

struct WordBounds {
  size_t start = 0;
  size_t end = 0;  // behind the word

  friend bool operator==(const WordBounds&, const WordBounds&) = default;
};
// The word around an offset. With `plain_words_only` any other character is a word by itself.
WordBounds FindWordBounds(std::string_view text, size_t offset, LanguageID locale, bool plain_words_only);

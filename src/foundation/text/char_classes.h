#pragma once

#include <cstdint>

// Letters and digits of all scripts, whatever the system's locale.

// The letter's partner in the other case where it has exactly one; any other character unchanged.
char16_t ToUpperChar(char16_t character);
char16_t ToLowerChar(char16_t character);

// 0 to 9 for a decimal digit of any script, else -1.
int DigitValue(char16_t character);

// The general categories of Unicode. The upper four bits name the family.
enum class CharCategory : uint8_t {
  kUnassigned = 0x00,
  kSurrogateOrPrivate = 0x20,
  kNonspacingMark = 0x81,
  kSpacingMark,
  kEnclosingMark,
  kDigit = 0x91,
  kLetterNumber,
  kOtherNumber,
  kSpace = 0xA1,
  kLineSeparator,
  kParagraphSeparator,
  kUpperCase = 0xB1,
  kLowerCase,
  kTitleCase,
  kModifierLetter,
  kOtherLetter,
  kDash = 0xC1,
  kOpening,
  kClosing,
  kConnector,
  kInitialQuote,
  kFinalQuote,
  kOtherPunctuation,
  kMathSymbol = 0xD1,
  kCurrencySymbol,
  kModifierSymbol,
  kOtherSymbol,
  kPrivateSurrogate = 0xE0,
  kControl = 0xF1,
  kFormat,
};

struct CharClass {
  CharCategory category;
  uint8_t detail;    // of a digit, its value
  char16_t partner;  // the letter in the other case; 0 for none

  // Whether the category is of the family that `member` belongs to.
  bool IsLike(CharCategory member) const { return uint8_t(category) >> 4 == uint8_t(member) >> 4; }
};
CharClass GetCharClass(char16_t character);

inline bool IsUpperChar(char16_t character) { return GetCharClass(character).category == CharCategory::kUpperCase; }
inline bool IsLowerChar(char16_t character) { return GetCharClass(character).category == CharCategory::kLowerCase; }
inline bool IsAlphaChar(char16_t character) { return GetCharClass(character).IsLike(CharCategory::kOtherLetter); }
inline bool IsDigitChar(char16_t character) { return DigitValue(character) >= 0; }
inline bool IsAlphaNumericChar(char16_t character) { return IsAlphaChar(character) || IsDigitChar(character); }
inline bool IsBlankChar(char16_t character) { return character == u' ' || character == u'\t'; }
bool IsWhiteSpaceChar(char16_t character);  // blanks of all widths and line ends

bool IsWideCJKChar(char16_t character);  // takes a whole square in East Asian text

#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "platform/locale.h"

// A language by the number that documents and fonts give it: the language in the lower 10 bits, the country above.
using LanguageID = uint16_t;

constexpr LanguageID kSystemLanguage = 2048;  // stands for the user's
constexpr LanguageID kArabic = 1, kChinese = 4, kHebrew = 13, kJapanese = 17, kKorean = 18;
constexpr LanguageID kEnglishUS = 1033, kTraditionalChinese = 1028, kSimplifiedChinese = 2052;

constexpr LanguageID PrimaryLanguage(LanguageID language) { return language & 0x3FF; }

LanguageID GetSystemLanguage();                          // from the environment; files and pages never depend on it
LanguageID LanguageCodeToLocale(std::string_view code);  // "de", "enuk", "zhc "; kSystemLanguage for an unknown one

bool IsNonCJKLanguage(LanguageID language);
inline bool IsSystemLanguageCJK() { return !IsNonCJKLanguage(GetSystemLanguage()); }
bool IsRightToLeftLanguage(LanguageID language);

int CodePageOfLocale(LanguageID locale);  // of its 8-bit texts; 0 for an unknown language
int CharsetOfLocale(LanguageID locale);   // the same as fonts number it; 0 for Western

LanguageID FontLanguage(const std::string& face_name);  // Japanese, either Chinese, else English

// How a language writes numbers; without a code, how the user does.
platform::NumberSigns GetNumberFormatInfo(std::string_view language_code = {});

// One number by a pattern of NumberFormatter, as that language writes it.
std::u16string FormatToWString(int32_t value, std::string_view pattern, std::string_view language_code = {});
std::u16string FormatDoubleToWString(double value, std::string_view pattern, std::string_view language_code = {});

int CompareStringsForLocale(std::u16string_view a, std::u16string_view b);  // -1, 0 or 1, as the user's dictionary does

/*
 * Runs the code page, charset and byte-level text functions on fixed samples. The first two tests
 * set LC_ALL through a scoped variable, since the system language is read from it. The last one
 * passes the locale along and walks a single Japanese string of one- and two-byte characters by
 * byte offset.
 */
#include "foundation/text/code_pages.h"

#include <gtest/gtest.h>

#include "foundation/text/word_bounds.h"
#include "tests/foundation/scoped_variable.h"
#include "tests/system_leaks.h"

TEST(CodePages, FollowTheUsersLanguage) {
  const std::tuple<const char*, int, int> cases[] = {{"C", 1252, 0},       {"de_AT.UTF-8", 1252, 0},
                                                     {"ru_RU", 1251, 204}, {"zh_TW.UTF-8", 950, 136},
                                                     {"zh_CN", 936, 134},  {"ja", 932, 128}};
  for (auto [name, code_page, charset] : cases) {
    const ScopedVariable language("LC_ALL", name);
    EXPECT_EQ(DefaultCodePage(), code_page) << name;
    EXPECT_EQ(CharsetOfLocale(kSystemLanguage), charset) << name;
    EXPECT_EQ(IsSystemLanguageCJK(), code_page < 1000) << name;
    EXPECT_EQ(IsMultiByteLocale(kSystemLanguage), code_page < 1000) << name;
    // An ideograph leads to 932 where the default is 1252, but 1251 stays 1251.
    EXPECT_EQ(CodePageOfChar(u'\u4E00'), code_page == 1252 ? 932 : code_page) << name;
  }
  EXPECT_EQ(ToUpperByte('\xE0', LanguageCodeToLocale("cy")), '\xC0');
  EXPECT_EQ(ToLowerByte('\xC0', LanguageCodeToLocale("cy")), '\xE0');
  EXPECT_TRUE(FormatToWString(7, "%02u", "zhc ") == u"07");
  EXPECT_TRUE(FormatDoubleToWString(1234.5, "%@.1f", "en") == u"1,234.5");
  EXPECT_TRUE(IsRightToLeftLanguage(LanguageCodeToLocale("he")));
  EXPECT_EQ(CompareStringsForLocale(u"a", u"z"), -1);
  EXPECT_EQ(FontLanguage("No Such Face"), kEnglishUS);
}

TEST(CodePages, AreGuessedFromTheText) {
  const ScopedVariable language("LC_ALL", "en_US");
  EXPECT_EQ(StNativeText(u"abc\u3042").GetText(), "abc\x82\xA0");
  // The two accented letters prevail over the kana after them, so the answer isn't 932.
  EXPECT_EQ(GuessTextScript(u"\u00E9\u00E9\u3042"), 1252);
  EXPECT_EQ(StNativeText(u"\u3042", 1252).GetText(), "\u3042");
  EXPECT_EQ(StNativeText(std::u16string(200, u'\u3042')).GetCountedText().size(), 255u);
}

TEST(CodePages, KeepCharactersAndWordsWhole) {
  // Bytes 0 to 4 hold "a.b2 ", then characters of two bytes start at 5, 7, 9, 11 and 13.
  const std::string text =
      StNativeText(u"a.b2 \u30B3\u30FC\u30C9\u306E\u8868").GetText();  // the last trail byte is "\"
  EXPECT_TRUE(IsLeadByteAt(text, 13, kJapanese) && IsTrailByteAt(text, 14, kJapanese));
  EXPECT_FALSE(IsLeadByteAt(text, 0, kJapanese) || IsTrailByteAt(text, 14, kEnglishUS));
  EXPECT_EQ(TruncateNativeText(text, 6, kJapanese).size(), 5u);
  EXPECT_EQ(TruncateNativeText(text, 7, kJapanese).size(), 7u);
  EXPECT_EQ(NativeCharAt(text, 14, kJapanese), "\x95\x5C");
  EXPECT_FALSE(IsWordBreakAt(text, 14, kJapanese));
  EXPECT_TRUE(IsWhiteSpaceAt(text, 4, kJapanese));
  // Byte 6 is the second half of the character at 5, and it counts on to the next one, at 7.
  EXPECT_EQ(ByteOffsetOfChar(CharNumberAtByte(6, text, kJapanese), text, kJapanese), 7u);
  // With the flag set, "a.b2" is one word but the kana at 7 stands alone; without it, the katakana
  // from 5 to 11 stay together. An offset past the end gives the last word.
  const std::tuple<size_t, bool, WordBounds> cases[] = {
      {2, true, {0, 4}}, {7, false, {5, 11}}, {7, true, {7, 9}}, {11, false, {11, 13}}, {99, false, {13, 15}}};
  for (auto [offset, plain, bounds] : cases)
    EXPECT_EQ(FindWordBounds(text, offset, kJapanese, plain), bounds) << offset;
}

/*
 * Exercises the text helpers table by table: character classes, number parsing, comparison,
 * editing, and conversion to and from UTF-8 and older encodings. The Parse functions answer bad
 * input with an empty optional, while their StringTo counterparts throw. The encoding mappers put
 * a substitute where a character has no code and report a loss through a flag.
 */
#include <gtest/gtest.h>

#include "foundation/exceptions.h"
#include "foundation/text/char_classes.h"
#include "foundation/text/encoding_mapper.h"
#include "foundation/text/native_text.h"
#include "foundation/text/number_parsing.h"
#include "foundation/text/text_comparison.h"
#include "foundation/text/text_editing.h"

TEST(CharClasses, KnowsAllScripts) {
  struct {
    char16_t lower, upper;
  } pairs[] = {
      {u'a', u'A'}, {u'\u00E9', u'\u00C9'}, {u'\u03B1', u'\u0391'}, {u'\u0101', u'\u0100'}, {u'\uFF41', u'\uFF21'}};
  for (auto [lower, upper] : pairs) {
    EXPECT_EQ(ToUpperChar(lower), upper);
    EXPECT_EQ(ToLowerChar(upper), lower);
    EXPECT_EQ(ToUpperChar(upper), upper);
  }
  EXPECT_EQ(ToUpperChar(u'\u00DF'), u'\u00DF');  // has no single partner
  EXPECT_EQ(DigitValue(u'\u0667'), 7);
  EXPECT_EQ(DigitValue(u'/'), -1);
  EXPECT_EQ(DigitValue(u':'), -1);
  // The second column must pass the function in every character, the third must fail in every one.
  // The ideographic space is no blank here, though IsBlank below accepts it.
  const std::tuple<bool (*)(char16_t), std::u16string_view, std::u16string_view> questions[] = {
      {IsUpperChar, u"A\u0391", u"a1"},
      {IsLowerChar, u"a\u03B1", u"A1"},
      {IsAlphaNumericChar, u"a\u0667\u3042", u"_ "},
      {IsBlankChar, u" \t", u"\n\u3000"},
  };
  for (const auto& [is, such, others] : questions) {
    EXPECT_TRUE(std::ranges::all_of(such, is)) << WStringToNativeString(such);
    EXPECT_TRUE(std::ranges::none_of(others, is)) << WStringToNativeString(others);
  }
}

TEST(NumberParsing, TakesSignsAndDigitsOnly) {
  // A lone sign counts as 0, but an empty text isn't a number. 2147483648 is one more than int32_t
  // holds, while its negative just fits.
  struct {
    const char16_t* text;
    std::optional<int32_t> expected;
  } cases[] = {
      {u"-12", -12},
      {u"+7", 7},
      {u"\uFF11\uFF12", 12},
      {u"-2147483648", INT32_MIN},
      {u"2147483648", {}},
      {u"1-2", {}},
      {u" 12", {}},
      {u"", {}},
      {u"1.5", {}},
      {u"-", 0},
      {u"99999999999999999999", {}},
  };
  for (const auto& c : cases) EXPECT_EQ(ParseInteger(c.text), c.expected);
  EXPECT_EQ(ParseDouble(u"-3.25"), -3.25);
  EXPECT_EQ(ParseDouble(u"3,5", u','), 3.5);
  EXPECT_EQ(ParseDouble(u".5"), 0.5);
  for (const char16_t* bad : {u"1.2.3", u"1e5", u"inf", u"", u"1,000"}) EXPECT_FALSE(ParseDouble(bad));
  EXPECT_THROW(StringToLong(u"x"), NanoTrellis::OperationFailedException);
  EXPECT_EQ(StringToDouble(u"3,5", u','), 3.5);
  EXPECT_THROW(StringToDouble(u"3,5"), NanoTrellis::OperationFailedException);
}

TEST(TextComparison, FoldsCase) {
  EXPECT_LT(CompareIgnoreCase(u"abc", u"ABD"), 0);
  EXPECT_EQ(CompareIgnoreCase(u"ab", u"AB"), 0);
  EXPECT_LT(CompareIgnoreCase(u"ab", u"abc"), 0);
  EXPECT_TRUE(StartsWith(u"Layer 1", u"layer", false));
  EXPECT_FALSE(StartsWith(u"Layer 1", u"layer"));
  EXPECT_TRUE(EndsWith(u"a.GIF", u".gif", false));
  EXPECT_FALSE(EndsWith(u"gif", u".gif"));
  EXPECT_TRUE(IsBlank(u" \t\u3000"));
}

TEST(TextEditing, ChangesTexts) {
  EXPECT_EQ(TrimBlanks(u"  a b  "), u"a b");
  EXPECT_EQ(TrimBlanks(u"   "), u"");
  EXPECT_EQ(StripExtension(u"a.b.gif"), u"a.b");
  EXPECT_EQ(StripExtension(u"a"), u"a");
  EXPECT_EQ(TextAfterLast(u"a/b/c", u'/'), u"c");
  EXPECT_EQ(TextAfterLast(u"abc", u'/'), u"");
  std::u16string text = u"^0 and ^0";
  // The inserted text contains "^0" itself, so the search must go on behind it; otherwise it would
  // never end.
  EXPECT_EQ(ReplaceCaretParam(text, 0, u"[^0]"), 2u);
  EXPECT_EQ(text, u"[^0] and [^0]");
  EXPECT_EQ(EscapeAmpersands(u"a & b"), u"a && b");
  // A doubled ampersand becomes one, and the "\b" goes with the shortcut after it and the blank
  // before it.
  EXPECT_EQ(StripMnemonics(u"&File && more \bCtrl"), u"File & more");
  // A mnemonic in brackets goes with its brackets, unless the flag keeps the letter.
  EXPECT_EQ(StripMnemonics(u"Save (&S)"), u"Save ");
  EXPECT_EQ(StripMnemonics(u"Save (&S)", true), u"Save (S)");
}

TEST(NativeText, CutsBetweenCharacters) {
  // The characters take 1, 2 and 3 bytes, so a limit of 5 drops the last one whole and leaves 3
  // bytes.
  EXPECT_EQ(TruncateNativeText("a\u00E9\u20AC", 5), "a\u00E9");
  EXPECT_EQ(TruncateNativeText("a\u00E9\u20AC", 6), "a\u00E9\u20AC");
  EXPECT_EQ(NativeByteLength(u"a\u00E9\u20AC"), 6u);
  EXPECT_EQ(TruncateToNativeBytes(u"a\u00E9\u20AC", 5), NanoTrellis::UnicodeString(u"a\u00E9"));
  EXPECT_EQ(NativeToWString("a\xE9 \xF0\x9F\x98\x80\xC3"), u"a\uFFFD \U0001F600\uFFFD");
}

TEST(EncodingMapper, WritesSomethingReadable) {
  // Starts as true so that the first call has to clear it. Plain quotes and "#" as substitutes
  // don't count as a loss.
  bool lossy = true;
  EXPECT_EQ(WStringToWindowsLatin(u"\u00AE\u2122\u201C\u201D\u017D\u2318", &lossy), "\xAE\x99\"\"\x8E#");
  EXPECT_FALSE(lossy);
  EXPECT_EQ(WStringToWindowsLatin(u"\u03A9\U0001F600z", &lossy), "??z");
  EXPECT_TRUE(lossy);
  // The ohm sign U+2126 has a code here; the Greek letter U+03A9 that looks like it has none.
  EXPECT_EQ(WStringToMacRoman(u"\u2318\u2126\u20AC\u03A9", &lossy), "\x11\xBD\xDB?");
  EXPECT_TRUE(lossy);
  EXPECT_EQ(MacRomanToWString("\x11\x8E\xBD"), u"\u2318\u00E9\u2126");
  EXPECT_EQ(WindowsLatinToWString("\x80\x81\x9E\xFF"), u"\u20AC\u0081\u017E\u00FF");
}

TEST(CharClasses, NameTheCategory) {
  EXPECT_TRUE(IsWideCJKChar(u'\uFF21') && !IsWideCJKChar(u'\uFF66'));
  using enum CharCategory;
  const std::pair<char16_t, CharCategory> cases[] = {
      {0, kControl},       {u'A', kUpperCase},     {u'\u0101', kLowerCase}, {u'\u0660', kDigit},  {u'-', kDash},
      {u'\u3000', kSpace}, {0x9FA5, kOtherLetter}, {0x9FA6, kUnassigned},   {0xFFFF, kUnassigned}};
  for (auto [character, category] : cases) EXPECT_EQ(GetCharClass(character).category, category) << int(character);
  EXPECT_EQ(GetCharClass(u'\uFF21').partner, u'\uFF41');
  EXPECT_EQ(GetCharClass(u'\u0667').detail, 7);
}

TEST(NumberParsing, ReadsHexadecimalUpTo32Bits) {
  EXPECT_THROW(HexStringToLong(u"1g"), NanoTrellis::OperationFailedException);
  // Leading blanks are skipped and the next blank ends the number. Nine digits are fine if the
  // value fits 32 bits; an empty text is 0, unlike in ParseInteger.
  const std::pair<const char16_t*, std::optional<uint32_t>> cases[] = {
      {u"  1f  xyz", 31}, {u"", 0}, {u"0FFFFffff", UINT32_MAX}, {u"1g", {}}, {u"100000000", {}}};
  for (const auto& [text, value] : cases) EXPECT_EQ(ParseHexInteger(text), value);
}

TEST(TextEditing, WorksOnEndsAndRanges) {
  // The two numbers are the first and last index, both included: 0 to 2 changes three of four
  // letters. A start behind the end changes nothing.
  const std::pair<std::u16string, const char16_t*> cases[] = {{ReplaceChar(u"aaaa", u'a', u'b', 0, 2), u"bbba"},
                                                              {ReplaceChar(u"aa", u'a', u'b', 3, 1), u"aa"},
                                                              {RemoveChar(u"-a-b-", u'-', 1, 3), u"-ab-"},
                                                              {DropLast(u"ab", 3), u""},
                                                              {RemoveTrailingEllipsis(u"Save...\u2026"), u"Save"},
                                                              {StripTrailingNumber(u"Layer 1 2"), u"Layer 1"},
                                                              {StripTrailingNumber(u"12"), u"12"}};
  for (const auto& [result, expected] : cases) EXPECT_TRUE(result == expected) << WStringToNativeString(result);
}

TEST(SEncodingMapper, TakesCodesOfTwoBytes) {
  SEncodingMapper mapper;
  mapper.AddMapping('a', u'a');
  mapper.AddMapping(0x82A0, u'\u3042');
  // Two codes for one character: both are read, but writing uses the one added first.
  mapper.AddMapping(0x82A1, u'\u3042');
  bool lossy = false;
  // The trademark sign falls back to "TM", while "b" has nothing and becomes the given "_".
  EXPECT_EQ(mapper.FromUnicode(u"\u3042a\u2122b", &lossy, '_'),
            "\x82\xA0"
            "aTM_");
  EXPECT_TRUE(lossy);
  // A lead byte takes the next byte with it, so 0x82 and "a" give one "?", and the 0x82 at the end
  // another.
  EXPECT_TRUE(mapper.ToUnicode("\x82\xA1"
                               "a\x82"
                               "a\x82") == u"\u3042a??");
}

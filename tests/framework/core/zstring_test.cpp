#include "framework/core/texts/zstring.h"

#include <gtest/gtest.h>

#include "foundation/exceptions.h"
#include "framework/core/texts/number_texts.h"
#include "framework/core/texts/string_dictionary.h"
#include "framework/core/texts/string_key_resolver.h"

using NanoTrellis::StringKey;
using NanoTrellis::StringKeyParam;
using NanoTrellis::UnicodeString;

namespace {

void AddFile(ZStringDictionary& dictionary, const std::string& text) {
  dictionary.AddFile({reinterpret_cast<const uint8_t*>(text.data()), text.size()});
}

std::string InUTF16(const std::u16string& text, bool big_endian) {
  std::string bytes;
  for (char16_t unit : u"\uFEFF" + text) {
    char high = char(unit >> 8), low = char(unit);
    bytes += big_endian ? std::string{high, low} : std::string{low, high};
  }
  return bytes;
}

}  // namespace

TEST(ZStringDictionary, PrefersTranslationsThenTheFirstDefault) {
  ZStringDictionary dictionary;
  EXPECT_EQ(dictionary.Lookup("$$$/None").UTF8(), "");
  EXPECT_EQ(dictionary.Lookup("$$$/None=<None>").UTF8(), "<None>");
  EXPECT_EQ(dictionary.Lookup("$$$/None=other").UTF8(), "<None>");
  EXPECT_EQ(dictionary.Lookup("$$$/None").UTF8(), "<None>");
  AddFile(dictionary, "$$$/None=Keine\n$$$/None=Keiner\n");
  EXPECT_EQ(dictionary.Lookup("$$$/None=<None>").UTF8(), "Keine");
}

TEST(ZStringDictionary, ReadsAllForms) {
  const std::u16string text = u"\"$$$/A=\\\"sch\u00F6n\\\" a=b\\n\\\\\"\r\n\r\n$$$/B=^U+00e9^}^0";
  const std::string utf8 = NanoTrellis::UTF16ToUTF8(text);
  for (const std::string& file : {utf8, "\xEF\xBB\xBF" + utf8, InUTF16(text, false), InUTF16(text, true)}) {
    ZStringDictionary dictionary;
    AddFile(dictionary, file);
    EXPECT_EQ(dictionary.Lookup("$$$/A=x").UTF16(), u"\"sch\u00F6n\" a=b\n\\");
    EXPECT_EQ(dictionary.Lookup("$$$/B=x").UTF16(), u"\u00E9\u2019^0");
  }
}

TEST(DecodeCaretEscapes, KeepsWhatIsNone) {
  struct {
    const char16_t *text, *expected;
  } cases[] = {{u"A^^B", u"A^B"}, {u"^U+00E9", u"\u00E9"}, {u"^U+12", u"^U+12"}, {u"a^", u"a"}, {u"^Q^3", u"^Q^3"}};
  for (const auto& c : cases) EXPECT_EQ(DecodeCaretEscapes(c.text), c.expected);
}

TEST(ZString, FillsParametersInOrder) {
  EXPECT_EQ(ZString::FromKey(StringKey("$$$/T/Of=^0 of ^1", {2, 5})).ToNativeString(), "2 of 5");
  EXPECT_EQ(ZString::FromKey("$$$/T/Plain=plain").ToNativeString(), "plain");
  EXPECT_EQ(ZString::FromKey(StringKey("$$$/T/Pair=^0-^1", {UnicodeString(u"<^1>"), StringKey("$$$/T/In=in")}))
                .ToNativeString(),
            "<in>-in");
  EXPECT_EQ(ZString::FromKey(StringKey(UnicodeString(u"x^0"))).ToNativeString(), "x^0");
  EXPECT_EQ(ZString::FromKey(StringKey("$$$/T/File=^0", StringKeyParam(UnicodeString("\xFF")))).ToStdWString(),
            u"\uFFFD");
}

TEST(TMWStringKeyResolver, DecodesTheTextsOfFailures) {
  TMWStringKeyResolver resolver;
  EXPECT_EQ(NanoTrellis::LocalizeStringKey("$$$/T/Quote=can^}t").UTF16(), u"can\u2019t");
}

TEST(NumberTexts, FormatsFileSizes) {
  struct {
    uint64_t bytes, threshold;
    bool whole;
    const char* expected;
  } cases[] = {
      {2047, 2048, true, "2047 bytes"},  {2048, 2048, true, "2K"},    {1535, 1024, true, "1K"},
      {1536, 1024, true, "2K"},          {1536, 1024, false, "1.5K"}, {1048576, 2048, true, "1.00M"},
      {3221225472, 2048, true, "3.00G"},
  };
  for (const auto& c : cases) EXPECT_EQ(FormatFileSize(c.bytes, c.threshold, c.whole, 2).ToNativeString(), c.expected);
}

TEST(NumberTexts, WritesPercentagesPlainly) {
  const std::tuple<double, int, const char*> kCases[] = {
      {0.25, 0, "25%"},       {0.3333, 2, "33%"},  {1, 2, "100%"},        {-1, 2, "-100%"},
      {0, 2, "0%"},           {-0.126, 2, "-13%"}, {0.00285, 2, "0.29%"}, {0.0000003, 2, "0.00003%"},
      {2e7, 0, "2000000000%"}};
  for (const auto& [fraction, digits, text] : kCases) EXPECT_EQ(FormatPercent(fraction, digits).ToNativeString(), text);
}

TEST(ZString, LosesItsEllipsisAndCountsItsPlaces) {
  for (const char* title : {"Save", "Save...", "Save…", "Save...…"}) {
    ZString text = ZString::FromNativeBytes(title);
    text.RemoveEllipsis();
    EXPECT_EQ(text.ToNativeString(), "Save");
  }
  EXPECT_EQ(ZString::FromNativeBytes("^1 of ^1").CountParam(1), 2u);
  EXPECT_FALSE(ZString::FromNativeBytes("^1").HasParam(0));
}

TEST(ZString, IsCutAtWholeCharacters) {
  const ZString text = ZString::FromNativeBytes("aé😀");
  char16_t units[4];
  char bytes[3];
  uint8_t counted[300];
  text.CopyToUnicodeBuffer(units);
  text.CopyToCString(bytes);
  text.CopyToCString({});
  ZString(std::u16string(200, u'é')).CopyToPascalString(counted);
  EXPECT_EQ(std::u16string(units), u"aé");
  EXPECT_STREQ(bytes, "a");
  EXPECT_EQ(counted[0], 254);
}

TEST(NumberTexts, ByteSizesKeepTheirSignificantDigits) {
  const std::tuple<uint64_t, int, const char*> kCases[] = {
      {0, 2, "0 bytes"},          {1023, 2, "1000 bytes"}, {1024, 3, "1K"},         {1536, 2, "1.5K"},
      {12'345, 2, "12K"},         {125'000, 2, "120K"},    {1'048'500, 4, "1024K"}, {2'464'153, 3, "2.35M"},
      {6'000'000'000, 2, "5.6G"}, {1234, 0, "1,234 bytes"}};
  for (const auto& [size, digits, text] : kCases) EXPECT_EQ(FormatByteSize(size, digits).ToNativeString(), text);
}

TEST(ZStringTest, FindsCharactersAndCountsNativeBytes) {
  const ZString text = ZString::FromKey("$$$/Test/Cafe=Caf\u00E9");
  EXPECT_TRUE(text.ContainsChar(u'\u00E9'));
  EXPECT_FALSE(text.ContainsChar(u'e'));
  EXPECT_EQ(text.GetNativeLength(), 5u);
}

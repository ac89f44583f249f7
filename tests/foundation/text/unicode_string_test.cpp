/*
 * Builds strings from UTF-8 or UTF-16 and reads them back in the other form. Bytes that aren't
 * Unicode are kept for UTF8() and fail only when UTF16() is asked for.
 */
#include "foundation/text/unicode_string.h"

#include <gtest/gtest.h>

#include "foundation/exceptions.h"

using NanoTrellis::UnicodeString;
using namespace std::string_literals;

TEST(UnicodeString, ConvertsBothWays) {
  struct {
    std::u16string utf16;
    std::string utf8;
  } cases[] = {
      {u"", ""},
      {u"A\u00E9\u20AC", "A\xC3\xA9\xE2\x82\xAC"},
      {u"\U0001F600", "\xF0\x9F\x98\x80"},
      {std::u16string(1, 0xD83D) + u"x", "\xED\xA0\xBDx"},  // half a pair survives
      {u"a\0b"s, "a\0b"s},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(UnicodeString(c.utf16).UTF8(), c.utf8);
    EXPECT_EQ(UnicodeString(c.utf8).UTF16(), c.utf16);
    EXPECT_EQ(UnicodeString(c.utf8), UnicodeString(c.utf16));
    EXPECT_EQ(UnicodeString(c.utf8).IsEmpty(), c.utf16.empty());
  }
}

TEST(UnicodeString, ReadsPairsWrittenAsTwoSequences) {
  // Each half comes as three bytes of its own; they are joined, and UTF8() gives the usual four.
  UnicodeString text("\xED\xA0\xBD\xED\xB8\x80");
  EXPECT_EQ(text.UTF16(), u"\U0001F600");
  EXPECT_EQ(text.UTF8(), "\xF0\x9F\x98\x80");
}

TEST(UnicodeString, KeepsBytesThatAreNoUnicode) {
  for (const char* bytes :
       {"a\x80", "\xC3", "\xE2\x82", "\xF0\x9F\x98", "\xF0\x9F\x98g", "\xC0\x80", "\xF5\x80\x80\x80"}) {
    UnicodeString text(bytes);
    EXPECT_THROW(text.UTF16(), NanoTrellis::OperationFailedException);
    // A second call must fail too and not return what the first left behind.
    EXPECT_THROW(text.UTF16(), NanoTrellis::OperationFailedException);
    EXPECT_EQ(text.UTF8(), bytes);
  }
}

TEST(UnicodeString, OrdersByCodePoint) {
  EXPECT_LT(UnicodeString(u"B"), UnicodeString(u"a"));
  EXPECT_LT(UnicodeString(u"a"), UnicodeString(u"ab"));
  // By UTF-16 units the order would be reversed, as 0xD83D is less than 0xFF5E.
  EXPECT_LT(UnicodeString(u"\uFF5E"), UnicodeString(u"\U0001F600"));
}

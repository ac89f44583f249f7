/*
 * Checks how a key's default text, the part after the first "=", gets its parameters, how keys
 * copy and compare, and how an installed resolver replaces the default text.
 */
#include "foundation/text/string_key.h"

#include <gtest/gtest.h>

using namespace NanoTrellis;

TEST(StringKey, PutsParametersInPlace) {
  StringKey nested("$$$/Name=picture ^0", StringKeyParam(UnicodeString(u"\u00E9")));
  // A caret and digit without a matching parameter stay as written, and a key given as parameter
  // is localized itself.
  struct {
    const char* literal;
    std::vector<StringKeyParam> params;
    const char* expected;
  } cases[] = {
      {"$$$/A=Total ^0 of ^1", {3, -12}, "Total 3 of -12"},
      {"$$$/A=^1 ^0", {nested, 7}, "7 picture \xC3\xA9"},
      {"$$$/A=100^^", {}, "100^"},
      {"$$$/A=^9 ^x ^:", {1, 2}, "^9 ^x ^:"},
      {"$$$/A=a^", {}, "a^"},
      {"$$$/A=b=c", {}, "b=c"},
      {"$$$/A", {}, ""},
  };
  for (const auto& c : cases) EXPECT_EQ(LocalizeStringKey(StringKey(c.literal, c.params)).UTF8(), c.expected);
  EXPECT_EQ(LocalizeStringKey(UnicodeString(u"x^0y")).UTF8(), "x^0y");
}

TEST(StringKey, IsAValue) {
  StringKey key("$$$/A=^3");
  StringKey copy = key;
  copy.SetParam(3, 5);
  EXPECT_EQ(key.GetParamCount(), 0u);
  EXPECT_EQ(copy.GetParamCount(), 4u);
  EXPECT_NE(copy, key);
  // Setting the text also drops the parameters, or the keys would still differ.
  copy.SetKeyText("$$$/A=^3");
  EXPECT_EQ(copy, key);
  EXPECT_FALSE(StringKey("$$$/A=").IsEmpty());
  EXPECT_TRUE(StringKey().IsEmpty());
  EXPECT_NE(StringKey(), StringKey(""));
}

TEST(StringKey, AsksTheInstalledResolver) {
  struct : StringKeyResolver {
    UnicodeString Resolve(const StringKey&) const override { return u"local"; }
  } resolver;
  SetStringKeyResolver(&resolver);
  EXPECT_EQ(LocalizeStringKey("$$$/A=b").UTF8(), "local");
  // The resolver is a local object, so it must be taken out before the test ends.
  SetStringKeyResolver(nullptr);
  EXPECT_EQ(LocalizeStringKey("$$$/A=b").UTF8(), "b");
}

#include "platform/text/encodings.h"

#include <gtest/gtest.h>

TEST(Encodings, ConvertsByCodePage) {
  struct {
    int code_page;
    std::u16string text;
    std::string bytes;
  } cases[] = {
      {932, u"\u65E5a",
       "\x93\xFA"
       "a"},
      {936, u"\u4E2D", "\xD6\xD0"},
      {949, u"\uD55C", "\xC7\xD1"},
      {950, u"\u4E2D", "\xA4\xA4"},
      {1251, u"\u042F", "\xDF"},
      {10000, u"\u00E9", "\x8E"},
      {28591, u"\u00E9", "\xE9"},
      {65001, u"\U0001F600", "\xF0\x9F\x98\x80"},
  };
  for (const auto& c : cases) {
    bool lossy = true;
    EXPECT_EQ(platform::EncodeText(c.text, c.code_page, &lossy), c.bytes) << c.code_page;
    EXPECT_FALSE(lossy);
    EXPECT_EQ(platform::DecodeText(c.bytes, c.code_page, &lossy), c.text) << c.code_page;
    EXPECT_FALSE(lossy);
  }
}

TEST(Encodings, MarksWhatIsLost) {
  bool lossy = false;
  EXPECT_EQ(platform::EncodeText(u"a\u65E5\U0001F600z", 1252, &lossy), "a??z");
  EXPECT_TRUE(lossy);
  EXPECT_EQ(platform::EncodeText(std::u16string(1, 0xD83D) + u"z", 1252, &lossy), "?z");
  EXPECT_EQ(platform::DecodeText("a\xFFz\xE2\x82", 65001, &lossy), u"a?z??");
  EXPECT_TRUE(lossy);
  EXPECT_EQ(platform::DecodeText("\xA2\xE8", 949)[0], u'?');
  std::u16string longer(3000, u'\u00E9');
  EXPECT_EQ(platform::DecodeText(platform::EncodeText(longer, 65001), 65001), longer);
}

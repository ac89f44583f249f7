/*
 * Checks the functions that turn names, texts and numbers into what can stand in HTML, scripts,
 * URLs and file names. Several tests run a table of inputs and expected results through one loop,
 * so a new case is just a new row. Settings can change the outcome for the same input, and some
 * tests repeat a call with other settings to show it.
 */
#include <gtest/gtest.h>

#include "html/text/color_text.h"
#include "html/text/escaping.h"
#include "html/text/name_suffixes.h"
#include "html/text/output_paths.h"

TEST(Escaping, MakesTextsSafeForTheirPlace) {
  struct {
    std::u16string (*escape)(std::u16string_view);
    const char16_t* text;
    const char16_t* expected;
  } cases[] = {
      {EscapeHTMLText, u"a<b & 'c' \"\u00E9\u65E5", u"a&#60;b &#38; &#39;c&#39; &#34;&#233;\u65E5"},
      {EscapeHandler, u"f('<\"&')", u"f('&#60;&#34;&#38;')"},
      {EscapeTypedURL, u"a.cgi?x=1&y=2&amp;z=&#38;&q\">", u"a.cgi?x=1&#38;y=2&amp;z=&#38;&#38;q&#34;&#62;"},
      {EscapeLettersInURL, u"http://h/\u65E5?q=\u00E9&%41", u"http://h/%e6%97%a5?q=%c3%a9&%41"},
      {EscapeApostrophes, u"it's", u"it\\'s"},
      {EscapeApostrophes, u"C:\\", u"C:\\\\"},
      {EscapeApostrophes, u"\\'", u"\\\\\\'"},
      {EscapeApostrophes, u"two\r\nlines\r", u"two lines "},
      {EscapeComment, u"a--> ---", u"a- -> - - -"},
      {MakeScriptIdentifier, u"2 go", u"id2_go"},
      {MakeScriptIdentifier, u"_caf\u00E9", u"_caf_"},
      {MakeScriptIdentifier, u"", u""},
  };
  // EscapeTypedURL leaves references such as &amp; alone and escapes just a bare &. EscapeComment
  // parts neighbouring hyphens, so --- becomes - - -.
  for (const auto& c : cases) EXPECT_EQ(c.escape(c.text), c.expected);
}

TEST(Escaping, KeepsFilesReachable) {
  struct {
    const char16_t* path;
    const char16_t* expected;
    const char16_t* expected_with_all;  // also letters beyond Latin-1
  } cases[] = {
      {u"images/my pic_01.gif", u"images/my%20pic_01.gif", u"images/my%20pic_01.gif"},
      {u"../50%#&'.gif", u"../50%25%23%26%27.gif", u"../50%25%23%26%27.gif"},
      {u"\u00E9.gif", u"%c3%a9.gif", u"%c3%a9.gif"},
      {u"\u65E5\U0001F600.gif", u"\u65E5\U0001F600.gif", u"%e6%97%a5%f0%9f%98%80.gif"},
  };
  for (const auto& c : cases) {
    // Latin-1 letters such as U+00E9 are escaped as UTF-8 bytes either way; the flag decides about
    // letters beyond. U+1F600 takes two char16_t but is one character, hence four bytes, f0 9f 98
    // 80.
    EXPECT_EQ(EscapeURL(c.path, false), c.expected);
    EXPECT_EQ(EscapeURL(c.path, true), c.expected_with_all);
  }
  HTMLSettings settings;
  EXPECT_EQ(MakeFileURL(u"\u65E5", settings), u"\u65E5");
  settings.encoding = 1252;  // which couldn't hold it
  EXPECT_EQ(MakeFileURL(u"\u65E5", settings), u"%e6%97%a5");
}

TEST(NameSuffixes, CountInSevenWays) {
  struct {
    int32_t number, behavior;
    const char16_t* expected;
  } cases[] = {
      {0, 1, u""},     {7, 0, u"-07"},   {7, 1, u"-07"}, {7, 3, u"-07"}, {123, 1, u"-123"},
      {7, 2, u"-7"},   {7, 4, u"-007"},  {7, 7, u""},    {26, 5, u"Z"},  {27, 5, u"AA"},
      {702, 5, u"ZZ"}, {703, 5, u"AAA"}, {7, 6, u"g"},   {53, 6, u"ba"}, {0, 6, u""},
  };
  // Letters count without a zero: 26 is Z, 27 is AA, 702 = 26 * 26 + 26 is ZZ, and 703 is AAA. In
  // small letters 53 = 2 * 26 + 1 is ba. Zero has no letter, so its suffix is empty.
  for (const auto& c : cases) EXPECT_EQ(MakeNumberSuffix(c.number, c.behavior), c.expected);
}

TEST(OutputPaths, AreFitForOtherSystems) {
  DirectoryPath folder = MakeDirectoryPath("/pages");
  NameCompatibility none{.mac = false, .windows = false, .unix_like = false};
  // Even with no system to suit, the slash goes and the colon becomes a hyphen, but the blank
  // stays. The default compatibility in the next check replaces the blank too.
  EXPECT_EQ(MakeOutputFilePath(folder, u"a/b: c", u"-01", u".gif", none).GetName(), "ab- c-01.gif");
  EXPECT_EQ(MakeOutputFilePath(folder, u"a b", u"", u".gif", {}).GetName(), "a-b.gif");
  std::string name = MakeOutputFilePath(folder, std::u16string(300, u'\u65E5'), u"-01", u".gif", none).GetName();
  // The 300 letters of three bytes make 900. The seven bytes of -01.gif have to survive, so the
  // cut falls between whole letters of the base name, of which at most 82 fit.
  EXPECT_LE(name.size(), 255u);
  EXPECT_TRUE(name.ends_with("\u65E5-01.gif"));
}

TEST(OutputPaths, NameTheImageFolder) {
  FileSavingSettings settings;
  struct {
    const char16_t* name;
    const char16_t* expected;
  } cases[] = {{u"  images  ", u"images/"}, {u"img/", u"img/"}, {u"  ", u""}};
  // One slash ends the name whether or not it was typed. A blank name gives no folder rather than
  // a lone slash, which would point to the root of a site.
  for (const auto& c : cases) {
    settings.image_subfolder_name = c.name;
    EXPECT_EQ(MakeImageFolderURL(settings), c.expected);
  }
  settings.use_image_subfolder = false;
  EXPECT_EQ(MakeImageFolderURL(settings), u"");
}

// The lower three bytes are written from high to low, 0A, 80 and FF; the highest one is left out.
TEST(ColorText, HasRedFirst) { EXPECT_EQ(MakeColorText(NativeQuad::FromNumber(0xFF0A80FF)), u"#0A80FF"); }

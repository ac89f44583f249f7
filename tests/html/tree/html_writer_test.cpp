/*
 * Checks the text that comes out of trees of UTreeElement: layout, spelling of attributes, folding
 * of long lines, encoding, and the formatting of scripts and styles. Typically a test builds a
 * tree under an unnamed root, which gets no tag of its own, and Write runs it through
 * Vireo::WriteHtml into memory and returns the bytes. Expected strings hold exact line ends and
 * tabs, which is why UnixSettings fixes the line ends. Escaping text nodes is a separate step
 * before writing, while fitting characters to the encoding is part of writing.
 */
#include "html/tree/html_writer.h"

#include <gmock/gmock.h>

#include "foundation/exceptions.h"
#include "foundation/streams/memory_port.h"
#include "html/text/emulator_scripts.h"
#include "html/text/escaping.h"
#include "html/tree/element_names.h"
#include "html/tree/script_layout.h"
#include "html/tree/tree_writer.h"

using Vireo::UTreeElement;

namespace {

std::string Write(const UTreeElement& page, const HTMLSettings& settings) {
  MemBlockPort port;
  SWriteStream stream(port, std::endian::little);
  Vireo::WriteHtml(stream, page, settings);
  stream.Finish();
  std::span<const uint8_t> bytes = port.GetBlock()->GetBytes();
  // The span is only a view of the block, so the bytes are copied before port goes out of scope.
  return std::string(bytes.begin(), bytes.end());
}

HTMLSettings UnixSettings() {
  HTMLSettings settings;
  settings.line_endings = LineEndings::kUnix;
  return settings;
}

}  // namespace

TEST(HtmlWriter, LeavesNoRoomUnderImages) {
  UTreeElement page;
  // A line break between the image and the closing td would count as a blank and could leave a gap
  // under the image, so the tag has to follow directly.
  page.AppendElement(Tag::kTable).AppendElement(Tag::kTr).AppendElement(Tag::kTd).AppendElement(Tag::kImg);
  // A style element without content leaves no trace in the result.
  page.AppendElement(Tag::kStyle);
  page.AppendElement(Tag::kTitle).AppendText(u"x");
  EXPECT_EQ(Write(page, UnixSettings()),
            "<table>\n\t<tr>\n\t\t<td>\n\t\t\t<img></td>\n\t</tr>\n</table>\n<title>x</title>");
}

TEST(HtmlWriter, SpellsAttributesBySettings) {
  UTreeElement page;
  UTreeElement& image = page.AppendElement(Tag::kImg);
  // The order of these calls doesn't matter to the result: src and width come out first, and Zoom,
  // set first, comes out last.
  image.SetAttribute("Zoom", Value(1.5));
  image.SetAttribute(Attribute::kOnMouseOut, u"f()");
  image.SetAttribute(Attribute::kWidth, 100);
  image.SetAttribute(Attribute::kSrc, u"a.gif");
  image.SetAttribute(Attribute::kBgColor, u"#FFFFFF");
  image.SetBareAttribute(Attribute::kNoWrap);

  HTMLSettings html = UnixSettings();
  // Without quotes for all, src and the handler keep theirs, while the numbers and the colour go
  // bare.
  html.quote_all_attributes = false;
  html.attribute_case = LetterCase::kMixedLowerInitial;
  html.tag_case = LetterCase::kUpper;
  EXPECT_EQ(Write(page, html),
            "<IMG src=\"a.gif\" width=100\nonMouseOut=\"f()\" noWrap bgColor=#FFFFFF zoom=1.500000>");

  HTMLSettings xhtml = UnixSettings();
  // XHTML has no bare attributes, so nowrap gets its own name as its value, and the empty element
  // ends in a slash.
  xhtml.output_xhtml = xhtml.close_all_tags = true;
  EXPECT_EQ(Write(page, xhtml),
            "<img src=\"a.gif\" width=\"100\"\nonmouseout=\"f()\" nowrap=\"nowrap\" bgcolor=\"#FFFFFF\" "
            "zoom=\"1.500000\" />");
}

TEST(HtmlWriter, FoldsLongLinesOnlyWhereABreakIsABlank) {
  std::u16string words;
  // Eighty times eleven characters make 880, far over the 340 that a folded line has to stay
  // below.
  for (int i = 0; i < 80; i++) words += u"long words ";
  const std::string same(words.begin(), words.end());
  UTreeElement page;
  UTreeElement& link = page.AppendElement(Tag::kA);
  link.SetAttribute(Attribute::kHref, words);
  link.SetAttribute(Attribute::kTarget, u"x");
  // The text opens a script with a // comment. A line break put in there would end the comment and
  // turn the remaining words into code.
  link.AppendText(u"<script>// " + words);
  link.AppendElement(Tag::kPre).AppendText(words);
  link.AppendElement(Tag::kDiv).AppendText(words);
  const std::string text = Write(page, UnixSettings());
  const size_t plain = text.find("<div>");
  EXPECT_EQ(text.substr(0, plain),
            "<a href=\"" + same + "\"\ntarget=\"x\"><script>// " + same + "\n<pre>" + same + "\n\t</pre>\n\t");
  // Takes the text line by line from the div on, the part that may be folded. For the last line
  // find gives npos, which min cuts down to the size.
  for (size_t begin = plain; begin < text.size();) {
    const size_t end = std::min(text.find('\n', begin), text.size());
    EXPECT_LT(end - begin, 340u);
    begin = end + 1;
  }
}

TEST(HtmlWriter, EncodesAsLabelledAndWritesTheRestAsNumbers) {
  UTreeElement page;
  // U+0003 is a control character that HTML doesn't allow even as a number, so a question mark
  // replaces it in each encoding below.
  page.AppendText(u"\u00E9\u65E5\U0001F600\u00A5\u0003");
  struct {
    int32_t encoding;
    const char* bytes;
  } cases[] = {
      {65001, "\u00E9\u65E5\U0001F600\u00A5?"}, {3, "\u00E9\u65E5\U0001F600\u00A5?"},
      {0, "\u00E9\u65E5\U0001F600\u00A5?"},     {1200, "\u00E9\u65E5\U0001F600\u00A5?"},
      {1252, "\xE9&#26085;&#128512;\xA5?"},     {1, "\xE9&#26085;&#128512;\xA5?"},
      {2, "\x8E&#26085;&#128512;\xB4?"},        {932, "&#233;\x93\xFA&#128512;&#165;?"},
  };
  // A character that the encoding lacks becomes a decimal reference, as U+65E5 becomes 26085.
  // Under 932 that one has two bytes of its own, and U+00E9 is written as 233 instead.
  for (const auto& c : cases) {
    HTMLSettings settings;
    settings.encoding = c.encoding;
    EXPECT_EQ(Write(page, settings), c.bytes) << c.encoding;
  }
  HTMLSettings latin = UnixSettings();
  latin.encoding = 28591;
  UTreeElement script(Tag::kScript);
  // Browsers don't resolve character references within scripts, so what the encoding lacks has to
  // become a script escape, with U+1F600 as the pair d83d and de00.
  script.AppendText(u"<!--f('\u00E9\u0141\U0001F600');// -->");
  EXPECT_THAT(Write(script, latin), testing::HasSubstr("f('\xE9\\u0141\\ud83d\\ude00');"));
}

TEST(ScriptLayout, BreaksLinesOutsideOfStrings) {
  HTMLSettings settings = UnixSettings();
  // The brace and the semicolon in '};' belong to a string, so they must neither end the line nor
  // change the indent.
  std::u16string laid_out = FormatScript(u"<!--function f(a) {if (a) {b('};');}}// -->", settings, false);
  EXPECT_EQ(laid_out, u"\n<!--\n\nfunction f(a) {\n\tif (a) {\n\t\tb('};');\n\t}\n}\n\n// -->");
  // Laying out a script that is already laid out must change nothing, or blank lines and tabs
  // would pile up.
  EXPECT_EQ(FormatScript(laid_out, settings, false), laid_out);
  EXPECT_EQ(FormatStyle(u"#a {top:0; left:0;} ", settings, false), u"\n<!--\n\n#a {\n\ttop:0;\n\tleft:0;\n}\n\n-->");
  // Semicolons between the parentheses of a for don't break the line, and a block left open is no
  // failure.
  EXPECT_EQ(FormatScript(u"<!--for (i = 0; i < n; i++) {// -->", settings, false),
            u"\n<!--\n\nfor (i = 0; i < n; i++) {\n// -->");
  // A script without the comment frame is refused, whereas FormatStyle above adds the frame
  // itself.
  EXPECT_THROW(FormatScript(u"f();", settings, false), NanoTrellis::OperationFailedException);
}

TEST(HtmlWriter, KnowsAreasAndPreformattedText) {
  UTreeElement page;
  UTreeElement& layer = page.AppendElement(Tag::kDiv);
  // This reference is used again after layer has got more children, so an element has to keep its
  // address while its parent grows.
  UTreeElement& area = layer.AppendElement(Tag::kArea);
  for (std::string_view name : {Attribute::kOnClick, Attribute::kOnMouseUp, Attribute::kShape})
    area.SetAttribute(name, u"x");
  // Binary children are no text and don't show up in the result.
  layer.AppendBinary().push_back(7);
  layer.AppendElement(Tag::kPre).AppendText(u"<");
  // Write puts text out without escaping it, as the raw script tag in the folding test shows, so
  // this has to run first.
  EscapeTextNodes(page);
  EXPECT_EQ(Write(page, UnixSettings()),
            "<div>\n\t<area shape=\"x\"\n\t\tonmouseup=\"x\"\n\t\tonclick=\"x\">\n<pre>&#60;\n\t</pre>\n</div>");
  // Bytes have no spelling as an attribute value, so writing throws rather than leaving the
  // attribute out.
  area.SetAttribute(Attribute::kAlt, Value(ByteArray()));
  EXPECT_THROW(Write(page, UnixSettings()), NanoTrellis::UnknownException);
}

TEST(TreeWriter, KnowsNoLanguage) {
  UTreeElement root(Tag::kImg), front;
  root.AppendElement(Tag::kTd).AppendElement(Tag::kA);
  front.AppendElement(Tag::kA).SetAttribute(Attribute::kWidth, 1);
  // Copies go from the first argument to the second: root now has the td and, after it, an a with
  // a width.
  AppendChildCopies(front, root);
  // Of the two a elements in root, the direct child is found before the one inside the td, though
  // that one is written earlier; the width on near shows it. front keeps its own a, so the next
  // copy still has the old name.
  FindElement(root, Tag::kA)->SetName("Near");
  PrependChildCopies(front, *FindElement(root, Tag::kTd));
  MemBlockPort port;
  SWriteStream stream(port, std::endian::little);
  // Unlike WriteHtml, this writer doesn't know that img is an empty element and gives it a closing
  // tag.
  Vireo::UTreeWriter(UnixSettings()).Write(stream, root);
  stream.Finish();
  const std::span<const uint8_t> bytes = port.GetBlock()->GetBytes();
  EXPECT_EQ(std::string(bytes.begin(), bytes.end()),
            "<img>\n<td>\n<a width=\"1\">\n\t\t</a>\n<a>\n\t\t</a>\n\t</td>\n<near width=\"1\">\n\t</near>\n</img>");
}

TEST(Escaping, WholeAddressesAndEmulatorLines) {
  // Scheme, host and port stay as they are. With false, ? and = count as part of the path and
  // become %3f and %3d; with true they stay, and so does the %41 already escaped.
  EXPECT_EQ(EscapeWholeURL(u"http://a.b:8080/a b?x=1", false), u"http://a.b:8080/a%20b%3fx%3d1");
  EXPECT_EQ(EscapeWholeURL(u"../\u00E9 %41?x=1", true), u"../%c3%a9%20%41?x=1");
  EXPECT_EQ(MakeEmulateScript(u"/it's.png"), u"app.emulate('/it\\'s.png'); ");
  EXPECT_EQ(MakeEmulateVersionScript(2, u"1.1", u"/x.svg"), u"app.emulateVersion('/x.svg',FileType.SVGTINY,1.1);");
}

/*
 * Runs markup through the tokenizer and compares the recorded events with a short notation: text
 * in square brackets, comments in round ones, and tags behind a sign for their kind. A tag handler
 * receives only the name and has to move the stream past the rest of the tag itself. The last two
 * tests check the text stream and the port below it.
 */
#include "foundation/markup/markup_tokenizer.h"

#include <gtest/gtest.h>

#include "foundation/markup/unicode_read_port.h"
#include "foundation/streams/memory_port.h"
#include "foundation/text/native_text.h"

using Trellis::SGMLParserStream;
using Trellis::UnicodeReadPort;

namespace {

struct Recorder : Trellis::SGMLTokenizer {
  using SGMLTokenizer::SGMLTokenizer;

  void HandleText(const std::u16string& text) override { pieces += u"[" + text + u"]"; }
  void HandleComment(const std::u16string& text) override { pieces += u"(" + text + u")"; }
  void HandleStartTag(const std::u16string& name) override { Note(u"+" + name); }
  void HandleEndTag(const std::u16string& name) override { Note(u"/" + name); }
  void HandleDeclaration(const std::u16string& name) override { Note(u"!" + name); }
  void HandleProcessingInstruction(const std::u16string& name) override { Note(u"?" + name); }

  void Note(const std::u16string& tag) {
    pieces += tag;
    // Without this the attributes would still be in the stream and would be read as content.
    GetStream().SkipToTagEnd();
  }

  std::u16string pieces;
};

TEST(SGMLTokenizer, CutsMarkupIntoPieces) {
  // Entities are decoded once, so "&amp;lt;" gives "&lt;", and an unknown one becomes a space.
  // Double quotes and "--" hide a ">", but a single quote does not. Lower-case cdata keeps its
  // content as text, while inside CDATA a tag is still a tag. An ignored section does not end at a
  // nested or quoted "]]>". Unfinished markup ends quietly.
  const std::pair<const char*, const char*> kCases[] = {
      {"&lt;b&gt;&#65;&bogus;& &", "[<b>A & &]"},
      {"&amp;lt;", "[&lt;]"},
      {"<?xml v?><!doctype x><!-- x --><xml:lang>a</b >", "?XML!DOCTYPE(-- x --)+xml[a]/b"},
      {"<a b=\">\" -- > --><c d='>'>", "+a+c['>]"},
      {"<![cdata[&lt;<a>]]>&lt;<b>", "[&lt;<a><]+b"},
      {"<![CDATA[<a>x]]>", "+a[x]"},
      {"<![IGNORE[ <![ a ]]> \"]]>\" ]]>b<![[c]]>", "[b]"},
      {"<![ CDATA", ""},
      {"<a -- open", "+a"}};
  for (const auto& [markup, pieces] : kCases) {
    SGMLParserStream stream(NativeToWString(markup));
    Recorder recorder(stream);
    recorder.Parse();
    EXPECT_EQ(WStringToNativeString(recorder.pieces), pieces) << markup;
  }
}

TEST(TextReadStream, SkipsRuns) {
  Trellis::TextReadStream stream(u"aab, c;d");
  stream.SkipWhile(u"ab");
  stream.SkipUntil(u"c;");
  // An empty set of stop characters reads to the end.
  EXPECT_EQ(stream.ReadUntil(u""), u"c;d");
}

TEST(UnicodeReadPort, WidensEachByte) {
  uint8_t bytes[] = {'a', 0xE9, 'c'};
  for (const auto& [widening, text] : {std::pair{UnicodeReadPort::Widening::kSameValue, u"éc"},
                                       {UnicodeReadPort::Widening::kToHighHalf, u"\uE900\u6300"}}) {
    UnicodeReadPort port(std::make_unique<StaticRamFile>(bytes), widening);
    // The offset of 2 skips the first byte of the array, which has been widened to two. 0xE9 then
    // reads as 0x00E9 or as 0xE900.
    EXPECT_EQ(Trellis::TextReadStream(port, std::endian::little, 2).ReadUntil(u""), text);
  }
}

}  // namespace

/*
 * Checks that values survive being written as XML and read back, and how the text of an attribute
 * gets its type. The local Write turns a value into text, and Bytes turns text into the input of
 * the two readers. ReadXMLValue rebuilds the value that was written, while ReadLomXMLValue gives a
 * tree of elements with their attributes and children.
 */
#include <gtest/gtest.h>

#include "foundation/exceptions.h"
#include "foundation/markup/value_markup_reader.h"
#include "foundation/markup/value_markup_writer.h"
#include "foundation/markup/value_text_form.h"
#include "foundation/streams/memory_port.h"
#include "foundation/text/four_char_code.h"

using NanoTrellis::UnicodeString;

namespace {

std::vector<uint8_t> Bytes(std::string_view text) { return {text.begin(), text.end()}; }

std::string Write(const Value& value) {
  MemBlockPort port;
  SWriteStream stream(port, std::endian::big);
  WriteValueXML(value, stream);
  stream.Finish();
  return {port.GetBlock()->GetBytes().begin(), port.GetBlock()->GetBytes().end()};
}

TEST(ValueMarkup, IsWrittenIndented) {
  // Simple entries of a dictionary become attributes and a list becomes an element. Simple entries
  // of the list are written as OBJECT="..." lines inside it, and a dictionary in the list as an
  // OBJECT element.
  EXPECT_EQ(Write(ValueDictionary{{"a", 2.5}, {"L", ValueList{1, ValueDictionary{{"b", true}}}}}),
            "<XMLREANIMATE\n"
            "    a=\"2.500000\"\n"
            "    >\n"
            "    <L>\n"
            "        OBJECT=\"1\"\n"
            "        <OBJECT   b=\"true\"   />\n"
            "    </L>\n"
            "</XMLREANIMATE>\n");
}

TEST(ValueMarkup, ComesBackAsItWas) {
  // Chosen to be hard to write: quotes, brackets and an "&lt;" that must not come back as "<",
  // bytes that are no text, a number of more than 300 digits, and empty dictionaries that must not
  // get lost.
  const Value value = ValueDictionary{{"narrow", Value("\"a\" &lt; <é> 'b' --")},
                                      {"wide", UnicodeString("12 €")},
                                      {"bytes", ByteArray(std::vector<uint8_t>{0x0A, 0xFF})},
                                      {"huge", -1e308},
                                      {"other", ValueDictionary()},
                                      {"entries", ValueList{ValueDictionary{{"n", -7}}, ValueDictionary()}}};
  EXPECT_EQ(ReadXMLValue(Bytes(Write(value))), value);
}

TEST(ValueMarkup, AttributesAreTypedByTheirText) {
  // A number at the start is enough, so "12abc" is 12, but "-" has no digits and stays text. An
  // underscore and four characters make a character code. The AStr prefix keeps "7" from becoming
  // a number. BBuf reads pairs of hex digits: "0a" is 10, the invalid "1x" counts as 0, and an odd
  // length gives no bytes at all.
  const std::pair<const char*, Value> kCases[] = {{"12abc", 12},
                                                  {"-3", -3},
                                                  {"1.2.3", 1.2},
                                                  {"-", Value("-")},
                                                  {"true", true},
                                                  {"TRUE", Value("TRUE")},
                                                  {"_TEXT", int32_t(FourCC("TEXT"))},
                                                  {"))KQ_AStr:7", Value("7")},
                                                  {"))KQ_BBuf:0a1x", ByteArray(std::vector<uint8_t>{10, 0})},
                                                  {"))KQ_BBuf:0a1", ByteArray()}};
  for (const auto& [text, value] : kCases) EXPECT_EQ(ParseValueText(text), value) << text;
}

TEST(ValueMarkup, ElementTreesKeepTextsAndOrder) {
  // Text outside the root and an end tag with nothing open are dropped. Any end tag closes the
  // innermost element, so "</wrong>" ends "c".
  const Value root = ReadLomXMLValue(Bytes("before</surplus><a n='1'>\n<b/>\n<c>é</wrong>\n</a>after"));
  const ValueDictionary& element = root.GetDictionary();
  EXPECT_EQ(GetLomAttributes(element), (ValueDictionary{{"n", 1}}));
  Value child;
  // The line breaks count as children: text, b, text, c, text, so 4 is the last index.
  EXPECT_TRUE(GetLomChild(element, 4, child));
  EXPECT_FALSE(GetLomChild(element, 5, child));
  ASSERT_TRUE(FindLomChild(element, "c", child));
  EXPECT_EQ(GetLomChildren(child.GetDictionary()), ValueList{UnicodeString("é")});
}

TEST(ValueMarkup, BrokenFilesFail) {
  std::string deep;
  // Nesting this deep has to end in an exception before recursion could use up the stack.
  for (int i = 0; i < 100'000; ++i) deep += "<a>";
  // The other texts break off inside a tag, except the one with a hexadecimal character reference,
  // which both readers reject.
  for (const std::string& text :
       std::vector<std::string>{"<", "<a", "<a b", "<a b=", "<a b=\"c", "<a b=\"&#x41;\">", deep}) {
    EXPECT_THROW(ReadXMLValue(Bytes(text)), NanoTrellis::StringException) << text.substr(0, 20);
    EXPECT_THROW(ReadLomXMLValue(Bytes(text)), NanoTrellis::StringException) << text.substr(0, 20);
  }
}

}  // namespace

/*
 * Tests the XML form of XMP in both directions, WriteXmpPacket and ReadXmpPacket. A round trip of
 * MakeSample shows that nothing is lost, and handwritten packets show that the reader accepts
 * forms of RDF beyond a single one. The reader's result is empty on failure, which differs from a
 * successful read of a packet without properties.
 */
#include "metadata/xmp/xmp_packet.h"

#include <gtest/gtest.h>

#include "metadata/xmp/xmp_namespaces.h"

using std::string_literals::operator""s;

namespace {

constexpr std::string_view kForeign = "http://example.org/foreign/";

// Brings together what is hard to write: a structure with fields of two schemas, the three array
// forms, a structure as an array item and an empty item.
XmpObject MakeSample() {
  XmpObject parent;
  parent.SetText(XmpSchema::kResource, "documentID", "one");
  parent.SetText(kForeign, "note", "two");
  XmpObject xmp;
  xmp.SetText(XmpSchema::kBasic, "Format", "image/png");
  // Has the characters that XML must escape, a line break and a tab, which a parser turns into
  // spaces if they stand raw in an attribute, and a character outside the 16-bit range.
  xmp.SetText(XmpSchema::kEditor, "Caption", "<\"a\" & b>\n\tgr\u00FCn \U0001F600");
  xmp.Set(XmpSchema::kMedia, "DerivedFrom", XmpValue(parent));
  xmp.Set(XmpSchema::kDublinCore, "rights",
          {XmpForm::kAlternatives, {XmpValue("mine", "x-default"), XmpValue("meins", "de")}});
  xmp.Set(XmpSchema::kDublinCore, "subject", {XmpForm::kList, {XmpValue("b"), XmpValue("a")}});
  xmp.Set(kForeign, "steps", {XmpForm::kOrderedList, {XmpValue(parent), XmpValue("")}});
  return xmp;
}

}  // namespace

TEST(XmpPacket, ReadsWhatItWrote) {
  const XmpObject sample = MakeSample();
  EXPECT_EQ(ReadXmpPacket(WriteXmpPacket(sample)), sample);
  EXPECT_EQ(ReadXmpPacket(WriteXmpPacket({})), XmpObject());
}

TEST(XmpPacket, ReadsEveryWayToWriteTheSame) {
  const std::string begin = R"(<rdf:RDF xmlns:rdf="http://www.w3.org/1999/02/22-rdf-syntax-ns#"
    xmlns:x="http://ns.adobe.com/xap/1.0/" xmlns:m="http://ns.adobe.com/xap/1.0/mm/"
    xmlns:r="http://ns.adobe.com/xap/1.0/sType/ResourceRef#">)";
  // The same two properties as attributes, as elements spread over two descriptions, through
  // rdf:resource and a nested description, and through rdf:value. In the last one the qualifier
  // x:Note is dropped.
  const std::string descriptions[] = {
      R"(<rdf:Description x:Format="f"><m:DerivedFrom r:documentID="d"/></rdf:Description>)",
      R"(<rdf:Description><x:Format>f</x:Format></rdf:Description>
         <rdf:Description><m:DerivedFrom rdf:parseType="Resource"><r:documentID>d</r:documentID></m:DerivedFrom>
         </rdf:Description>)",
      R"(<rdf:Description><x:Format rdf:resource="f"/><m:DerivedFrom>
         <rdf:Description r:documentID="d"/></m:DerivedFrom></rdf:Description>)",
      R"(<rdf:Description><x:Format><rdf:Description rdf:value="f" x:Note="n"/></x:Format>
         <m:DerivedFrom r:documentID="d"/></rdf:Description>)",
  };
  XmpObject parent;
  parent.SetText(XmpSchema::kResource, "documentID", "d");
  XmpObject expected;
  expected.SetText(XmpSchema::kBasic, "Format", "f");
  expected.Set(XmpSchema::kMedia, "DerivedFrom", XmpValue(parent));
  for (const std::string& description : descriptions)
    EXPECT_EQ(ReadXmpPacket(begin + description + "</rdf:RDF>"), expected) << description;
}

TEST(XmpPacket, ReplacesWhatXmlForbids) {
  XmpObject xmp;
  // The suffix s keeps the zero byte, at which a plain literal would end. The encoded surrogate ED
  // A0 80 and U+FFFF, EF BF BF, each become one replacement character, not three.
  xmp.SetText(XmpSchema::kBasic, "Label", "a\0b\x1F\xFFz\xED\xA0\x80\xEF\xBF\xBF"s);
  const auto read = ReadXmpPacket(WriteXmpPacket(xmp));
  ASSERT_TRUE(read);
  EXPECT_EQ(read->GetText(XmpSchema::kBasic, "Label"), "a\uFFFDb\uFFFD\uFFFDz\uFFFD\uFFFD");
}

TEST(XmpPacket, RefusesPartsOfAPacket) {
  const std::string packet = WriteXmpPacket(MakeSample());
  const size_t end = packet.find("<?xpacket end");
  // Starts with the empty text and stops short of the closing instruction, so each length tried
  // must be refused.
  for (size_t length = 0; length < end; ++length) EXPECT_FALSE(ReadXmpPacket(packet.substr(0, length))) << length;
  // Well-formed XML without RDF is a failure too, not an empty object.
  EXPECT_FALSE(ReadXmpPacket("<html/>"));
}

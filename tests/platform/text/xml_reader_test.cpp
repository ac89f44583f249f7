#include "platform/text/xml_reader.h"

#include <gtest/gtest.h>

using platform::ReadXml;
using platform::XmlElement;

TEST(XmlReader, ResolvesNamespaces) {
  const auto root = ReadXml(R"(<?xml version="1.0"?>
    <a:r xmlns:a="urn:one" xmlns="urn:two" xml:lang="de" a:x="1 &lt; 2"><c/>x<![CDATA[<y>]]><c>z</c></a:r>)");
  ASSERT_TRUE(root);
  EXPECT_EQ(root->name_space, "urn:one");
  EXPECT_EQ(root->name, "r");
  EXPECT_EQ(root->text, "x<y>");
  ASSERT_EQ(root->attributes.size(), 2u);
  EXPECT_EQ(root->attributes[0].name_space, "http://www.w3.org/XML/1998/namespace");
  EXPECT_EQ(root->attributes[0].name, "lang");
  EXPECT_EQ(root->attributes[1].value, "1 < 2");
  ASSERT_EQ(root->children.size(), 2u);
  EXPECT_EQ(root->children[0].name_space, "urn:two");
  EXPECT_EQ(root->children[1].text, "z");
}

TEST(XmlReader, RefusesWhatIsNotSafeOrSound) {
  const auto nest = [](int depth) {
    std::string text;
    for (int i = 0; i < depth; ++i) text += "<a>";
    for (int i = 0; i < depth; ++i) text += "</a>";
    return text;
  };
  EXPECT_TRUE(ReadXml(nest(100)));
  const std::string refused[] = {
      "",
      "text",
      "<a>",
      "<a></b>",
      "<a/><b/>",
      "<a>\xFF</a>",
      "<a b='&c;'/>",
      nest(101),
      "<!DOCTYPE a [<!ENTITY e SYSTEM 'file:///etc/passwd'>]><a>&e;</a>",
  };
  for (const std::string& text : refused) EXPECT_FALSE(ReadXml(text)) << text;
}

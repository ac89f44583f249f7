/*
 * Tests the property store behind the XMP code, in which a schema and a name together lead to one
 * value. A value is a text, a structure or one of several array forms, and the tests check how
 * writing, erasing and filtering treat each kind that they use. Array items can be written
 * strictly with SetItem or forgivingly with SetArrayItemBySelector.
 */
#include "metadata/xmp/xmp_object.h"

#include <gtest/gtest.h>

#include "metadata/xmp/derived_xmp.h"
#include "metadata/xmp/xmp_error.h"
#include "metadata/xmp/xmp_namespaces.h"

TEST(XmpObject, KeepsOneValueForEachName) {
  XmpObject xmp;
  xmp.SetText("b", "x", "1");
  xmp.SetText("a", "y", "2");
  xmp.SetText("a", "x", "3");
  xmp.SetText("b", "x", "4");
  xmp.Set("b", "list", {XmpForm::kOrderedList, {XmpValue("5"), XmpValue("6")}});
  // Five writes leave four properties, because the second one to b:x replaces the first.
  EXPECT_EQ(xmp.GetProperties().size(), 4u);
  EXPECT_EQ(xmp.GetText("b", "x"), "4");
  // GetText gives nothing for an array, whereas GetMainText falls back to its first item.
  EXPECT_EQ(xmp.GetText("b", "list"), "");
  EXPECT_EQ(xmp.Find("b", "list")->GetMainText(), "5");
  EXPECT_EQ(xmp.Find("c", "x"), nullptr);

  const XmpNamespaceMask mask = {"a", "c"};
  // True keeps the schemas in the mask and false keeps the others. The "c" in the mask matches
  // nothing and does no harm.
  EXPECT_EQ(mask.FilterCopy(xmp, true).GetProperties().size(), 2u);
  EXPECT_EQ(mask.FilterCopy(xmp, true).GetText("a", "y"), "2");
  EXPECT_EQ(mask.FilterCopy(xmp, false).GetText("b", "x"), "4");
  EXPECT_FALSE(mask.FilterCopy(xmp, false).Has("a", "y"));
  xmp.Erase("b", "list");
  xmp.Erase("b", "none");
  EXPECT_EQ(xmp.GetProperties().size(), 3u);
}

TEST(XmpObject, WritesItemsIntoWhateverIsThere) {
  using enum XmpForm;
  const XmpValue one("1"), two("2"), text("new"), german("neu", "de"), for_all("new", "x-default");
  // Each row starts both properties from the same value. A value of another form is thrown away,
  // not converted; position 1 behind a shorter list appends; a new default language goes to the
  // front, but an existing one is replaced where it stands.
  const struct {
    std::optional<XmpValue> before;
    XmpValue second_of_ordered, default_language;
  } kCases[] = {
      {{}, {kOrderedList, {text}}, {kAlternatives, {for_all}}},
      {one, {kOrderedList, {text}}, {kAlternatives, {for_all}}},
      {XmpValue(kList, {one, two}), {kOrderedList, {text}}, {kAlternatives, {for_all}}},
      {XmpValue(kOrderedList, {one}), {kOrderedList, {one, text}}, {kAlternatives, {for_all}}},
      {XmpValue(kOrderedList, {one, two, one}), {kOrderedList, {one, text, one}}, {kAlternatives, {for_all}}},
      {XmpValue(kAlternatives, {german}), {kOrderedList, {text}}, {kAlternatives, {for_all, german}}},
      {XmpValue(kAlternatives, {german, XmpValue("old", "x-default")}),
       {kOrderedList, {text}},
       {kAlternatives, {german, for_all}}},
  };
  for (const auto& row : kCases) {
    XmpObject xmp;
    if (row.before) xmp.Set("s", "a", *row.before), xmp.Set("s", "b", *row.before);
    xmp.SetArrayItemBySelector("s", "a", "new", 1, kOrderedList);
    xmp.SetArrayItemBySelector("s", "b", "new", kXmpDefaultLanguage);
    // An empty text must leave the default item alone, so "new" is still expected.
    xmp.SetArrayItemBySelector("s", "b", "", kXmpDefaultLanguage);
    EXPECT_EQ(*xmp.Find("s", "a"), row.second_of_ordered) << &row - kCases;
    EXPECT_EQ(*xmp.Find("s", "b"), row.default_language) << &row - kCases;
    EXPECT_EQ(xmp.Find("s", "b")->GetMainText(), "new");
  }

  XmpObject xmp;
  // SetItem does not create an array, unlike the selector calls above.
  EXPECT_THROW(xmp.SetItem("s", "a", 0, one), XmpError);
  xmp.Set("s", "a", {kList, {}});
  xmp.SetItem("s", "a", XmpObject::kBehindLastItem, one);
  // Position 1 is just behind the only item and appends. With two items, position 3 would leave a
  // gap and throws.
  xmp.SetItem("s", "a", 1, two);
  EXPECT_THROW(xmp.SetItem("s", "a", 3, one), XmpError);
  EXPECT_EQ(*xmp.Find("s", "a"), XmpValue(kList, {one, two}));
}

TEST(XmpObject, AliasesOfOnePropertyMeet) {
  XmpObject xmp;
  xmp.Set(XmpSchema::kDublinCore, "creator", {XmpForm::kOrderedList, {XmpValue("Ann"), XmpValue("Bo")}});
  // Artist, Author and creator name one property. A text written through an alias replaces the
  // first item, "Ann", and the array keeps its two items.
  xmp.SetText(XmpSchema::kTIFF, "Artist", "Cy");
  EXPECT_EQ(xmp.GetText(XmpSchema::kEditor, "Author"), "Cy");
  EXPECT_EQ(xmp.Find(XmpSchema::kDublinCore, "creator")->items.size(), 2u);
  xmp.Erase(XmpSchema::kEditor, "Author");
  EXPECT_EQ(xmp, XmpObject());
}

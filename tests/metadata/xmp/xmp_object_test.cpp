#include "metadata/xmp/xmp_object.h"

#include <gtest/gtest.h>

TEST(XmpObject, KeepsOneValueForEachName) {
  XmpObject xmp;
  xmp.SetText("b", "x", "1");
  xmp.SetText("a", "y", "2");
  xmp.SetText("a", "x", "3");
  xmp.SetText("b", "x", "4");
  xmp.Set("b", "list", {XmpForm::kOrderedList, {XmpValue("5"), XmpValue("6")}});
  EXPECT_EQ(xmp.GetProperties().size(), 4u);
  EXPECT_EQ(xmp.GetText("b", "x"), "4");
  EXPECT_EQ(xmp.GetText("b", "list"), "");
  EXPECT_EQ(xmp.Find("b", "list")->GetMainText(), "5");
  EXPECT_EQ(xmp.Find("c", "x"), nullptr);

  XmpObject kept = xmp;
  kept.KeepSchemas({"a", "c"});
  EXPECT_EQ(kept.GetProperties().size(), 2u);
  EXPECT_EQ(kept.GetText("a", "y"), "2");
  EXPECT_EQ(xmp.GetProperties().size(), 4u);
}

#include <gtest/gtest.h>

#include "foundation/values/descriptor.h"
#include "tests/webdoc/slices/slice_fixtures.h"

using Vireo::Slice;

namespace {

// Documents of the editor may hold tables in tables, which the plug-in shows as images. They must survive.
TEST(Slice, TableThatIsShownAsAnImageIsStoredAsItWas) {
  WithSliceLists off(false);
  ValueDictionary stored = MakeUserSlice(4, {0, 0, 10, 10}).ToDescriptor(8);
  SetDescriptorEnum(stored, "type", "ESliceType", "table");
  SetDescriptorBoolean(stored, "percentWidthOn", true);
  SetDescriptorObject(stored, "nestedSlices", Vireo::SliceList().ToDescriptor(8));
  SetDescriptorString(stored, "future", u"?");
  SetDescriptorInteger(stored, "dontPreserve", 1);

  Slice slice = Slice::FromDescriptor(stored);
  EXPECT_EQ(slice.GetType(), ESliceType::kImage);
  EXPECT_EQ(slice.FindNestedList(), nullptr);
  RemoveDescriptorKey(stored, "dontPreserve");
  EXPECT_EQ(slice.ToDescriptor(8), stored);
}

TEST(Slice, NestedListFollowsItsOwner) {
  Slice slice = MakeUserSlice(4, {0, 0, 10, 10});
  slice.SetType(ESliceType::kSet);
  slice.SetSliceID(SliceID(5));
  slice.SetBounds({0, 0, 20, 20});
  EXPECT_EQ(slice.GetNestedSliceList().GetListID(), SliceID(5));
  EXPECT_EQ(slice.GetNestedSliceList().GetBounds(), (GRect{0, 0, 20, 20}));
  slice.SetType(ESliceType::kImage);
  EXPECT_EQ(slice.FindNestedList(), nullptr);
}

TEST(Slice, CellTextHasOneKindOfLineBreak) {
  Slice slice;
  slice.SetCellText(u"a\r\nb\nc\rd");
  EXPECT_EQ(slice.GetCellText(), u"a\rb\rc\rd");
}

TEST(Slice, OnlyWhatAUserSeesIsCompared) {
  Slice a(SliceID(1), kDefaultSliceGroup, ESliceType::kImage, {0, 0, 10, 10}), b = a;
  b.SetSliceNumber(3);
  b.SetBaseName(u"Page");
  b.SetBGColor({});  // there is no background
  EXPECT_EQ(a, b);
  b.SetSliceID(SliceID(2));
  EXPECT_NE(a, b);
  EXPECT_TRUE(a.IsEqual(b, true));
  a.SetAltTag(u"x");
  EXPECT_FALSE(a.IsEqual(b, true));
}

}  // namespace

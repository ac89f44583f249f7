#include "webdoc/slices/slice_transform.h"

#include <gmock/gmock.h>

#include "tests/webdoc/slices/slice_fixtures.h"

using testing::ElementsAre;
using Vireo::Slice;
using Vireo::SliceList;

namespace {

TEST(SliceTransform, RoundsEachEdge) {
  SliceList list = MakeList({0, 0, 200, 200}, {MakeUserSlice(1, {0, 0, 101, 51})});
  list = TransformSlices(list, {0, 0, 100, 100}, FloatMatrix::Scale(0.5, 0.5));
  EXPECT_EQ(list.FindSlice(SliceID(1))->GetBounds(), (GRect{0, 0, 51, 26}));
  EXPECT_EQ(list.GetBounds(), (GRect{0, 0, 100, 100}));
}

TEST(SliceTransform, MovedSlicesAreCutOffAtTheEdge) {
  SliceList list = MakeList({0, 0, 400, 10}, {MakeUserSlice(1, {0, 0, 150, 10}), MakeUserSlice(2, {100, 0, 300, 10})});
  list = TransformAndClipSlices(list, {0, 0, 400, 10}, FloatMatrix::Shift(-200, 0));
  EXPECT_FALSE(list.ContainsSlice(SliceID(1)));
  EXPECT_EQ(list.FindSlice(SliceID(2))->GetBounds(), (GRect{0, 0, 100, 10}));
}

TEST(SliceTransform, TableLeavesTheCanvasWithItsSlices) {
  const WithSliceLists on(true);
  Slice table = MakeUserSlice(1, kLeftHalf, ESliceType::kTable);
  table.SetNestedSliceList(MakeList(kLeftHalf, {MakeUserSlice(2, kLeftHalf)}));
  const SliceList list = TransformAndClipSlices(MakeList(kPage, {table}), kPage, FloatMatrix::Shift(-50, 0));
  EXPECT_EQ(BoundsOf(list.GetSlices()), std::vector{kPage});
}

TEST(SliceTransform, ThinSlicesStayOnThePage) {
  SliceList list =
      MakeList({0, 0, 100, 100}, {MakeUserSlice(1, {40, 0, 41, 100}), MakeUserSlice(2, {99, 0, 100, 100})});
  list = TransformSlices(list, {0, 0, 10, 10}, FloatMatrix::Scale(0.1, 0.1));
  EXPECT_EQ(list.FindSlice(SliceID(1))->GetBounds(), (GRect{4, 0, 5, 10}));
  EXPECT_EQ(list.FindSlice(SliceID(2))->GetBounds(), (GRect{9, 0, 10, 10}));
}

TEST(SliceTransform, NeighboursStayNeighbours) {
  std::vector<Slice> slices;
  for (int32_t i = 0; i < 10; ++i) slices.push_back(MakeUserSlice(i + 1, {i * 10, 0, i * 10 + 10, 100}));
  SliceList list = TransformSlices(MakeList({0, 0, 100, 100}, slices), {0, 0, 33, 33}, FloatMatrix::Scale(0.33, 0.33));
  ASSERT_EQ(list.GetCells().size(), 10u);
  for (size_t i = 1; i < 10; ++i)
    EXPECT_EQ(list.GetCells()[i - 1].GetBounds().right, list.GetCells()[i].GetBounds().left);
}

}  // namespace

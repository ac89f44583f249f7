/*
 * Checks how a slice list divides its page into cells. Automatic slices fill what the visible user
 * slices leave free, in a pattern set by the method, and the cells take in both. Slices in front
 * hide those behind, so one slice can show in several cells.
 */
#include <gmock/gmock.h>

#include <random>

#include "foundation/regions/gregion.h"
#include "tests/webdoc/slices/slice_fixtures.h"
#include "webdoc/slices/slice_iterator.h"

using testing::ElementsAre;
using testing::ElementsAreArray;
using Vireo::Slice;
using Vireo::SliceList;

namespace {

// The null slice counts as automatic too, so it is masked out here.
std::vector<GRect> AutomaticBounds(const SliceList& list) {
  std::vector<GRect> bounds;
  for (const Slice& slice : SliceIterator(list, SliceDepth::kOwn, SliceMask::kAutomatic | SliceMask::kNotNull))
    bounds.push_back(slice.GetBounds());
  return bounds;
}

TEST(AutoSlices, FillTheRestAsTheMethodSays) {
  const struct {
    EAutoSliceMethod method;
    std::vector<GRect> rest;
  } cases[] = {
      {EAutoSliceMethod::kFavorNeither, {{0, 0, 100, 20}, {0, 20, 20, 100}, {40, 20, 100, 100}, {20, 40, 40, 100}}},
      {EAutoSliceMethod::kFavorColspan, {{0, 0, 100, 20}, {0, 20, 20, 40}, {40, 20, 100, 40}, {0, 40, 100, 100}}},
      {EAutoSliceMethod::kFavorRowspan, {{0, 0, 20, 100}, {20, 0, 40, 20}, {20, 40, 40, 100}, {40, 0, 100, 100}}},
  };
  SliceList list = MakeList(kPage, {MakeUserSlice(5, {20, 20, 40, 40})});
  // kFavorColspan runs the strips above and below over the full width, while kFavorRowspan runs
  // those at the sides over the full height. The same list is used throughout, so each change of
  // method must redo the automatic slices.
  for (const auto& [method, rest] : cases) {
    list.SetAutoSliceMethod(method);
    EXPECT_THAT(AutomaticBounds(list), ElementsAreArray(rest));
  }
}

TEST(AutoSlices, PageWithoutSlicesIsOneCell) {
  SliceList list = MakeList(kPage);
  EXPECT_THAT(BoundsOf(list.GetSlices()), ElementsAre(kPage));
  EXPECT_THAT(BoundsOf(list.GetCells()), ElementsAre(kPage));
  EXPECT_TRUE(list.GetCells()[0].IsNull());
}

TEST(AutoSlices, FrontSliceHidesTheOneBehind) {
  SliceList list = MakeList(kPage, {MakeUserSlice(1, {0, 0, 50, 50}), MakeUserSlice(2, kPage)});
  // The slice behind covers the page but shows as two cells, right of the front one and below it.
  EXPECT_THAT(BoundsOf(list.GetCells()),
              ElementsAre(GRect{0, 0, 50, 50}, GRect{50, 0, 100, 100}, GRect{0, 50, 50, 100}));
  // Numbers follow the cells; the slice behind has that of its first one.
  EXPECT_EQ(list.FindSlice(SliceID(1))->GetSliceNumber(), 1);
  EXPECT_EQ(list.FindSlice(SliceID(2))->GetSliceNumber(), 2);
  EXPECT_EQ(list.GetCells()[2].GetSliceNumber(), 3);
}

TEST(AutoSlices, HiddenSliceCoversNothing) {
  Slice hidden = MakeUserSlice(1, {0, 0, 50, 100});
  hidden.SetVisible(false);
  SliceList list = MakeList(kPage, {hidden, MakeUserSlice(2, {50, 0, 100, 100})});
  EXPECT_THAT(AutomaticBounds(list), ElementsAre(GRect{0, 0, 50, 100}));
  EXPECT_EQ(list.FindSlice(SliceID(1))->GetSliceNumber(), 0);
}

// Whatever slices a page has, its cells must cover it without gaps and overlaps.
TEST(AutoSlices, CellsTileThePage) {
  // The seed is fixed, so a failing round can be repeated.
  std::mt19937 random(7);
  auto up_to = [&](int32_t limit) { return int32_t(random() % uint32_t(limit)); };
  for (int round = 0; round < 200; ++round) {
    SliceList list = MakeList(kPage);
    list.SetAutoSliceMethod(EAutoSliceMethod(round % 3));
    for (int32_t id = 1; id <= 1 + up_to(6); ++id) {
      // Places run from -10 to 99 and sizes from 0 to 59, so slices can be empty or reach over the
      // edge.
      int32_t left = up_to(110) - 10, top = up_to(110) - 10;
      list.AddSlice(MakeUserSlice(id, {left, top, left + up_to(60), top + up_to(60)}));
    }
    GRegion covered;
    int64_t area = 0;
    for (const Slice& cell : list.GetCells()) {
      covered |= cell.GetBounds();
      area += cell.GetBounds().Area();
    }
    // Both checks are needed: an overlap could make up for a gap in the area, and the region alone
    // hides overlaps.
    ASSERT_EQ(area, kPage.Area()) << "round " << round;
    ASSERT_TRUE(covered == GRegion(kPage)) << "round " << round;
  }
}

}  // namespace

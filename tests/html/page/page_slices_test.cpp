/*
 * Checks how a slice list and a selection of slice IDs become the cells of a page table or the
 * images to save, and when such cells need spacers. GetTypes boils a result down to a map from ID
 * to type, so checks made through it see neither order nor bounds. The spacer tests lay out slices
 * whose edges do or don't leave a row without a cell of exactly its height. Tests with nested
 * tables hold a WithSliceLists object while they build and use their lists.
 */
#include "html/page/page_slices.h"

#include <gtest/gtest.h>

#include <map>

#include "tests/webdoc/slices/slice_fixtures.h"

using Vireo::Slice;
using Vireo::SliceList;

namespace {

const std::vector<Slice> kHalves = {MakeUserSlice(1, kLeftHalf), MakeUserSlice(2, kRightHalf)};

// A map drops the order of the cells, and of two cells with one ID just the later type would
// remain.
std::map<SliceID, ESliceType> GetTypes(const std::vector<Slice>& cells) {
  std::map<SliceID, ESliceType> types;
  for (const Slice& cell : cells) types[cell.GetSliceID()] = cell.GetType();
  return types;
}

}  // namespace

TEST(PageSlices, EmptyCellsKeepThePlaceOfWhatIsNotSelected) {
  SliceList list = MakeList(kPage, kHalves);
  // Without tables the two kinds of list have to agree, so both run through the same checks.
  for (auto make_list : {MakeSliceListForPage, MakeSliceListForSave}) {
    using Types = std::map<SliceID, ESliceType>;
    // An empty selection means the whole page, not nothing: both slices come out as images.
    EXPECT_EQ(GetTypes(make_list(list, u"page.html", {})),
              (Types{{SliceID(1), ESliceType::kImage}, {SliceID(2), ESliceType::kImage}}));
    std::vector<Slice> cells = make_list(list, u"page.html", {SliceID(2)});
    EXPECT_EQ(GetTypes(cells), (Types{{SliceID(1), ESliceType::kNoImage}, {SliceID(2), ESliceType::kImage}}));
    // Losing its image doesn't cost slice 1 its name.
    EXPECT_EQ(cells[0].GetBaseName(), NanoTrellis::UnicodeString(u"page"));
  }
}

TEST(PageSlices, SelectedSlicesWithinTablesStay) {
  WithSliceLists tables(true);
  SliceList list = MakeList(kPage, kHalves);
  Slice table = list.FindSliceOrFail(SliceID(2));
  table.SetType(ESliceType::kTable);
  table.SetNestedSliceList(MakeList(kRightHalf, {MakeUserSlice(3, {50, 0, 100, 50})}));
  // Type and nested list were set on a local Slice, so it goes back to the list once both are in
  // place.
  list.UpdateSlice(table);

  // For the page, the table keeps its place as a cell, because a slice within it is selected.
  auto page = GetTypes(MakeSliceListForPage(list, u"", {SliceID(3)}));
  EXPECT_EQ(page.at(SliceID(1)), ESliceType::kNoImage);
  EXPECT_EQ(page.at(SliceID(2)), ESliceType::kTable);
  // For saving, the table gives way to its nested slices. Selecting the table itself, as in the
  // last check, selects slice 3 within it.
  auto save = GetTypes(MakeSliceListForSave(list, u"", {SliceID(3)}));
  EXPECT_EQ(save.at(SliceID(3)), ESliceType::kImage);
  EXPECT_FALSE(save.contains(SliceID(2)));
  EXPECT_EQ(GetTypes(MakeSliceListForSave(list, u"", {SliceID(2)})).at(SliceID(3)), ESliceType::kImage);
}

TEST(PageSlices, SpacersHoldRowsThatNoCellSizes) {
  auto cut = [](std::vector<GRect> bounds) {
    std::vector<Slice> slices;
    for (const GRect& slice : bounds) slices.push_back(MakeUserSlice(int32_t(slices.size()) + 1, slice));
    return MakeList(kPage, slices);
  };
  // Both rows, 0 to 50 and 50 to 100, have a cell of exactly their height, so the automatic rules
  // ask for no spacers.
  const std::vector<Slice> grid = cut({{0, 0, 50, 50}, {50, 0, 100, 50}, {0, 50, 100, 100}}).GetCells();
  // The second row, from 30 to 60, is part of higher slices only.
  const SliceList list = cut({{0, 0, 50, 60}, {0, 60, 50, 100}, {50, 0, 100, 30}, {50, 30, 100, 100}});
  const std::vector<Slice> shifted = list.GetCells();
  struct {
    SpacerRule rule;
    bool grid_needs, shifted_needs;
  } cases[] = {
      {SpacerRule::kAlways, true, true},
      {SpacerRule::kAutomatic, false, true},
      {SpacerRule::kNever, false, false},
      {SpacerRule::kAlwaysAtBottom, true, true},
      {SpacerRule::kAutomaticAtBottom, false, true},
  };
  for (const auto& c : cases) {
    HTMLSettings settings;
    settings.spacers_vertical = c.rule;
    // With column spacers switched off, the spacer image depends on the rows alone, which is why
    // it has to match shifted_needs below.
    settings.spacers_horizontal = SpacerRule::kNever;
    EXPECT_EQ(NeedsRowSpacers(settings, grid), c.grid_needs) << int(c.rule);
    EXPECT_EQ(NeedsRowSpacers(settings, shifted), c.shifted_needs) << int(c.rule);
    EXPECT_FALSE(NeedsColumnSpacers(settings, shifted));
    EXPECT_EQ(NeedsSpacerImage(settings, list, shifted, {}), c.shifted_needs);
  }
}

TEST(PageSlices, EachTableIsAskedWhetherItNeedsTheSpacerImage) {
  WithSliceLists tables(true);
  // The row from 30 to 60 has a cell of its size only within the inner table, where it doesn't help the outer one.
  const GRect inner{0, 0, 50, 60};
  SliceList list = MakeList(kPage, {MakeUserSlice(1, inner), MakeUserSlice(2, {0, 60, 50, 100}),
                                    MakeUserSlice(3, {50, 0, 100, 30}), MakeUserSlice(4, {50, 30, 100, 100})});
  Slice table = list.FindSliceOrFail(SliceID(1));
  table.SetType(ESliceType::kTable);
  // The nested cells meet at 30, just where slices 3 and 4 of the outer table do.
  table.SetNestedSliceList(MakeList(inner, {MakeUserSlice(5, {0, 0, 50, 30}), MakeUserSlice(6, {0, 30, 50, 60})}));
  list.UpdateSlice(table);

  HTMLSettings settings;
  settings.spacers_vertical = settings.spacers_horizontal = SpacerRule::kAutomatic;
  const std::vector<Slice> images = MakeSliceListForSave(list, u"", {});
  // Among the flattened images slice 6 fills the row from 30 to 60 exactly, so this list by itself
  // asks for no spacers.
  EXPECT_FALSE(NeedsRowSpacers(settings, images));
  // The outer table has just slice 1, 60 high, and slice 4, 70 high, in that row, so it does need
  // the image.
  EXPECT_TRUE(NeedsSpacerImage(settings, list, images, {}));
}

/*
 * Exercises selection, removal, geometry and drawing of a table through a Grid that records what
 * it is asked to draw and how often its selection changes. Cells are numbered from 1 row by row,
 * so with sixteen columns the cell at row 2, column 1 has index 17. The tests give cells as row
 * and column, but rows and columns to remove as a count followed by a position.
 */
#include "framework/widgets/table_view.h"

#include "tests/framework/dialogs/dialog_fixture.h"

namespace {

using Indexes = std::vector<uint32_t>;

// Five rows of sixteen cells of 10 x 10, on an item with room for more columns.
class Grid : public KVXTableItem {
 public:
  explicit Grid(KVXItemRef item) : KVXTableItem(item) {
    SetTableGeometry(std::make_unique<LTableMonoGeometry>(*this, 10, 10));
    SetTableSelector(std::make_unique<LTableMultiSelector>(*this));
    InsertCols(16, 0, false);
    // Position 10 lies behind the end of the empty table, and the rows are simply appended.
    InsertRows(5, 10, false);
  }

  void ClickOn(int32_t row, int32_t col, uint32_t modifiers = 0) {
    // Aims at the middle of the cell, so column 17 is still on the item at x = 165, though no cell
    // lies there, and column 21 is off it.
    Click({kKVXActionPress, {col * 10 - 5, row * 10 - 5}, modifiers, 0, {}});
  }
  Indexes GetSelected() const {
    Indexes indexes;
    for (TableCell cell; GetNextSelectedCell(cell);) indexes.push_back(CellToIndex(cell));
    return indexes;
  }

  int changes = 0;
  Indexes drawn;

 private:
  void SelectionChanged() override { ++changes; }
  void DrawCell(KVXDrawer&, TableCell cell, const GRect&) override { drawn.push_back(CellToIndex(cell)); }
};

class Table : public DialogTest {
 protected:
  Grid grid{window->CreateItem(1, kKVXUserType, {0, 0, 200, 200})};
};

TEST_F(Table, ClicksSelectToggleAndExtendAcrossRows) {
  // The clicks build on each other. Shift selects by index from the anchor, not as a rectangle:
  // from 15 to row 2, column 2 gives 15 to 18. Without an anchor it selects just the clicked cell,
  // as with 33 = 2 * 16 + 1.
  const struct {
    int32_t row, col;
    uint32_t modifiers;
    Indexes selected;
  } kClicks[] = {
      {1, 15, kKVXModifierShift, {15}},      {2, 2, kKVXModifierShift, {15, 16, 17, 18}},
      {2, 1, 0, {15, 16, 17, 18}},                                  // only moves the anchor
      {1, 16, kKVXModifierShift, {16, 17}},  {1, 17, 0, {16, 17}},  // cells without a flag
      {18, 1, kKVXModifierShift, {16, 17}},  {1, 1, kKVXModifierControl, {1, 16, 17}},
      {1, 1, kKVXModifierControl, {16, 17}},                  // the anchor is gone
      {3, 1, kKVXModifierShift, {33}},       {1, 21, 0, {}},  // outside the item
  };
  for (const auto& [row, col, modifiers, selected] : kClicks) {
    grid.ClickOn(row, col, modifiers);
    EXPECT_EQ(grid.GetSelected(), selected) << row << ", " << col;
  }
}

TEST_F(Table, TellsWhenARemovedRowWasSelected) {
  grid.SelectCell({3, 1});
  // SelectCell has counted as a change itself.
  grid.changes = 0;
  grid.RemoveRows(1, 6, true);
  // Nine rows from row 5 are cut down to the one that exists, while row 6 in the call before
  // doesn't exist and is ignored. Four rows remain, and the selected one is still among them.
  grid.RemoveRows(9, 5, true);
  EXPECT_EQ(grid.changes, 0);
  grid.RemoveRows(2, 2, true);
  EXPECT_EQ(grid.changes, 1);
  EXPECT_EQ(grid.GetRowCount(), 2u);

  grid.SelectAllCells();
  EXPECT_EQ(grid.GetSelected().size(), 32u);
  EXPECT_TRUE(grid.CellIsSelected({16, 16}));
}

TEST_F(Table, PlacesAndDrawsTheCellsThatOverlapTheItem) {
  EXPECT_EQ(grid.IndexToCell(17), (TableCell{2, 1}));
  GRect rect;
  EXPECT_TRUE(grid.GetLocalCellRect({3, 2}, rect));
  EXPECT_EQ(rect, (GRect{11, 21, 21, 31}));

  grid.Size(21, 15);
  // Forgets what resizing may have drawn, so that only the refresh counts.
  grid.drawn.clear();
  grid.RefreshNow();
  // Column 3 starts at 21, just outside a width of 21, while row 2 starts at 11 and is partly
  // visible.
  EXPECT_EQ(grid.drawn, (Indexes{1, 2, 17, 18}));

  grid.SetColWidth(0, 1, 16);
  TableCell cell;
  EXPECT_FALSE(grid.GetCellHitBy({5, 5}, cell));
}

TEST_F(Table, LosesNoMoreColumnsThanItHas) {
  grid.RemoveCols(2, 3, true);
  EXPECT_EQ(grid.IndexToCell(15), (TableCell{2, 1}));
  // Fourteen columns are left, so this takes 11 to 14, and the next call finds no column 11.
  grid.RemoveCols(99, 11, true);
  grid.RemoveCols(1, 11, true);
  EXPECT_EQ(grid.IndexToCell(11), (TableCell{2, 1}));
}

}  // namespace

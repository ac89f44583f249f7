/*
 * Keeps the row and column counts of a grid and leaves places to its geometry and selection to its
 * selector. Inserting and removing change the counts first and then tell both helpers, so these
 * see the new size. A press goes from Click through GetCellHitBy to ClickSelect, and on to
 * ClickCell if that returns true. Drawing finds the range of cells that the item shows and hands
 * them to DrawCell one by one.
 */
#include "framework/widgets/table_view.h"

#include <algorithm>

#include "framework/dialogs/pictures/interface_images.h"

namespace {

// Cuts a run of rows or columns to those that there are; false when it begins beyond them.
bool CutRun(uint32_t& count, uint32_t& from, uint32_t total) {
  if (from > total) return false;
  from = std::max(from, 1u);
  // Of 10 rows, a run of 5 from row 8 is cut to 3. In an empty table a start of 0 becomes 1 and
  // the count 0.
  count = std::min(count, total + 1 - from);
  return true;
}

}  // namespace

void LTableView::InsertRows(uint32_t count, uint32_t after_row, bool refresh) {
  // Fetched before anything changes, so that a missing geometry throws with the counts still
  // intact.
  LTableGeometry& geometry = Geometry();
  after_row = std::min(after_row, rows_);
  rows_ += count;
  geometry.InsertRows(count, after_row);
  if (selector_) selector_->InsertRows(count, after_row);
  if (refresh) Refresh();
}

void LTableView::InsertCols(uint32_t count, uint32_t after_col, bool refresh) {
  LTableGeometry& geometry = Geometry();
  after_col = std::min(after_col, cols_);
  cols_ += count;
  geometry.InsertCols(count, after_col);
  if (selector_) selector_->InsertCols(count, after_col);
  if (refresh) Refresh();
}

void LTableView::RemoveRows(uint32_t count, uint32_t from_row, bool refresh) {
  if (!CutRun(count, from_row, rows_)) return;
  LTableGeometry& geometry = Geometry();
  // Asked before the rows go, because the search walks the present cells and the selector's
  // present state. The report waits until the selector has been told.
  const bool selection_changes = IsAnySelectedInRows(from_row, from_row + count - 1);
  rows_ -= count;
  geometry.RemoveRows(count, from_row);
  if (selector_) selector_->RemoveRows(count, from_row);
  if (refresh) Refresh();
  if (selection_changes) SelectionChanged();
}

void LTableView::RemoveCols(uint32_t count, uint32_t from_col, bool refresh) {
  if (!CutRun(count, from_col, cols_)) return;
  LTableGeometry& geometry = Geometry();
  cols_ -= count;
  geometry.RemoveCols(count, from_col);
  if (selector_) selector_->RemoveCols(count, from_col);
  if (refresh) Refresh();
}

bool LTableView::IsAnySelectedInRows(uint32_t first, uint32_t last) const {
  for (TableCell cell; GetNextSelectedCell(cell);) {
    if (first <= cell.row && cell.row <= last) return true;
  }
  return false;
}

bool LTableView::IsValidCell(TableCell cell) const {
  return 1 <= cell.row && cell.row <= rows_ && 1 <= cell.col && cell.col <= cols_;
}

// With 4 columns, cell (2, 3) has index 1 * 4 + 3 = 7, and IndexToCell gets back 6 / 4 + 1 = 2 and
// 6 % 4 + 1 = 3.
uint32_t LTableView::CellToIndex(TableCell cell) const { return cell.IsNull() ? 0 : (cell.row - 1) * cols_ + cell.col; }

TableCell LTableView::IndexToCell(uint32_t index) const {
  // Without columns the division below would be by zero. An index past the last cell isn't
  // refused; it gives a row beyond the table.
  if (index == 0 || cols_ == 0) return {};
  return {(index - 1) / cols_ + 1, (index - 1) % cols_ + 1};
}

bool LTableView::GetNextCell(TableCell& cell) const {
  // No cell has row 0, so it takes the second branch and becomes (1, 1). In 3 rows of 4, (1, 4)
  // goes to (2, 1), and (3, 4) to (4, 1), which the next line turns into no cell.
  cell = cell.row > 0 && cell.col < cols_ ? TableCell{cell.row, cell.col + 1} : TableCell{cell.row + 1, 1};
  if (!IsValidCell(cell)) cell = {};
  return !cell.IsNull();
}

bool LTableView::GetNextSelectedCell(TableCell& cell) const {
  while (GetNextCell(cell)) {
    if (CellIsSelected(cell)) return true;
  }
  return false;
}

void LTableView::SetRowHeight(int32_t height, uint32_t from_row, uint32_t to_row) {
  Geometry().SetRowHeight(height, from_row, to_row);
  Refresh();
}

void LTableView::SetColWidth(int32_t width, uint32_t from_col, uint32_t to_col) {
  Geometry().SetColWidth(width, from_col, to_col);
  Refresh();
}

bool LTableView::GetLocalCellRect(TableCell cell, GRect& rect) const {
  rect = Geometry().GetImageCellBounds(cell).MovedBy({1, 1});
  // A cell that is only partly inside keeps its full rectangle; it isn't cut to the item.
  if (!rect.Overlaps(owner_.GetLocalRect())) rect = {};
  return !rect.IsEmpty();
}

bool LTableView::GetCellHitBy(GPoint point, TableCell& cell) const {
  const GRect frame = owner_.GetLocalRect();
  // Points outside the item still get a usable answer: 0 before it, and one more than the last
  // beyond it. FetchIntersectingCells ignores the result and relies on these values when it cuts
  // its range to the table.
  cell.row = point.y < 0 ? 0 : point.y < frame.bottom ? Geometry().GetRowHitBy(point) : rows_ + 1;
  cell.col = point.x < 0 ? 0 : point.x < frame.right ? Geometry().GetColHitBy(point) : cols_ + 1;
  return frame.Contains(point) && cell.row > 0 && cell.col > 0;
}

void LTableView::FetchIntersectingCells(const GRect& rect, TableCell& top_left, TableCell& bottom_right) const {
  GetCellHitBy(rect.Origin(), top_left);
  // The right and bottom edges are exclusive. With cells 20 wide, an edge at 40 has its last pixel
  // at 39 and so ends in column 2, not 3.
  GetCellHitBy({rect.right - 1, rect.bottom - 1}, bottom_right);
  top_left = {std::max(top_left.row, 1u), std::max(top_left.col, 1u)};
  bottom_right = {std::min(bottom_right.row, rows_), std::min(bottom_right.col, cols_)};
}

void LTableView::SelectCell(TableCell cell, bool refresh_now) {
  if (selector_) selector_->SelectCell(cell, refresh_now);
}

void LTableView::SelectAllCells() {
  if (selector_) selector_->SelectAllCells();
  Refresh();
}

void LTableView::UnselectCell(TableCell cell) {
  if (selector_) selector_->UnselectCell(cell);
}

void LTableView::UnselectAllCells() {
  if (selector_) selector_->UnselectAllCells();
}

void LTableView::Click(const KVXTracker& tracker) {
  TableCell cell;
  if (!GetCellHitBy(FromKVX(tracker.point), cell)) return UnselectAllCells();
  // The cell may lie beyond the last row or column here, so overrides of ClickSelect and ClickCell
  // have to allow for that.
  if (ClickSelect(cell, tracker)) ClickCell(cell, tracker);
}

bool LTableView::ClickSelect(TableCell cell, const KVXTracker& tracker) {
  if (!selector_) return true;
  // In this mode the selector decides whether the press goes on to ClickCell; otherwise it always
  // does.
  if (drag_select_) return selector_->DragSelect(cell, FromKVX(tracker.point));
  selector_->ClickSelect(cell, tracker);
  return true;
}

void LTableView::RefreshNow() {
  Refresh();
  owner_.Update();
}

void LTableView::DrawCells(KVXDrawer& drawer) {
  TableCell first, last;
  // In an empty table last is (0, 0) while first is at least (1, 1), so the loops don't run.
  FetchIntersectingCells(owner_.GetLocalRect(), first, last);
  for (uint32_t row = first.row; row <= last.row; ++row) {
    for (uint32_t col = first.col; col <= last.col; ++col) {
      if (GRect rect; GetLocalCellRect({row, col}, rect)) DrawCell(drawer, {row, col}, rect);
    }
  }
}

void KVXTableItem::Draw(KVXDrawer& drawer) {
  if (IsVisible()) DrawCells(drawer);
}

void SwatchIconHolder::Load() {
  // An icon already held is kept; after Release, the next Load fetches it again.
  if (!icon_) icon_ = GetInterfaceIcon("RemappedTransColorSwatch.png");
}

/*
 * Keeps a flag for each cell of a fixed square and changes the flags by clicks and by calls.
 * FlagOf guards the bitset by giving no flag for cells outside the square. A change to the flags
 * is followed by SelectionChanged, and anchor_ remembers where a Shift click starts its range.
 */
#include "framework/widgets/table_selection.h"

#include <algorithm>

#include "framework/widgets/table_view.h"

std::optional<uint32_t> LTableMultiSelector::FlagOf(TableCell cell) {
  if (cell.row < 1 || cell.row > kSide || cell.col < 1 || cell.col > kSide) return {};
  // Cell (2, 3) has flag 1 * 16 + 2 = 18, which GetFirstSelectedCell turns back by 18 / 16 + 1 and
  // 18 % 16 + 1.
  return (cell.row - 1) * kSide + (cell.col - 1);
}

bool LTableMultiSelector::CellIsSelected(TableCell cell) const {
  const auto flag = FlagOf(cell);
  return flag && flags_[*flag];
}

TableCell LTableMultiSelector::GetFirstSelectedCell() const {
  for (uint32_t flag = 0; flag < flags_.size(); ++flag) {
    if (flags_[flag]) return {flag / kSide + 1, flag % kSide + 1};
  }
  return {};
}

void LTableMultiSelector::SelectCell(TableCell cell, bool refresh_now) {
  const auto flag = FlagOf(cell);
  if (!flag || flags_[*flag]) return;
  flags_.set(*flag);
  anchor_ = cell;
  if (refresh_now) table_.RefreshNow();
  table_.SelectionChanged();
}

void LTableMultiSelector::SelectAllCells() {
  if (table_.GetRowCount() == 0 || table_.GetColCount() == 0) return;
  flags_.set();
  anchor_ = {1, 1};
  Report();
}

void LTableMultiSelector::SelectRange(TableCell a, TableCell b) {
  const auto one = FlagOf(a), other = FlagOf(b);
  if (!one || !other) return;
  // The ends may come in either order. From (1, 15) to (2, 2) this sets flags 14 to 17.
  for (uint32_t flag = std::min(*one, *other); flag <= std::max(*one, *other); ++flag) flags_.set(flag);
  Report();
}

void LTableMultiSelector::UnselectCell(TableCell cell) {
  if (!CellIsSelected(cell)) return;
  flags_.reset(*FlagOf(cell));
  Report();
}

void LTableMultiSelector::UnselectAllCells() {
  if (flags_.none()) return;
  flags_.reset();
  anchor_ = {};
  Report();
}

void LTableMultiSelector::ClickSelect(TableCell cell, const KVXTracker& tracker) {
  if (!FlagOf(cell)) return;
  if (tracker.modifiers & kKVXModifierControl) {
    // SelectCell sets the anchor again when the click adds the cell. When it removes it, there is
    // none, and the next Shift click acts as a plain one.
    anchor_ = {};
    CellIsSelected(cell) ? UnselectCell(cell) : SelectCell(cell, true);
  } else if ((tracker.modifiers & kKVXModifierShift) && !anchor_.IsNull()) {
    // Cleared without a report, since SelectRange makes one for the whole change.
    flags_.reset();
    SelectRange(anchor_, cell);
  } else if (CellIsSelected(cell)) {
    anchor_ = cell;  // the selection stays, so that it can be dragged
  } else {
    flags_.reset();
    SelectCell(cell, true);
  }
}

void LTableMultiSelector::Report() {
  table_.RefreshNow();
  table_.SelectionChanged();
}

#pragma once

#include <bitset>
#include <optional>

#include "api/kvx_types.h"
#include "foundation/regions/grect.h"
#include "framework/widgets/table_cell.h"

class LTableView;

// Which cells of a table are selected. Every change ends in the table's SelectionChanged().
class LTableSelector {
 public:
  explicit LTableSelector(LTableView& table) : table_(table) {}
  virtual ~LTableSelector() = default;

  virtual bool CellIsSelected(TableCell cell) const = 0;
  virtual TableCell GetFirstSelectedCell() const = 0;
  uint32_t GetFirstSelectedRow() const { return GetFirstSelectedCell().row; }

  virtual void SelectCell(TableCell cell, bool refresh_now) = 0;
  virtual void SelectAllCells() = 0;
  virtual void UnselectCell(TableCell cell) = 0;
  virtual void UnselectAllCells() = 0;
  virtual void ClickSelect(TableCell cell, const KVXTracker& tracker) = 0;
  virtual bool DragSelect(TableCell cell, GPoint point) = 0;  // true: it counts as a click on the cell

  // The table calls these after it has changed.
  virtual void InsertRows(uint32_t /*count*/, uint32_t /*after_row*/) {}
  virtual void InsertCols(uint32_t /*count*/, uint32_t /*after_col*/) {}
  virtual void RemoveRows(uint32_t /*count*/, uint32_t /*from_row*/) {}
  virtual void RemoveCols(uint32_t /*count*/, uint32_t /*from_col*/) {}

 protected:
  LTableView& table_;
};

// Any set of the cells of a colour table: 16 rows of 16, whatever the table has at present. Other cells are never
// selected. A click with Ctrl toggles a cell; one with Shift selects all from the anchor to it, in reading order.
class LTableMultiSelector : public LTableSelector {
 public:
  using LTableSelector::LTableSelector;

  bool CellIsSelected(TableCell cell) const override;
  TableCell GetFirstSelectedCell() const override;

  void SelectCell(TableCell cell, bool refresh_now) override;
  void SelectAllCells() override;
  void SelectRange(TableCell a, TableCell b);  // adds them and all between; the anchor stays
  void UnselectCell(TableCell cell) override;
  void UnselectAllCells() override;
  void ClickSelect(TableCell cell, const KVXTracker& tracker) override;
  bool DragSelect(TableCell, GPoint) override { return true; }

 private:
  static constexpr uint32_t kSide = 16;

  static std::optional<uint32_t> FlagOf(TableCell cell);
  void Report();

  std::bitset<kSide * kSide> flags_;
  TableCell anchor_;
};

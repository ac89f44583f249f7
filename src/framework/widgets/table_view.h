#pragma once

#include <memory>

#include "framework/widgets/image_item.h"
#include "framework/widgets/table_geometry.h"
#include "framework/widgets/table_selection.h"

// A grid of cells on an item. A geometry says where they lie and a selector which are selected; a subclass draws them.
// What needs the geometry throws NanoTrellis::NullPointerException without one; without a selector nothing is selected.
class LTableView {
 public:
  explicit LTableView(const KVXItemRef& owner) : owner_(owner) {}  // which outlives it
  virtual ~LTableView() = default;
  LTableView(const LTableView&) = delete;
  LTableView& operator=(const LTableView&) = delete;

  void SetTableGeometry(std::unique_ptr<LTableGeometry> geometry) { geometry_ = std::move(geometry); }
  void SetTableSelector(std::unique_ptr<LTableSelector> selector) { selector_ = std::move(selector); }
  void SetDragSelect(bool drag_select) { drag_select_ = drag_select; }

  // Rows and columns. Places and counts are cut to what the table has.
  uint32_t GetRowCount() const { return rows_; }
  uint32_t GetColCount() const { return cols_; }
  void InsertRows(uint32_t count, uint32_t after_row, bool refresh);
  void InsertCols(uint32_t count, uint32_t after_col, bool refresh);
  void RemoveRows(uint32_t count, uint32_t from_row, bool refresh);
  void RemoveCols(uint32_t count, uint32_t from_col, bool refresh);

  // Cells in reading order, with indexes from 1.
  bool IsValidCell(TableCell cell) const;
  uint32_t CellToIndex(TableCell cell) const;
  TableCell IndexToCell(uint32_t index) const;
  // These go from no cell to the first, and from the last to no cell and false:
  //   for (TableCell cell; GetNextSelectedCell(cell);) …
  bool GetNextCell(TableCell& cell) const;
  bool GetNextSelectedCell(TableCell& cell) const;

  // Places, in the item's coordinates
  int32_t GetRowHeight(uint32_t row) const { return Geometry().GetRowHeight(row); }
  void SetRowHeight(int32_t height, uint32_t from_row, uint32_t to_row);
  int32_t GetColWidth(uint32_t col) const { return Geometry().GetColWidth(col); }
  void SetColWidth(int32_t width, uint32_t from_col, uint32_t to_col);
  // One pixel in from the item's corner, which leaves room for a frame. False, and all zero, outside the item.
  bool GetLocalCellRect(TableCell cell, GRect& rect) const;
  // False outside the item. Inside it the cell may still lie beyond the table's last row or column.
  bool GetCellHitBy(GPoint point, TableCell& cell) const;
  void FetchIntersectingCells(const GRect& rect, TableCell& top_left, TableCell& bottom_right) const;

  // Selection
  bool CellIsSelected(TableCell cell) const { return selector_ && selector_->CellIsSelected(cell); }
  TableCell GetFirstSelectedCell() const { return selector_ ? selector_->GetFirstSelectedCell() : TableCell{}; }
  void SelectCell(TableCell cell, bool refresh_now = true);
  void SelectAllCells();
  void UnselectCell(TableCell cell);
  void UnselectAllCells();
  virtual void SelectionChanged() {}

  // Selects by a press; one outside the item unselects all.
  void Click(const KVXTracker& tracker);

  void Refresh() { owner_.Invalidate(); }
  void RefreshNow();

 protected:
  // True: go on with ClickCell. A subclass keeps cells from being selected by not passing them on.
  virtual bool ClickSelect(TableCell cell, const KVXTracker& tracker);
  virtual void ClickCell(TableCell /*cell*/, const KVXTracker& /*tracker*/) {}
  virtual void DrawCells(KVXDrawer& drawer);  // those that overlap the item
  virtual void DrawCell(KVXDrawer& /*drawer*/, TableCell /*cell*/, const GRect& /*rect*/) {}

 private:
  LTableGeometry& Geometry() const { return *ThrowIfNull(geometry_.get()); }
  bool IsAnySelectedInRows(uint32_t first, uint32_t last) const;

  const KVXItemRef& owner_;
  uint32_t rows_ = 0;
  uint32_t cols_ = 0;
  std::unique_ptr<LTableGeometry> geometry_;
  std::unique_ptr<LTableSelector> selector_;
  bool drag_select_ = false;
};

// A table on a user item. A subclass passes the presses that it wants to Click().
class KVXTableItem : public Trellis::BaseKVXImageItem, public LTableView {
 public:
  explicit KVXTableItem(KVXItemRef item) : BaseKVXImageItem(item), LTableView(static_cast<KVXItemRef&>(*this)) {}

 protected:
  void Draw(KVXDrawer& drawer) override;
};

// The mark on a swatch whose colour is mapped to transparent.
class SwatchIconHolder {
 public:
  SwatchIconHolder() { Load(); }

  void Load();  // unless it is loaded
  void Release() { icon_ = {}; }
  const KVXIcon& GetIcon() const { return icon_; }

 private:
  KVXIcon icon_;
};

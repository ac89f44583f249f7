#pragma once

#include "foundation/regions/grect.h"
#include "framework/widgets/table_cell.h"

class LTableView;

// Where the cells of a table lie.
class LTableGeometry {
 public:
  explicit LTableGeometry(LTableView& table) : table_(table) {}
  virtual ~LTableGeometry() = default;

  virtual GRect GetImageCellBounds(TableCell cell) const = 0;  // all zero for a cell that the table hasn't got
  // These may lie beyond the table's last; 0 is no hit.
  virtual uint32_t GetRowHitBy(GPoint point) const = 0;
  virtual uint32_t GetColHitBy(GPoint point) const = 0;
  virtual GPoint GetTableSize() const = 0;

  virtual int32_t GetRowHeight(uint32_t row) const = 0;
  virtual void SetRowHeight(int32_t height, uint32_t from_row, uint32_t to_row) = 0;
  virtual int32_t GetColWidth(uint32_t col) const = 0;
  virtual void SetColWidth(int32_t width, uint32_t from_col, uint32_t to_col) = 0;

  // The table calls these after it has changed.
  virtual void InsertRows(uint32_t /*count*/, uint32_t /*after_row*/) {}
  virtual void InsertCols(uint32_t /*count*/, uint32_t /*after_col*/) {}
  virtual void RemoveRows(uint32_t /*count*/, uint32_t /*from_row*/) {}
  virtual void RemoveCols(uint32_t /*count*/, uint32_t /*from_col*/) {}

 protected:
  LTableView& table_;
};

// All cells have one size.
class LTableMonoGeometry : public LTableGeometry {
 public:
  LTableMonoGeometry(LTableView& table, int32_t col_width, int32_t row_height)
      : LTableGeometry(table), col_width_(col_width), row_height_(row_height) {}

  GRect GetImageCellBounds(TableCell cell) const override;
  uint32_t GetRowHitBy(GPoint point) const override;
  uint32_t GetColHitBy(GPoint point) const override;
  GPoint GetTableSize() const override;

  int32_t GetRowHeight(uint32_t) const override { return row_height_; }
  void SetRowHeight(int32_t height, uint32_t, uint32_t) override { row_height_ = height; }
  int32_t GetColWidth(uint32_t) const override { return col_width_; }
  void SetColWidth(int32_t width, uint32_t, uint32_t) override { col_width_ = width; }

 private:
  int32_t col_width_;
  int32_t row_height_;
};

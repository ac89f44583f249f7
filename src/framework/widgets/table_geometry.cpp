/*
 * Converts between cells and pixels for a grid of equal cells that starts at (0, 0).
 */
#include "framework/widgets/table_geometry.h"

#include "framework/widgets/table_view.h"

namespace {
uint32_t CellAt(int32_t position, int32_t cell_size) {
  // With a size of 20, positions 0 to 19 give 1 and 20 gives 2. Testing the size first also
  // prevents a division by zero.
  return cell_size > 0 && position >= 0 ? uint32_t(position / cell_size) + 1 : 0;
}
}  // namespace

GRect LTableMonoGeometry::GetImageCellBounds(TableCell cell) const {
  if (!table_.IsValidCell(cell)) return {};
  return GRect::FromSize(col_width_, row_height_)
      .MovedBy({int32_t(cell.col - 1) * col_width_, int32_t(cell.row - 1) * row_height_});
}

uint32_t LTableMonoGeometry::GetRowHitBy(GPoint point) const { return CellAt(point.y, row_height_); }
uint32_t LTableMonoGeometry::GetColHitBy(GPoint point) const { return CellAt(point.x, col_width_); }

GPoint LTableMonoGeometry::GetTableSize() const {
  return {int32_t(table_.GetColCount()) * col_width_, int32_t(table_.GetRowCount()) * row_height_};
}

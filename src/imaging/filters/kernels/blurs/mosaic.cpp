/*
 * Paints each cell of a grid with one level, the rounded mean of its source pixels. The three
 * kernels only describe their grid and cell size to AverageCells, in coordinates that count from
 * the area's corner.
 */
#include "imaging/filters/kernels/blurs/mosaic.h"

#include "imaging/suites/memory/memory_suite.h"

namespace FilterSuite {
namespace {

// `grid` counts from the area's corner.
void AverageCells(KernelArea<uint8_t> area, const VRect& grid, VPoint size) {
  const VRect piece{0, 0, area.rows, area.columns};
  const VRect covered = piece.Intersection(grid);
  // Copies everything first; the cells are then painted over the part that the grid covers.
  if (covered != piece || size.v < 1 || size.h < 1) CopyArea(area);
  if (covered.IsEmpty() || size.v < 1 || size.h < 1) return;

  for (int64_t top = GridFloor(covered.top, grid.top, size.v); top < covered.bottom; top += size.v) {
    for (int64_t left = GridFloor(covered.left, grid.left, size.h); left < covered.right; left += size.h) {
      // Cut to the grid but not to the piece, so that neighbouring pieces find the same mean for a
      // cell they share. The corners are 64 bits wide until they are saturated.
      const VRect cell = grid.Intersection(
          {int32_t(top), int32_t(left), Saturate<int32_t>(top + size.v), Saturate<int32_t>(left + size.h)});
      const int64_t sum = MemorySuite::SumRect(area.source.Row(cell.top) + cell.left, cell.Height(), cell.Width(),
                                               area.source.row_bytes);
      const VRect shown = cell.Intersection(piece);
      // Half the area rounds to nearest: a sum of 7 over 4 pixels gives (7 + 2) / 4 = 2.
      MemorySuite::FillRect(area.destination.Row(shown.top) + shown.left, shown.Height(), shown.Width(),
                            area.destination.row_bytes, uint8_t((sum + cell.Area() / 2) / cell.Area()));
    }
  }
}

}  // namespace

void BlockAverageKernel(PlaneRows<const uint8_t> source, PlaneRows<uint8_t> destination, VPoint cells,
                        VPoint cell_size) {
  const int32_t rows = cells.v * cell_size.v, columns = cells.h * cell_size.h;
  AverageCells({source, destination, rows, columns}, {0, 0, rows, columns}, cell_size);
}

void SquareCellsKernel(KernelArea<uint8_t> area, int32_t cell_size) {
  AverageCells(area, {0, 0, area.rows, area.columns}, {cell_size, cell_size});
}

void MosaicKernel(KernelArea<uint8_t> area, const FilterContext& context) {
  AverageCells(area, context.area.Unoffsetted(context.tile_origin), context.cell);
}

}  // namespace FilterSuite

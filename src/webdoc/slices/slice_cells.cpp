/*
 * Cuts a list into cells by letting its shown slices claim fields of a SliceGrid one after
 * another. A slice gets only what earlier ones left free, so cells never overlap and a
 * half-covered slice may end up as several. The pieces are then sorted by position, and nested
 * lists that can be written are cut in the same way.
 */
#include "webdoc/slices/slice_cells.h"

#include <algorithm>
#include <tuple>

#include "webdoc/slices/shown_slices.h"
#include "webdoc/slices/slice_grid.h"

namespace Vireo {

namespace {

std::vector<Slice> SplitSlicesIntoCells(const SliceListRecord& list) {
  std::vector<Slice> cells;
  SliceGrid grid(list);
  GridFill fill = list.auto_slice_method == EAutoSliceMethod::kFavorRowspan ? GridFill::kColumnsGrowingRight
                                                                            : GridFill::kRowsGrowingDown;
  bool hides_null_slice = HasShownUserSlices(list);
  ForEachShownSlice(list.slices, [&](const Slice& slice, bool is_own) {
    if ((slice.IsNull() && hides_null_slice) || (slice.IsAutomatic() && !is_own)) return;
    for (const GRect& piece : grid.ClaimRects(slice.GetBounds().Intersection(list.bounds), fill))
      cells.emplace_back(slice).SetBounds(piece);
  });
  // When nothing was claimed, one null image cell fills the whole bounds, so a list that gets this
  // far has at least one cell.
  if (cells.empty()) cells.emplace_back(kNullSlice, kDefaultSliceGroup, ESliceType::kImage, list.bounds);
  return cells;
}

}  // namespace

void BuildCells(SliceListRecord& list) {
  if (list.bounds.IsEmpty()) return;
  list.cells = SplitSlicesIntoCells(list);
  std::ranges::stable_sort(list.cells, {}, [](const Slice& cell) {
    return std::tuple(cell.GetBounds().top, cell.GetBounds().left, cell.GetSliceID());
  });
  for (Slice& cell : list.cells)
    if (SliceList* table = cell.WriteNestedList()) BuildCells(table->WriteRecord());
}

}  // namespace Vireo

#include "html/page/page_slices.h"

#include <algorithm>

#include "foundation/text/text_editing.h"

using Vireo::Slice;
using Vireo::SliceList;

namespace {

SliceList WithBaseName(SliceList list, std::u16string_view page_name) {
  list.SetBaseName(StripExtension(page_name));
  return list;
}

bool IsSelected(const Slice& slice, const std::vector<SliceID>& selected) {
  return std::ranges::find(selected, slice.GetSliceID()) != selected.end();
}

void MakeEmpty(Slice& cell) {
  cell.SetType(ESliceType::kNoImage);
  cell.SetCellText({});
}

std::vector<int32_t> SortEdges(std::vector<int32_t> edges) {
  std::ranges::sort(edges);
  edges.erase(std::unique(edges.begin(), edges.end()), edges.end());
  return edges;
}

// Whether there is a row (or column) in which no cell has exactly its size, so that nothing gives it that size.
bool LacksSizes(const std::vector<Slice>& cells, const std::vector<int32_t>& edges, int32_t GRect::*begin,
                int32_t GRect::*end) {
  std::vector<bool> has_size(edges.size());
  has_size.back() = true;  // nothing begins at the last edge
  for (const Slice& cell : cells) {
    size_t index = size_t(std::ranges::lower_bound(edges, cell.GetBounds().*begin) - edges.begin());
    if (index + 1 < edges.size() && edges[index + 1] == cell.GetBounds().*end) has_size[index] = true;
  }
  return std::ranges::find(has_size, false) != has_size.end();
}

bool NeedsSpacers(SpacerRule rule, const std::vector<Slice>& cells, const std::vector<int32_t>& edges,
                  int32_t GRect::*begin, int32_t GRect::*end) {
  switch (rule) {
    case SpacerRule::kAlways:
    case SpacerRule::kAlwaysAtBottom:
      return true;
    case SpacerRule::kNever:
      return false;
    default:
      return !cells.empty() && LacksSizes(cells, edges, begin, end);
  }
}

// Each table holds its own rows open: the cells of one within it neither help nor hinder.
bool AnyTableHasSpacers(const HTMLSettings& settings, const std::vector<Slice>& cells) {
  return NeedsRowSpacers(settings, cells) || NeedsColumnSpacers(settings, cells) ||
         std::ranges::any_of(cells, [&](const Slice& cell) {
           return cell.FindNestedList() && AnyTableHasSpacers(settings, cell.FindNestedList()->GetCells());
         });
}

}  // namespace

std::vector<Slice> MakeSliceListForPage(const SliceList& list, std::u16string_view page_name,
                                        const std::vector<SliceID>& selected) {
  std::vector<Slice> cells = WithBaseName(list, page_name).GetCells();
  if (selected.empty()) return cells;
  for (Slice& cell : cells) {
    const SliceList* table = cell.FindNestedList();
    bool holds_selected = table && std::ranges::any_of(selected, [=](SliceID id) { return table->ContainsSlice(id); });
    if (!holds_selected && !IsSelected(cell, selected)) MakeEmpty(cell);
  }
  return cells;
}

std::vector<Slice> MakeSliceListForSave(const SliceList& list, std::u16string_view page_name,
                                        const std::vector<SliceID>& selected) {
  std::vector<Slice> cells = WithBaseName(list, page_name).GetAllCells();
  if (selected.empty()) return cells;
  std::vector<GRect> selected_tables;
  for (SliceID id : selected)
    if (const Slice* slice = list.FindSlice(id); slice && slice->GetType() == ESliceType::kTable)
      selected_tables.push_back(slice->GetBounds());
  for (Slice& cell : cells) {
    bool is_in_table =
        std::ranges::any_of(selected_tables, [&](const GRect& table) { return table.Overlaps(cell.GetBounds()); });
    if (!is_in_table && !IsSelected(cell, selected)) MakeEmpty(cell);
  }
  return cells;
}

SliceEdges CollectSliceEdges(const std::vector<Slice>& cells) {
  std::vector<int32_t> x, y;
  for (const Slice& cell : cells) {
    x.insert(x.end(), {cell.GetBounds().left, cell.GetBounds().right});
    y.insert(y.end(), {cell.GetBounds().top, cell.GetBounds().bottom});
  }
  return {SortEdges(std::move(x)), SortEdges(std::move(y))};
}

bool NeedsRowSpacers(const HTMLSettings& settings, const std::vector<Slice>& cells) {
  return NeedsSpacers(settings.spacers_vertical, cells, CollectSliceEdges(cells).y, &GRect::top, &GRect::bottom);
}

bool NeedsColumnSpacers(const HTMLSettings& settings, const std::vector<Slice>& cells) {
  return NeedsSpacers(settings.spacers_horizontal, cells, CollectSliceEdges(cells).x, &GRect::left, &GRect::right);
}

bool IsSingleImagePage(const SliceList& list, const std::vector<Slice>& cells, const std::vector<SliceID>& selected) {
  return cells.size() == 1 && cells[0].GetType() == ESliceType::kImage &&
         cells[0].GetBGColorType() == ESliceBGColorType::kNone && (list.HasUserSlice() || selected.size() == 1);
}

bool NeedsSpacerImage(const HTMLSettings& settings, const SliceList& list, const std::vector<Slice>& cells,
                      const std::vector<SliceID>& selected) {
  if (settings.use_css || settings.spacers_empty_cells == EmptyCells::kNoWrapWithCellSize) return false;
  if (IsSingleImagePage(list, cells, selected)) return false;
  auto is_empty = [](const Slice& cell) {
    return cell.GetType() == ESliceType::kNoImage && cell.GetCellText().IsEmpty();
  };
  return std::ranges::any_of(cells, is_empty) || AnyTableHasSpacers(settings, list.GetCells());
}

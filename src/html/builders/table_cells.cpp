#include "html/builders/table_cells.h"

#include <algorithm>

#include "html/builders/layout_texts.h"
#include "html/page/page_texts.h"
#include "html/tree/element_names.h"

namespace Vireo {

namespace {

// How many rows or columns lie between two edges.
int32_t CountSpan(const std::vector<int32_t>& edges, int32_t begin, int32_t end) {
  auto place = [&](int32_t edge) { return std::ranges::lower_bound(edges, edge); };
  return int32_t(place(end) - place(begin));
}

}  // namespace

UTreeElement& TableCells::AddSliceCell(UTreeElement& row, const Slice& slice) const {
  UTreeElement& cell = row.AppendElement(Tag::kTd);
  const GRect& bounds = slice.GetBounds();
  int32_t rows = CountSpan(edges_.y, bounds.top, bounds.bottom);
  int32_t columns = CountSpan(edges_.x, bounds.left, bounds.right);
  if (rows > 1) cell.SetAttribute(Attribute::kRowSpan, rows);
  if (columns > 1) cell.SetAttribute(Attribute::kColSpan, columns);
  if (std::optional<std::u16string> color = MakeSliceColorText(document_, slice))
    cell.SetAttribute(Attribute::kBgColor, *color);
  SetSize(cell, slice, settings_.td_width_height == CellSizes::kAlways);
  return cell;
}

void TableCells::AddNoImageContent(UTreeElement& cell, const Slice& slice) const {
  if (slice.GetCellText().IsEmpty()) {
    FillEmptyCell(cell, slice.GetBounds().Width(), slice.GetBounds().Height());
  } else {
    cell.AppendText(MakeCellText(slice, settings_));
    if (const std::u16string_view place = GetAlignmentText(slice.GetHorzAlign()); !place.empty())
      cell.SetAttribute(Attribute::kAlign, place);
    if (const std::u16string_view place = GetAlignmentText(slice.GetVertAlign()); !place.empty())
      cell.SetAttribute(Attribute::kVAlign, place);
  }
  if (settings_.td_width_height != CellSizes::kNever) SetSize(cell, slice, true);
}

void TableCells::SetSize(UTreeElement& cell, const Slice& slice, bool with_pixels) const {
  if (slice.GetPercentWidthOn())
    cell.SetAttribute(Attribute::kWidth, PercentText(slice.GetPercentWidthValue()));
  else if (with_pixels)
    cell.SetAttribute(Attribute::kWidth, slice.GetBounds().Width());
  if (slice.GetPercentHeightOn())
    cell.SetAttribute(Attribute::kHeight, PercentText(slice.GetPercentHeightValue()));
  else if (with_pixels)
    cell.SetAttribute(Attribute::kHeight, slice.GetBounds().Height());
}

// A size of 0 leaves that side to the other cells of the row or column.
void TableCells::FillEmptyCell(UTreeElement& cell, int32_t width, int32_t height) const {
  bool always_sized = settings_.td_width_height == CellSizes::kAlways;
  auto set_size = [](UTreeElement& element, int32_t width, int32_t height) {
    element.SetAttribute(Attribute::kWidth, width);
    element.SetAttribute(Attribute::kHeight, height);
  };
  if (settings_.spacers_empty_cells == EmptyCells::kNoWrapWithCellSize) {
    if (always_sized || width != 0) cell.SetAttribute(Attribute::kWidth, width);
    if (always_sized || height != 0) cell.SetAttribute(Attribute::kHeight, height);
    cell.SetBareAttribute(Attribute::kNoWrap);
    return;
  }
  UTreeElement& spacer = cell.AppendElement(Tag::kImg);
  spacer.SetAttribute(Attribute::kSrc, spacer_url_);
  if (settings_.always_add_alt_attribute || settings_.output_xhtml) spacer.SetAttribute(Attribute::kAlt, u"");
  bool sizes_cell = settings_.spacers_empty_cells == EmptyCells::kSpacerWithCellSize;
  std::u16string style = kBlockStyle;
  if (!sizes_cell) {
    set_size(spacer, std::max(width, 1), std::max(height, 1));
    // Pages that it is pasted into may give images their own width, and the height that suits it.
    style += u";width:" + PixelText(std::max(width, 1)) + u";height:" + PixelText(std::max(height, 1));
  }
  spacer.SetAttribute(Attribute::kStyle, style);
  if (sizes_cell || always_sized) set_size(cell, std::max(width, 1), std::max(height, 1));
}

void TableCells::AddRowSpacers(UTreeElement& table) const {
  size_t row = 0;
  for (UTreeNode& child : table.GetChildren()) {
    if (!child.AsElement()) continue;
    FillEmptyCell(child.AsElement()->AppendElement(Tag::kTd), 0, edges_.y[row + 1] - edges_.y[row]);
    row++;
  }
}

void TableCells::AddColumnSpacers(UTreeElement& table, bool with_corner) const {
  bool at_top =
      settings_.spacers_horizontal == SpacerRule::kAlways || settings_.spacers_horizontal == SpacerRule::kAutomatic;
  auto place = at_top ? table.GetChildren().begin() : table.GetChildren().end();
  UTreeElement& row = table.InsertElement(place, Tag::kTr);
  for (size_t column = 0; column + 1 < edges_.x.size(); column++)
    FillEmptyCell(row.AppendElement(Tag::kTd), edges_.x[column + 1] - edges_.x[column], 0);
  if (!with_corner) return;
  UTreeElement& corner = row.AppendElement(Tag::kTd);
  if (settings_.td_width_height != CellSizes::kAlways) return;
  int32_t size = settings_.spacers_empty_cells == EmptyCells::kNoWrapWithCellSize ? 0 : 1;
  corner.SetAttribute(Attribute::kWidth, size);
  corner.SetAttribute(Attribute::kHeight, size);
}

}  // namespace Vireo

#include "html/builders/table_layout_builder.h"

#include <algorithm>

#include "html/builders/layout_texts.h"
#include "html/builders/table_cells.h"
#include "html/page/page_slices.h"
#include "html/tree/element_names.h"
#include "html/tree/value_text.h"

namespace Vireo {

namespace {

// The table may be pasted into a page that has styles for tables. They go before attributes, but not before these.
void StyleTable(UTreeElement& table, const SliceList& list, bool cells_hold_height) {
  const std::u16string border = list.GetTableBorder() == 0 ? u";border:0" : u"";
  std::u16string table_style =
      u"table-layout:auto;border-collapse:separate;border-spacing:" + PixelText(list.GetTableSpacing()) + border;
  if (!list.IsPercentWidthOn())  // a narrower place may still shrink it, with its images
    table_style += u";max-width:" + ValueToText(*table.FindAttribute(Attribute::kWidth)) + u"px";
  if (cells_hold_height) table_style += u";height:auto";
  table.SetAttribute(Attribute::kStyle, table_style);

  for (UTreeNode& row : table.GetChildren()) {
    for (UTreeNode& child : row.AsElement()->GetChildren()) {
      UTreeElement& cell = *child.AsElement();
      const Value* place = cell.FindAttribute(Attribute::kVAlign);
      const Value* side = cell.FindAttribute(Attribute::kAlign);
      const Value* color = cell.FindAttribute(Attribute::kBgColor);
      std::u16string style = u"padding:" + PixelText(list.GetTablePadding()) + border;
      style += u";vertical-align:" + (place ? ValueToText(*place) : u"middle");
      if (side) style += u";text-align:-webkit-" + ValueToText(*side);  // moves also blocks, as the attribute does
      if (color) style += u";background:" + ValueToText(*color);
      cell.SetAttribute(Attribute::kStyle, style);
    }
  }
}

}  // namespace

void TableLayoutBuilder::Build(UTreeElement& parent, const SliceList& list, const std::vector<Slice>& cells) {
  SliceEdges edges = CollectSliceEdges(cells);
  bool has_row_spacers = NeedsRowSpacers(GetSettings(), cells);
  bool has_column_spacers = NeedsColumnSpacers(GetSettings(), cells);
  auto spacer = GetImages().find(SpacerFileKey());
  std::u16string spacer_url = spacer == GetImages().end() ? u"" : spacer->second.url;
  TableCells maker(GetDocument(), GetSettings(), edges, spacer_url);

  UTreeElement& table = AddTable(parent, list, has_row_spacers, has_column_spacers);
  UTreeElement* row = nullptr;
  int32_t row_top = 0;
  for (const Slice& slice : cells) {
    if (!row || slice.GetBounds().top > row_top) {
      row = &table.AppendElement(Tag::kTr);
      row_top = slice.GetBounds().top;
    }
    UTreeElement& cell = maker.AddSliceCell(*row, slice);
    if (slice.GetType() == ESliceType::kTable)
      BuildNestedTable(cell, slice);
    else if (slice.GetType() == ESliceType::kNoImage)
      maker.AddNoImageContent(cell, slice);
    else
      AddSliceContent(cell, slice).SetAttribute(Attribute::kStyle, kBlockStyle);
  }
  if (has_row_spacers) maker.AddRowSpacers(table);
  if (has_column_spacers) maker.AddColumnSpacers(table, has_row_spacers);
  const bool cells_hold_height = !list.IsPercentHeightOn() && GetSettings().td_width_height != CellSizes::kNever &&
                                 std::ranges::none_of(cells, &Slice::GetPercentHeightOn);
  StyleTable(table, list, cells_hold_height);
}

// Spacers that are images take a pixel of their own.
UTreeElement& TableLayoutBuilder::AddTable(UTreeElement& parent, const SliceList& list, bool has_row_spacers,
                                           bool has_column_spacers) {
  UTreeElement& table = parent.AppendElement(Tag::kTable);
  table.SetAttribute(Attribute::kId, GetTableIdentifier(list));
  table.SetAttribute(Attribute::kBorder, list.GetTableBorder());
  table.SetAttribute(Attribute::kCellPadding, list.GetTablePadding());
  table.SetAttribute(Attribute::kCellSpacing, list.GetTableSpacing());
  bool has_images = GetSettings().spacers_empty_cells != EmptyCells::kNoWrapWithCellSize;
  if (list.IsPercentWidthOn())
    table.SetAttribute(Attribute::kWidth, PercentText(list.GetPercentWidthValue()));
  else
    table.SetAttribute(Attribute::kWidth, list.GetBounds().Width() + (has_row_spacers && has_images));
  if (GetSettings().output_xhtml) return table;           // whose tables have neither a role nor a height
  table.SetAttribute(Attribute::kRole, u"presentation");  // screen readers count the rows and columns of others
  if (list.IsPercentHeightOn())
    table.SetAttribute(Attribute::kHeight, PercentText(list.GetPercentHeightValue()));
  else
    table.SetAttribute(Attribute::kHeight, list.GetBounds().Height() + (has_column_spacers && has_images));
  return table;
}

}  // namespace Vireo

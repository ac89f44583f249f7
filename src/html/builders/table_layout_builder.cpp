#include "html/builders/table_layout_builder.h"

#include "html/builders/layout_texts.h"
#include "html/builders/table_cells.h"
#include "html/page/page_slices.h"
#include "html/tree/element_names.h"

namespace Vireo {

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
  if (GetSettings().output_xhtml) return table;  // whose tables have no height
  if (list.IsPercentHeightOn())
    table.SetAttribute(Attribute::kHeight, PercentText(list.GetPercentHeightValue()));
  else
    table.SetAttribute(Attribute::kHeight, list.GetBounds().Height() + (has_column_spacers && has_images));
  return table;
}

}  // namespace Vireo

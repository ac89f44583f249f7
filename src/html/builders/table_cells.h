#pragma once

#include <string>

#include "html/page/page_slices.h"
#include "html/tree/document_tree.h"

class CImageDocData;

namespace Vireo {

// The cells of a page's table: what they span, how large they are, and the spacers that hold rows and columns open.
class TableCells {
 public:
  // `edges` are those of all slices in the table. Everything must outlive this object.
  TableCells(const CImageDocData& document, const HTMLSettings& settings, const SliceEdges& edges,
             const std::u16string& spacer_url)
      : document_(document), settings_(settings), edges_(edges), spacer_url_(spacer_url) {}

  UTreeElement& AddSliceCell(UTreeElement& row, const Slice& slice) const;
  void AddNoImageContent(UTreeElement& cell, const Slice& slice) const;  // its text, or an empty cell of its size

  void AddRowSpacers(UTreeElement& table) const;                       // a last cell for each row
  void AddColumnSpacers(UTreeElement& table, bool with_corner) const;  // a row that fits each column

 private:
  void SetSize(UTreeElement& cell, const Slice& slice, bool with_pixels) const;
  void FillEmptyCell(UTreeElement& cell, int32_t width, int32_t height) const;

  const CImageDocData& document_;
  const HTMLSettings& settings_;
  const SliceEdges& edges_;
  const std::u16string& spacer_url_;
};

}  // namespace Vireo

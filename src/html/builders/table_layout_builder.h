#pragma once

#include "html/builders/html_tree_builder.h"

namespace Vireo {

// Lays slices out as cells of a table, which spans rows and columns where they don't meet at one line.
class TableLayoutBuilder : public HtmlTreeBuilder {
 public:
  using HtmlTreeBuilder::HtmlTreeBuilder;

 protected:
  void Build(UTreeElement& parent, const SliceList& list, const std::vector<Slice>& cells) override;

 private:
  UTreeElement& AddTable(UTreeElement& parent, const SliceList& list, bool has_row_spacers, bool has_column_spacers);
};

}  // namespace Vireo

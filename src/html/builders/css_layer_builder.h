#pragma once

#include "html/builders/html_tree_builder.h"

namespace Vireo {

// Lays slices out as layers, each at its place in the image: one around each list, and one in it for every slice that
// shows something.
class CssLayerBuilder : public HtmlTreeBuilder {
 public:
  using HtmlTreeBuilder::HtmlTreeBuilder;

 protected:
  void Build(UTreeElement& parent, const SliceList& list, const std::vector<Slice>& cells) override;

 private:
  void AddImageContent(UTreeElement& layer, const Slice& slice);
  void AddNoImageContent(UTreeElement& layer, const Slice& slice);
  void StyleLayer(UTreeElement& layer, const std::u16string& name, const std::u16string& style);
  std::u16string MakeLayerIdentifier(const Slice& slice);
  std::u16string MakeSliceStyle(const Slice& slice) const;
  bool FillsItsLayer(const Slice& slice) const;
};

}  // namespace Vireo

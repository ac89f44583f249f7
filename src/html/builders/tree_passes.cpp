#include "html/builders/tree_passes.h"

#include "html/tree/element_names.h"

namespace Vireo {

void RemoveUnusedImageNames(UTreeElement& root, const std::set<std::u16string>& names) {
  const Value* name = root.GetName() == Tag::kImg ? root.FindAttribute(Attribute::kName) : nullptr;
  if (name && !names.contains(name->GetString().UTF16())) root.RemoveAttribute(Attribute::kName);
  for (UTreeNode& child : root.GetChildren())
    if (child.AsElement()) RemoveUnusedImageNames(*child.AsElement(), names);
}

void FoldNestedAnchors(UTreeElement& root) {
  if (root.GetName() != Tag::kA) {
    for (UTreeNode& child : root.GetChildren())
      if (child.AsElement()) FoldNestedAnchors(*child.AsElement());
    return;
  }
  const auto place = root.FindChild(Tag::kA);
  if (place == root.GetChildren().end()) return;
  UTreeElement& inner = *place->AsElement();
  if (const Value* address = inner.FindAttribute(Attribute::kHref)) root.SetAttribute(Attribute::kHref, *address);
  root.GetChildren().splice(place, inner.GetChildren());
  root.RemoveChild(place);
}

}  // namespace Vireo

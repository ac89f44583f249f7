#include "html/tree/document_tree.h"

namespace Vireo {

void UTreeElement::SetAttribute(std::string_view name, std::u16string_view text) {
  SetAttribute(name, Value(NanoTrellis::UnicodeString(text)));
}

void UTreeElement::SetAttribute(std::string_view name, int32_t number) { SetAttribute(name, Value(number)); }

void UTreeElement::SetAttribute(std::string_view name, const Value& value) {
  attributes_.insert_or_assign(std::string(name), value);
}

UTreeElement& UTreeElement::AppendElement(std::string_view name) { return InsertElement(children_.end(), name); }

UTreeElement& UTreeElement::InsertElement(Children::const_iterator before, std::string_view name) {
  return *children_.insert(before, UTreeNode{UTreeElement(name)})->AsElement();
}

void UTreeElement::AppendText(std::u16string_view text) { InsertText(children_.end(), text); }

void UTreeElement::InsertText(Children::const_iterator before, std::u16string_view text) {
  children_.insert(before, UTreeNode{std::u16string(text)});
}

}  // namespace Vireo

#include "html/tree/document_tree.h"

#include <deque>

namespace Vireo {

const Value* UTreeElement::FindAttribute(std::string_view name) const {
  auto found = attributes_.find(name);
  return found == attributes_.end() ? nullptr : &found->second;
}

void UTreeElement::SetAttribute(std::string_view name, std::u16string_view text) {
  SetAttribute(name, Value(NanoTrellis::UnicodeString(text)));
}

void UTreeElement::SetAttribute(std::string_view name, int32_t number) { SetAttribute(name, Value(number)); }

void UTreeElement::SetAttribute(std::string_view name, const Value& value) {
  attributes_.insert_or_assign(std::string(name), value);
}

void UTreeElement::RemoveAttribute(std::string_view name) {
  if (auto found = attributes_.find(name); found != attributes_.end()) attributes_.erase(found);
}

UTreeElement& UTreeElement::AppendElement(std::string_view name) { return InsertElement(children_.end(), name); }

UTreeElement& UTreeElement::InsertElement(Children::const_iterator before, std::string_view name) {
  return *children_.insert(before, UTreeNode{UTreeElement(name)})->AsElement();
}

void UTreeElement::AppendText(std::u16string_view text) { InsertText(children_.end(), text); }

void UTreeElement::InsertText(Children::const_iterator before, std::u16string_view text) {
  children_.insert(before, UTreeNode{std::u16string(text)});
}

UTreeElement* FindElement(UTreeElement& root, std::string_view name) {
  std::deque<UTreeElement*> waiting = {&root};
  for (; !waiting.empty(); waiting.pop_front()) {
    if (waiting.front()->GetName() == name) return waiting.front();
    for (UTreeNode& child : waiting.front()->GetChildren())
      if (UTreeElement* element = child.AsElement()) waiting.push_back(element);
  }
  return nullptr;
}

}  // namespace Vireo

#include "html/tree/document_tree.h"

#include <algorithm>
#include <deque>

#include "html/text/escaping.h"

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

const Value* UTreeElement::FindAttribute(std::string_view name) const {
  const auto found = attributes_.find(name);
  return found == attributes_.end() ? nullptr : &found->second;
}

void UTreeElement::RemoveAttribute(std::string_view name) { attributes_.erase(std::string(name)); }

UTreeBinary& UTreeElement::InsertBinary(Children::const_iterator before) {
  return std::get<UTreeBinary>(children_.insert(before, UTreeNode{UTreeBinary()})->content);
}

UTreeNode& UTreeElement::InsertCopy(const UTreeNode& node, Children::const_iterator before) {
  return *children_.insert(before, node);
}

void UTreeElement::RemoveChild(Children::const_iterator child) { children_.erase(child); }

UTreeElement::Children::iterator UTreeElement::FindChild(std::string_view name) {
  return std::ranges::find_if(
      children_, [=](const UTreeNode& child) { return child.AsElement() && child.AsElement()->name_ == name; });
}

void AppendChildCopies(const UTreeElement& source, UTreeElement& target) {
  target.GetChildren().splice(target.GetChildren().end(), UTreeElement::Children(source.GetChildren()));
}

void PrependChildCopies(const UTreeElement& source, UTreeElement& target) {
  target.GetChildren().splice(target.GetChildren().begin(), UTreeElement::Children(source.GetChildren()));
}

UTreeElement* FindElement(UTreeElement& root, std::string_view name) {
  for (std::deque<UTreeElement*> queue = {&root}; !queue.empty(); queue.pop_front()) {
    if (queue.front()->GetName() == name) return queue.front();
    for (UTreeNode& child : queue.front()->GetChildren())
      if (child.AsElement()) queue.push_back(child.AsElement());
  }
  return nullptr;
}

void EscapeTextNodes(UTreeElement& root) {
  for (UTreeNode& child : root.GetChildren()) {
    if (child.AsText()) child.content = EscapeHTMLText(*child.AsText());
    if (child.AsElement()) EscapeTextNodes(*child.AsElement());
  }
}

}  // namespace Vireo

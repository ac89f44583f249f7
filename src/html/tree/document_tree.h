#pragma once

#include <cstdint>
#include <functional>
#include <list>
#include <map>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "foundation/values/value.h"

namespace Vireo {

struct UTreeNode;

using UTreeBinary = std::vector<uint8_t>;  // data that travel with a tree; no writer of ours writes them

// An element of a page: its name, attributes and content. Copying one copies everything in it. References to elements
// stay good while others come and go around them.
//
// A whole page, or a part that is put together on its own, is an element without a name: only its content is written.
// Texts and attributes are written as they stand, so they are escaped before they come here.
class UTreeElement {
 public:
  using Attributes = std::map<std::string, Value, std::less<>>;
  using Children = std::list<UTreeNode>;

  UTreeElement() = default;
  explicit UTreeElement(std::string_view name) : name_(name) {}

  const std::string& GetName() const { return name_; }
  void SetName(std::string_view name) { name_ = name; }

  const Attributes& GetAttributes() const { return attributes_; }
  const Value* FindAttribute(std::string_view name) const;  // null when there is none
  void RemoveAttribute(std::string_view name);
  void SetAttribute(std::string_view name, std::u16string_view text);
  void SetAttribute(std::string_view name, int32_t number);
  void SetAttribute(std::string_view name, const Value& value);
  void SetBareAttribute(std::string_view name) { SetAttribute(name, Value()); }  // one that needs no value

  const Children& GetChildren() const { return children_; }
  Children& GetChildren() { return children_; }
  UTreeElement& AppendElement(std::string_view name);
  UTreeElement& InsertElement(Children::const_iterator before, std::string_view name);
  void AppendText(std::u16string_view text);
  void InsertText(Children::const_iterator before, std::u16string_view text);
  UTreeBinary& AppendBinary() { return InsertBinary(children_.end()); }
  UTreeBinary& InsertBinary(Children::const_iterator before);
  UTreeNode& AppendCopy(const UTreeNode& node) { return InsertCopy(node, children_.end()); }
  UTreeNode& InsertCopy(const UTreeNode& node, Children::const_iterator before);
  void RemoveChild(Children::const_iterator child);
  Children::iterator FindChild(std::string_view name);  // the first element of that name, or the end

 private:
  std::string name_;
  Attributes attributes_;
  Children children_;
};

// What stands in an element: another one, text, or data.
struct UTreeNode {
  std::variant<std::u16string, UTreeElement, UTreeBinary> content;

  const UTreeElement* AsElement() const { return std::get_if<UTreeElement>(&content); }  // null for the others
  UTreeElement* AsElement() { return std::get_if<UTreeElement>(&content); }
  const std::u16string* AsText() const { return std::get_if<std::u16string>(&content); }  // likewise
};

void AppendChildCopies(const UTreeElement& source, UTreeElement& target);
void PrependChildCopies(const UTreeElement& source, UTreeElement& target);

// The element of that name that lies least deep, beginning with `root` itself; null when there is none.
UTreeElement* FindElement(UTreeElement& root, std::string_view name);

// For a tree that was filled with plain texts: makes all of them safe to write.
void EscapeTextNodes(UTreeElement& root);

}  // namespace Vireo

#pragma once

#include <cstdint>
#include <functional>
#include <list>
#include <map>
#include <string>
#include <string_view>
#include <variant>

#include "foundation/values/value.h"

namespace Vireo {

struct UTreeNode;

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

  const Attributes& GetAttributes() const { return attributes_; }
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

 private:
  std::string name_;
  Attributes attributes_;
  Children children_;
};

// What stands in an element: another one, or text.
struct UTreeNode {
  std::variant<std::u16string, UTreeElement> content;

  const UTreeElement* AsElement() const { return std::get_if<UTreeElement>(&content); }  // null for a text
  UTreeElement* AsElement() { return std::get_if<UTreeElement>(&content); }
  const std::u16string* AsText() const { return std::get_if<std::u16string>(&content); }  // null for an element
};

}  // namespace Vireo

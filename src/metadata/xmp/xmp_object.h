#pragma once

#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

struct XmpProperty;
struct XmpValue;

// Named XMP values: all metadata of a document, or a structure within them. Schemas are those of xmp_namespaces.h or
// whatever a packet brings along. The names of xmp_aliases.h lead to the properties that they stand for.
class XmpObject {
 public:
  const std::vector<XmpProperty>& GetProperties() const { return properties_; }  // by schema, then by name
  const XmpValue* Find(std::string_view schema, std::string_view name) const;    // null when there is none
  std::string GetText(std::string_view schema, std::string_view name) const;     // likewise the empty text

  void Set(std::string_view schema, std::string_view name, XmpValue value);
  void SetText(std::string_view schema, std::string_view name, std::string_view text);
  void KeepSchemas(std::initializer_list<std::string_view> schemas);

  friend bool operator==(const XmpObject& a, const XmpObject& b);

 private:
  std::vector<XmpProperty> properties_;
};

enum class XmpForm { kText, kStructure, kList, kOrderedList, kAlternatives };

// Numbers and dates are texts, too. Texts are UTF-8.
struct XmpValue {
  XmpValue() = default;
  explicit XmpValue(std::string_view text, std::string_view language = {});
  explicit XmpValue(XmpObject fields);
  XmpValue(XmpForm form, std::vector<XmpValue> items);

  // The text itself or the first one of a list, which is the one for every language.
  const std::string& GetMainText() const;

  XmpForm form = XmpForm::kText;
  std::string text;
  std::string language;         // such as "en-US"; "x-default" serves all others
  XmpObject fields;             // of a structure
  std::vector<XmpValue> items;  // of the three kinds of lists

  friend bool operator==(const XmpValue& a, const XmpValue& b) = default;
};

struct XmpProperty {
  std::string schema;
  std::string name;
  XmpValue value;

  friend bool operator==(const XmpProperty& a, const XmpProperty& b) = default;
};

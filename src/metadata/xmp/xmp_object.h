#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct XmpProperty;
struct XmpValue;

enum class XmpForm { kText, kStructure, kList, kOrderedList, kAlternatives };

inline constexpr std::string_view kXmpDefaultLanguage = "x-default";  // serves all that have no item of their own

// Named XMP values: all metadata of a document, or a structure within them. Schemas are those of xmp_namespaces.h or
// whatever a packet brings along. The names of xmp_aliases.h lead to the properties that they stand for.
class XmpObject {
 public:
  static constexpr size_t kBehindLastItem = SIZE_MAX;

  const std::vector<XmpProperty>& GetProperties() const { return properties_; }  // by schema, then by name
  const XmpValue* Find(std::string_view schema, std::string_view name) const;    // null when there is none
  bool Has(std::string_view schema, std::string_view name) const { return Find(schema, name) != nullptr; }
  std::string GetText(std::string_view schema, std::string_view name) const;  // empty when there is none
  // Nothing also for a text that says something else.
  std::optional<bool> GetBoolean(std::string_view schema, std::string_view name) const;
  std::optional<int32_t> GetInteger(std::string_view schema, std::string_view name) const;

  void Set(std::string_view schema, std::string_view name, XmpValue value);
  void SetText(std::string_view schema, std::string_view name, std::string_view text);
  void SetBoolean(std::string_view schema, std::string_view name, bool truth);
  void SetInteger(std::string_view schema, std::string_view name, int32_t number);
  void SetDate(std::string_view schema, std::string_view name, int64_t unix_seconds);  // in the user's time zone

  // The fields of a structure, which takes the place of anything else under the name. Good until the next change here.
  XmpObject& EditFields(std::string_view schema, std::string_view name);

  // Replaces an item, counted from 0, or adds one right behind the last. Throws XmpError for any other place, and when
  // there is no list.
  void SetItem(std::string_view schema, std::string_view name, size_t index, XmpValue item);
  // These add the item when it is missing, and make the list in place of anything of another form. An empty text
  // changes nothing.
  void SetArrayItemBySelector(std::string_view schema, std::string_view name, std::string_view text, size_t index,
                              XmpForm form);
  void SetArrayItemBySelector(std::string_view schema, std::string_view name, std::string_view text,
                              std::string_view language);

  void Erase(std::string_view schema, std::string_view name);  // through an alias too: all of the property
  void EraseSchemas(const std::function<bool(std::string_view schema)>& goes);

  friend bool operator==(const XmpObject& a, const XmpObject& b);

 private:
  const XmpValue* FindWhole(std::string_view schema, std::string_view name) const;
  XmpValue& Obtain(std::string_view schema, std::string_view name);

  std::vector<XmpProperty> properties_;
};

// Numbers and dates are texts, too. Texts are UTF-8.
struct XmpValue {
  XmpValue() = default;
  explicit XmpValue(std::string_view text, std::string_view language = {});
  explicit XmpValue(XmpObject fields);
  XmpValue(XmpForm form, std::vector<XmpValue> items);

  bool IsList() const { return form != XmpForm::kText && form != XmpForm::kStructure; }
  // The alternative for every language, else the first item; a value without items is its own.
  const XmpValue& GetMainItem() const;
  const std::string& GetMainText() const { return GetMainItem().text; }

  XmpForm form = XmpForm::kText;
  std::string text;
  std::string language;         // such as "en-US"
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

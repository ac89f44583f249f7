#include "metadata/xmp/xmp_object.h"

#include <algorithm>
#include <tuple>

#include "metadata/xmp/xmp_aliases.h"

namespace {

// Where the property stands, or belongs.
template <class Properties>
auto FindPlace(Properties& properties, std::string_view schema, std::string_view name) {
  return std::ranges::lower_bound(properties, std::tuple(schema, name), {}, [](const XmpProperty& property) {
    return std::tuple<std::string_view, std::string_view>(property.schema, property.name);
  });
}

bool IsNamed(const XmpProperty& property, std::string_view schema, std::string_view name) {
  return property.schema == schema && property.name == name;
}

const XmpAlias* FindAlias(std::string_view schema, std::string_view name) {
  for (const XmpAlias& alias : kXmpAliases)
    if (alias.name == name && alias.schema == schema) return &alias;
  return nullptr;
}

// Other languages and further items stay.
XmpValue WithMainItem(const XmpValue* old, XmpForm form, XmpValue item) {
  XmpValue list = old && !old->items.empty() ? *old : XmpValue(form, {XmpValue()});
  if (list.form == XmpForm::kAlternatives) item.language = "x-default";
  list.items.front() = std::move(item);
  return list;
}

}  // namespace

const XmpValue* XmpObject::Find(std::string_view schema, std::string_view name) const {
  if (const XmpAlias* alias = FindAlias(schema, name)) {
    const XmpValue* actual = Find(alias->actual_schema, alias->actual_name);
    return actual && !actual->items.empty() ? &actual->items.front() : actual;
  }
  const auto place = FindPlace(properties_, schema, name);
  return place != properties_.end() && IsNamed(*place, schema, name) ? &place->value : nullptr;
}

std::string XmpObject::GetText(std::string_view schema, std::string_view name) const {
  const XmpValue* value = Find(schema, name);
  return value ? value->text : std::string();
}

void XmpObject::Set(std::string_view schema, std::string_view name, XmpValue value) {
  if (const XmpAlias* alias = FindAlias(schema, name)) {
    if (value.form == XmpForm::kText)
      value = WithMainItem(Find(alias->actual_schema, alias->actual_name), alias->actual_form, std::move(value));
    return Set(alias->actual_schema, alias->actual_name, std::move(value));
  }
  const auto place = FindPlace(properties_, schema, name);
  if (place != properties_.end() && IsNamed(*place, schema, name)) {
    place->value = std::move(value);
  } else {
    properties_.insert(place, {std::string(schema), std::string(name), std::move(value)});
  }
}

void XmpObject::SetText(std::string_view schema, std::string_view name, std::string_view text) {
  Set(schema, name, XmpValue(text));
}

void XmpObject::KeepSchemas(std::initializer_list<std::string_view> schemas) {
  std::erase_if(properties_, [&](const XmpProperty& property) {
    return std::ranges::find(schemas, property.schema) == schemas.end();
  });
}

bool operator==(const XmpObject& a, const XmpObject& b) { return a.properties_ == b.properties_; }

XmpValue::XmpValue(std::string_view own_text, std::string_view its_language) : text(own_text), language(its_language) {}
XmpValue::XmpValue(XmpObject own_fields) : form(XmpForm::kStructure), fields(std::move(own_fields)) {}
XmpValue::XmpValue(XmpForm list_form, std::vector<XmpValue> own_items) : form(list_form), items(std::move(own_items)) {}

const std::string& XmpValue::GetMainText() const { return items.empty() ? text : items.front().GetMainText(); }

#include "metadata/xmp/xmp_object.h"

#include <algorithm>
#include <charconv>
#include <tuple>

#include "metadata/xmp/xmp_aliases.h"
#include "metadata/xmp/xmp_dates.h"
#include "metadata/xmp/xmp_error.h"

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

void ResolveAlias(std::string_view& schema, std::string_view& name) {
  if (const XmpAlias* alias = FindXmpAlias(schema, name)) {
    schema = alias->actual_schema;
    name = alias->actual_name;
  }
}

XmpValue& GiveForm(XmpValue& value, XmpForm form) {
  if (value.form != form) value = XmpValue(form, {});
  return value;
}

void PutItem(XmpValue& list, size_t index, XmpValue item) {
  if (index >= list.items.size()) list.items.emplace_back();
  list.items[std::min(index, list.items.size() - 1)] = std::move(item);
}

// Readers that know no languages take the first item, so that is the place of the default.
void PutAlternative(XmpValue& list, XmpValue item) {
  const auto found = std::ranges::find(list.items, item.language, &XmpValue::language);
  if (found != list.items.end()) {
    *found = std::move(item);
  } else {
    const auto place = item.language == kXmpDefaultLanguage ? list.items.begin() : list.items.end();
    list.items.insert(place, std::move(item));
  }
}

}  // namespace

// ---- Reading ----

const XmpValue* XmpObject::FindWhole(std::string_view schema, std::string_view name) const {
  ResolveAlias(schema, name);
  const auto place = FindPlace(properties_, schema, name);
  return place != properties_.end() && IsNamed(*place, schema, name) ? &place->value : nullptr;
}

const XmpValue* XmpObject::Find(std::string_view schema, std::string_view name) const {
  const XmpValue* value = FindWhole(schema, name);
  return value && FindXmpAlias(schema, name) ? &value->GetMainItem() : value;
}

std::string XmpObject::GetText(std::string_view schema, std::string_view name) const {
  const XmpValue* value = Find(schema, name);
  return value ? value->text : std::string();
}

std::optional<bool> XmpObject::GetBoolean(std::string_view schema, std::string_view name) const {
  const std::string text = GetText(schema, name);
  if (text == "True" || text == "TRUE" || text == "true") return true;
  if (text == "False" || text == "FALSE" || text == "false") return false;
  return std::nullopt;
}

std::optional<int32_t> XmpObject::GetInteger(std::string_view schema, std::string_view name) const {
  const std::string text = GetText(schema, name);
  const char* end = text.data() + text.size();
  int32_t number = 0;
  const auto result = std::from_chars(text.data() + text.starts_with('+'), end, number);
  return result.ec == std::errc() && result.ptr == end ? std::optional(number) : std::nullopt;
}

// ---- Writing ----

XmpValue& XmpObject::Obtain(std::string_view schema, std::string_view name) {
  ResolveAlias(schema, name);
  const auto place = FindPlace(properties_, schema, name);
  if (place != properties_.end() && IsNamed(*place, schema, name)) return place->value;
  return properties_.insert(place, {std::string(schema), std::string(name), {}})->value;
}

void XmpObject::Set(std::string_view schema, std::string_view name, XmpValue value) {
  const XmpAlias* alias = FindXmpAlias(schema, name);
  XmpValue& stored = Obtain(schema, name);
  if (!alias || alias->actual_form == XmpForm::kText || value.form != XmpForm::kText) {
    stored = std::move(value);
  } else if (alias->actual_form == XmpForm::kAlternatives) {
    PutAlternative(GiveForm(stored, XmpForm::kAlternatives), XmpValue(value.text, kXmpDefaultLanguage));
  } else {
    PutItem(stored.IsList() ? stored : GiveForm(stored, alias->actual_form), 0, std::move(value));
  }
}

void XmpObject::SetText(std::string_view schema, std::string_view name, std::string_view text) {
  Set(schema, name, XmpValue(text));
}

void XmpObject::SetBoolean(std::string_view schema, std::string_view name, bool truth) {
  SetText(schema, name, truth ? "True" : "False");
}

void XmpObject::SetInteger(std::string_view schema, std::string_view name, int32_t number) {
  SetText(schema, name, std::to_string(number));
}

void XmpObject::SetDate(std::string_view schema, std::string_view name, int64_t unix_seconds) {
  SetText(schema, name, MakeLocalXmpDate(unix_seconds));
}

XmpObject& XmpObject::EditFields(std::string_view schema, std::string_view name) {
  return GiveForm(Obtain(schema, name), XmpForm::kStructure).fields;
}

void XmpObject::SetItem(std::string_view schema, std::string_view name, size_t index, XmpValue item) {
  const XmpValue* list = FindWhole(schema, name);
  const NanoTrellis::UnicodeString shown_name(name);
  if (!list || !list->IsList())
    throw XmpError({"$$$/Inkwell/XMP/NotAnArray=the property ^0 is not an array", shown_name});
  if (index > list->items.size() && index != kBehindLastItem)
    throw XmpError({"$$$/Inkwell/XMP/BadIndex=the array ^0 has no such item", shown_name});
  PutItem(Obtain(schema, name), index, std::move(item));
}

void XmpObject::SetArrayItemBySelector(std::string_view schema, std::string_view name, std::string_view text,
                                       size_t index, XmpForm form) {
  if (!text.empty()) PutItem(GiveForm(Obtain(schema, name), form), index, XmpValue(text));
}

void XmpObject::SetArrayItemBySelector(std::string_view schema, std::string_view name, std::string_view text,
                                       std::string_view language) {
  if (!text.empty()) PutAlternative(GiveForm(Obtain(schema, name), XmpForm::kAlternatives), XmpValue(text, language));
}

void XmpObject::Erase(std::string_view schema, std::string_view name) {
  ResolveAlias(schema, name);
  const auto place = FindPlace(properties_, schema, name);
  if (place != properties_.end() && IsNamed(*place, schema, name)) properties_.erase(place);
}

void XmpObject::EraseSchemas(const std::function<bool(std::string_view schema)>& goes) {
  std::erase_if(properties_, [&](const XmpProperty& property) { return goes(property.schema); });
}

bool operator==(const XmpObject& a, const XmpObject& b) { return a.properties_ == b.properties_; }

// ---- Values ----

XmpValue::XmpValue(std::string_view own_text, std::string_view its_language) : text(own_text), language(its_language) {}
XmpValue::XmpValue(XmpObject own_fields) : form(XmpForm::kStructure), fields(std::move(own_fields)) {}
XmpValue::XmpValue(XmpForm list_form, std::vector<XmpValue> own_items) : form(list_form), items(std::move(own_items)) {}

const XmpValue& XmpValue::GetMainItem() const {
  if (items.empty()) return *this;
  const auto found = std::ranges::find(items, kXmpDefaultLanguage, &XmpValue::language);
  return (form == XmpForm::kAlternatives && found != items.end() ? *found : items.front()).GetMainItem();
}

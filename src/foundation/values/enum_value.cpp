/*
 * Enumerated values are plain dictionaries here: texts under three reserved keys, and a fourth
 * that marks a reference to an object. BuildEnumValue writes that shape, the two tests recognise
 * it by the types and texts of the entries, and the getters turn the texts back into atoms. The
 * two functions that take a table build on these to go between stored names and numbers in memory.
 */
#include "foundation/values/enum_value.h"

#include <algorithm>
#include <string_view>

#include "foundation/exceptions.h"
#include "foundation/values/descriptor_keys.h"

namespace {

// An enumerated value is stored as a dictionary that says so under reserved keys.
const Atom kSpecialType = "Vandel_SpecialType";
const Atom kEnumType = "Vandel_Enum_Type";
const Atom kEnumValue = "Vandel_Enum_Value";
const Atom kObjectReference = "Vandel_Object_Ref";

// A missing key reads as a void value, so it fails the type test before its text is asked for.
bool HoldsText(const ValueDictionary& dictionary, Atom key, std::string_view text) {
  const Value& value = dictionary.Get(key);
  return value.GetType() == ValueType::kStdString && value.GetStdString() == text;
}

bool HoldsText(const ValueDictionary& dictionary, Atom key) {
  return dictionary.Get(key).GetType() == ValueType::kStdString;
}

}  // namespace

Value BuildEnumValue(Atom type, Atom value, Atom object_class) {
  ValueDictionary result{{kSpecialType, Value("enum")}, {kEnumType, type.GetText()}, {kEnumValue, value.GetText()}};
  // Without a class the marker is left out too, and IsEnumReference is then false.
  if (object_class) {
    result.Set(kObjectReference, Value("objref"));
    SetDescriptorClass(result, object_class);
  }
  return result;
}

bool IsEnumValue(const Value& value) {
  if (value.GetType() != ValueType::kDictionary) return false;
  const ValueDictionary& dictionary = value.GetDictionary();
  return HoldsText(dictionary, kSpecialType, "enum") && HoldsText(dictionary, kEnumType) &&
         HoldsText(dictionary, kEnumValue);
}

bool IsEnumReference(const Value& value) {
  return IsEnumValue(value) && HoldsText(value.GetDictionary(), kObjectReference, "objref");
}

Atom GetEnumType(const Value& value) { return MakeKeyAtom(value.GetDictionary().Get(kEnumType).GetStdString()); }
Atom GetEnumValue(const Value& value) { return MakeKeyAtom(value.GetDictionary().Get(kEnumValue).GetStdString()); }

int32_t LookupEnumCode(const EnumCodeTable& table, const Value& value) {
  std::string_view name = GetEnumValue(value).GetText();
  // Compared as string views, since comparing the table's char pointers would compare addresses.
  auto entry = std::ranges::find(table.codes, name, [](const EnumCode& code) { return std::string_view(code.value); });
  // An entry whose own code is 0 gives the same result as a name that isn't found.
  return entry != table.codes.end() ? entry->code : 0;
}

Value BuildEnumValue(const EnumCodeTable& table, int32_t code) {
  // If several names share the code, the first in the table is stored.
  auto entry = std::ranges::find(table.codes, code, &EnumCode::code);
  NanoTrellis::Require(entry != table.codes.end());
  return BuildEnumValue(table.type, entry->value);
}

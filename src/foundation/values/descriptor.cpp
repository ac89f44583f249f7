/*
 * Gives typed access to dictionaries and lists of values, with the long and short spellings of a
 * key leading to the same entry. The setters end in SetDescriptorValue() and the getters start
 * from GetDescriptorValue(), which convert the key. Points, rectangles and colours are
 * dictionaries built from the same integer calls. Getters are strict about presence and type, so
 * optional entries need DescriptorHasKey() or ReadDescriptorKey(), while the range functions
 * correct or refuse numbers after reading them.
 */
#include "foundation/values/descriptor.h"

#include <algorithm>
#include <stdexcept>
#include <string>

using NanoTrellis::UnicodeString;

namespace {

// With kClamp a value of 300 in 0 to 255 becomes 255 and -5 becomes 0. With kFail the test comes
// first, so a value that gets past it is returned unchanged. `minimum` must not exceed `maximum`.
int32_t BringIntoRange(int32_t value, int32_t minimum, int32_t maximum, OutOfRange policy, const std::string& name) {
  if (policy == OutOfRange::kFail && (value < minimum || value > maximum)) throw std::out_of_range(name);
  return std::max(std::min(value, maximum), minimum);
}

double GetUnitDouble(const Value& value, Atom& unit) {
  const double number = value.GetDoubleWithUnit(unit);
  if (!unit) unit = "noneUnit";
  return number;
}

}  // namespace

ValueDictionary NewDescriptor(Atom class_key) {
  ValueDictionary descriptor;
  // Without a class key no class entry is made at all, and GetDescriptorClass() then answers
  // "null".
  if (class_key) SetDescriptorClass(descriptor, MakeDescriptorKey(class_key));
  return descriptor;
}

bool DescriptorHasClass(const ValueDictionary& descriptor, Atom class_key) {
  return GetDescriptorClass(descriptor) == MakeDescriptorKey(class_key);
}

bool DescriptorHasKey(const ValueDictionary& descriptor, Atom key) {
  return descriptor.Contains(MakeDescriptorKey(key));
}

bool RemoveDescriptorKey(ValueDictionary& descriptor, Atom key) { return descriptor.Remove(MakeDescriptorKey(key)); }

// This is a reference and not a copy, so take what you need from it before changing or dropping
// the descriptor.
const Value& GetDescriptorValue(const ValueDictionary& descriptor, Atom key) {
  return descriptor.Get(MakeDescriptorKey(key));
}

// The setters below all pass through here, which makes this the one place where their keys are
// converted. They hand on the key as they got it.
void SetDescriptorValue(ValueDictionary& descriptor, Atom key, Value value) {
  descriptor.Set(MakeDescriptorKey(key), std::move(value));
}

void SetDescriptorInteger(ValueDictionary& descriptor, Atom key, int32_t value) {
  SetDescriptorValue(descriptor, key, value);
}

void SetDescriptorBoolean(ValueDictionary& descriptor, Atom key, bool value) {
  SetDescriptorValue(descriptor, key, value);
}

void SetDescriptorDouble(ValueDictionary& descriptor, Atom key, double value) {
  SetDescriptorValue(descriptor, key, value);
}

void SetDescriptorUnitDouble(ValueDictionary& descriptor, Atom key, Atom unit, double value) {
  SetDescriptorValue(descriptor, key, Value(value, unit));
}

void SetDescriptorPercent(ValueDictionary& descriptor, Atom key, double whole, double part) {
  // The whole comes before the part: 200 and 50 store 25 percent. `whole` must not be 0, as the
  // floating-point division would then store an infinity or a NaN.
  SetDescriptorUnitDouble(descriptor, key, "percentUnit", part * 100 / whole);
}

void SetDescriptorString(ValueDictionary& descriptor, Atom key, const UnicodeString& value) {
  SetDescriptorValue(descriptor, key, value);
}

void SetDescriptorData(ValueDictionary& descriptor, Atom key, std::span<const uint8_t> bytes) {
  SetDescriptorValue(descriptor, key, ByteArray(bytes));
}

void SetDescriptorList(ValueDictionary& descriptor, Atom key, const ValueList& value) {
  SetDescriptorValue(descriptor, key, value);
}

void SetDescriptorObject(ValueDictionary& descriptor, Atom key, const ValueDictionary& value) {
  SetDescriptorValue(descriptor, key, value);
}

void SetDescriptorEnum(ValueDictionary& descriptor, Atom key, Atom type, Atom value) {
  // Type and value are converted like keys, so that an enumerated value is stored alike whichever
  // spelling it was set with.
  SetDescriptorValue(descriptor, key, BuildEnumValue(MakeDescriptorKey(type), MakeDescriptorKey(value)));
}

void SetDescriptorEnum(ValueDictionary& descriptor, Atom key, const EnumCodeTable& table, int32_t code) {
  // The first entry with this number wins, so where a table has several names for one number,
  // their order decides which is stored.
  auto entry = std::ranges::find(table.codes, code, &EnumCode::code);
  SetDescriptorEnum(descriptor, key, table.type, entry == table.codes.end() ? Atom() : Atom(entry->value));
}

void SetDescriptorPoint(ValueDictionary& descriptor, Atom key, GPoint value) {
  ValueDictionary point = NewDescriptor("point16");
  SetDescriptorInteger(point, "horizontal", value.x);
  SetDescriptorInteger(point, "vertical", value.y);
  SetDescriptorObject(descriptor, key, point);
}

void SetDescriptorRect(ValueDictionary& descriptor, Atom key, const GRect& value) {
  ValueDictionary rect = NewDescriptor("rect16");
  SetDescriptorInteger(rect, "top", value.top);
  SetDescriptorInteger(rect, "left", value.left);
  SetDescriptorInteger(rect, "bottom", value.bottom);
  SetDescriptorInteger(rect, "right", value.right);
  SetDescriptorObject(descriptor, key, rect);
}

int32_t GetDescriptorInteger(const ValueDictionary& descriptor, Atom key) {
  return GetDescriptorValue(descriptor, key).GetLong();
}

bool GetDescriptorBoolean(const ValueDictionary& descriptor, Atom key) {
  return GetDescriptorValue(descriptor, key).GetBool();
}

double GetDescriptorDouble(const ValueDictionary& descriptor, Atom key) {
  return GetDescriptorValue(descriptor, key).GetDouble();
}

double GetDescriptorUnitDouble(const ValueDictionary& descriptor, Atom key, Atom& unit) {
  return GetUnitDouble(GetDescriptorValue(descriptor, key), unit);
}

const UnicodeString& GetDescriptorString(const ValueDictionary& descriptor, Atom key) {
  return GetDescriptorValue(descriptor, key).GetString();
}

const ByteArray& GetDescriptorData(const ValueDictionary& descriptor, Atom key) {
  return GetDescriptorValue(descriptor, key).GetByteArray();
}

const ValueList& GetDescriptorList(const ValueDictionary& descriptor, Atom key) {
  return GetDescriptorValue(descriptor, key).GetList();
}

const ValueDictionary& GetDescriptorObject(const ValueDictionary& descriptor, Atom key) {
  return GetDescriptorValue(descriptor, key).GetDictionary();
}

Atom GetDescriptorEnum(const ValueDictionary& descriptor, Atom key) {
  return GetEnumValue(GetDescriptorValue(descriptor, key));
}

int32_t GetDescriptorEnumCode(const ValueDictionary& descriptor, Atom key, const EnumCodeTable& table) {
  Atom name = GetDescriptorEnum(descriptor, key);
  // Both sides are compared in stored spelling, so the table may hold long names while the
  // descriptor holds codes. Since 0 also stands for an unlisted name, a table that uses 0 itself
  // can't be told from that case.
  auto entry =
      std::ranges::find_if(table.codes, [=](const EnumCode& code) { return DescriptorKeysEqual(name, code.value); });
  return entry == table.codes.end() ? 0 : entry->code;
}

GPoint GetDescriptorPoint(const ValueDictionary& descriptor, Atom key) {
  // The class of the nested descriptor isn't checked; it only has to hold both coordinates as
  // integers.
  const ValueDictionary& point = GetDescriptorObject(descriptor, key);
  return {.x = GetDescriptorInteger(point, "horizontal"), .y = GetDescriptorInteger(point, "vertical")};
}

GRect GetDescriptorRect(const ValueDictionary& descriptor, Atom key) {
  const ValueDictionary& rect = GetDescriptorObject(descriptor, key);
  return {.left = GetDescriptorInteger(rect, "left"),
          .top = GetDescriptorInteger(rect, "top"),
          .right = GetDescriptorInteger(rect, "right"),
          .bottom = GetDescriptorInteger(rect, "bottom")};
}

ValueDictionary ColorToDescriptor(NativeQuad color) {
  ValueDictionary descriptor = NewDescriptor("NativeQuad");
  SetDescriptorInteger(descriptor, "red", color.red);
  SetDescriptorInteger(descriptor, "green", color.green);
  SetDescriptorInteger(descriptor, "blue", color.blue);
  // A missing alpha is read back as 255, so leaving it out loses nothing.
  if (color.alpha != 255) SetDescriptorInteger(descriptor, "alpha", color.alpha);
  return descriptor;
}

NativeQuad ColorFromDescriptor(const ValueDictionary& descriptor) {
  // The range is applied before the cast to a byte, so a channel of 300 reads as 255; the cast
  // alone would make it 44.
  auto channel = [&](const char* key) { return uint8_t(GetDescriptorIntegerInRange(descriptor, key, 0, 255)); };
  // The values are given by position in the order blue, green, red, alpha, so they must follow the
  // members of NativeQuad.
  return {channel("blue"), channel("green"), channel("red"),
          DescriptorHasKey(descriptor, "alpha") ? channel("alpha") : uint8_t(255)};
}

bool ReadDescriptorKey(const ValueDictionary& descriptor, Atom key, int32_t& value) {
  // The test has to come first because the getter fails on an absent key. An entry of another type
  // still fails there, so true also means that the getter accepted the type.
  if (!DescriptorHasKey(descriptor, key)) return false;
  value = GetDescriptorInteger(descriptor, key);
  return true;
}

bool ReadDescriptorKey(const ValueDictionary& descriptor, Atom key, bool& value) {
  if (!DescriptorHasKey(descriptor, key)) return false;
  value = GetDescriptorBoolean(descriptor, key);
  return true;
}

bool ReadDescriptorKey(const ValueDictionary& descriptor, Atom key, double& value) {
  if (!DescriptorHasKey(descriptor, key)) return false;
  value = GetDescriptorDouble(descriptor, key);
  return true;
}

bool ReadDescriptorKey(const ValueDictionary& descriptor, Atom key, UnicodeString& value) {
  if (!DescriptorHasKey(descriptor, key)) return false;
  value = GetDescriptorString(descriptor, key);
  return true;
}

void AppendListEnum(ValueList& list, Atom type, Atom value) {
  list.Append(BuildEnumValue(MakeDescriptorKey(type), MakeDescriptorKey(value)));
}

void AppendListUnitDouble(ValueList& list, Atom unit, double value) { list.Append(Value(value, unit)); }

void AppendListIntegers(ValueList& list, std::span<const int32_t> values) {
  for (const int32_t value : values) list.Append(value);
}

void AppendListDoubles(ValueList& list, std::span<const double> values) {
  for (const double value : values) list.Append(value);
}

Atom GetListEnum(const ValueList& list, size_t index) { return GetEnumValue(list.Get(index)); }

double GetListUnitDouble(const ValueList& list, size_t index, Atom& unit) {
  return GetUnitDouble(list.Get(index), unit);
}

void GetListIntegers(const ValueList& list, std::span<int32_t> values) {
  // The size of `values` sets how many items are read; the list needs at least as many, and
  // further ones are ignored.
  for (size_t i = 0; i < values.size(); ++i) values[i] = list.Get(i).GetLong();
}

void GetListDoubles(const ValueList& list, std::span<double> values) {
  for (size_t i = 0; i < values.size(); ++i) values[i] = list.Get(i).GetDouble();
}

Atom GetListItemType(const ValueList& list, size_t index) {
  const Value& item = list.Get(index);
  switch (item.GetType()) {
    case ValueType::kLong:
      return "_long";
    case ValueType::kBool:
      return "_bool";
    case ValueType::kString:
      return "_TEXT";
    case ValueType::kBytes:
      return "_data";
    case ValueType::kList:
      return "_list";
    case ValueType::kDouble: {
      Atom unit;
      // GetUnitDouble() gives "noneUnit" for a plain number, so a number that carries this unit
      // explicitly counts as "_doub" as well.
      GetUnitDouble(item, unit);
      return unit == Atom("noneUnit") ? "_doub" : "_UntF";
    }
    case ValueType::kDictionary:
      // Enumerated values are kept in dictionaries too, so they must be told apart before the
      // class is asked for.
      return IsEnumValue(item) ? Atom("_enum") : GetDescriptorClass(item.GetDictionary());
    default:
      return "_null";
  }
}

bool IsUniformList(const ValueList& list) {
  // Starts at the second item, so lists of none or one are uniform. Descriptors must agree in
  // class, while 5 pixels and 5 percent are both "_UntF" and count as alike.
  for (size_t i = 1; i < list.GetCount(); ++i) {
    if (GetListItemType(list, i) != GetListItemType(list, 0)) return false;
  }
  return true;
}

int32_t GetDescriptorIntegerInRange(const ValueDictionary& descriptor, Atom key, int32_t minimum, int32_t maximum,
                                    OutOfRange policy) {
  // The exception carries the key as the caller spelled it, not the stored spelling.
  return BringIntoRange(GetDescriptorInteger(descriptor, key), minimum, maximum, policy, key.GetText());
}

int32_t GetListIntegerInRange(const ValueList& list, size_t index, int32_t minimum, int32_t maximum,
                              OutOfRange policy) {
  // An item has no key, so its index names it: "list-entry-3" for the fourth item.
  return BringIntoRange(list.Get(index).GetLong(), minimum, maximum, policy, "list-entry-" + std::to_string(index));
}

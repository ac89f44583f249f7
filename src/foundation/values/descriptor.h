#pragma once

#include <cstdint>
#include <span>

#include "foundation/regions/grect.h"
#include "foundation/text/atom.h"
#include "foundation/values/descriptor_keys.h"
#include "foundation/values/enum_value.h"
#include "foundation/values/native_quad.h"
#include "foundation/values/value.h"

// Descriptors are the dictionaries in which settings are stored and recorded: slices, target settings, layer data. Each
// may carry a class. Every function here turns its key into the stored spelling first, so that "opacity" and "_Opct"
// are one entry, and so are the names of classes and enumerated values.

ValueDictionary NewDescriptor(Atom class_key = {});
bool DescriptorHasClass(const ValueDictionary& descriptor, Atom class_key);

bool DescriptorHasKey(const ValueDictionary& descriptor, Atom key);
bool RemoveDescriptorKey(ValueDictionary& descriptor, Atom key);
const Value& GetDescriptorValue(const ValueDictionary& descriptor, Atom key);  // void when absent
void SetDescriptorValue(ValueDictionary& descriptor, Atom key, Value value);

void SetDescriptorInteger(ValueDictionary& descriptor, Atom key, int32_t value);
void SetDescriptorBoolean(ValueDictionary& descriptor, Atom key, bool value);
void SetDescriptorDouble(ValueDictionary& descriptor, Atom key, double value);
void SetDescriptorUnitDouble(ValueDictionary& descriptor, Atom key, Atom unit, double value);
void SetDescriptorPercent(ValueDictionary& descriptor, Atom key, double whole, double part);
void SetDescriptorString(ValueDictionary& descriptor, Atom key, const NanoTrellis::UnicodeString& value);
void SetDescriptorData(ValueDictionary& descriptor, Atom key, std::span<const uint8_t> bytes);
void SetDescriptorList(ValueDictionary& descriptor, Atom key, const ValueList& value);
void SetDescriptorObject(ValueDictionary& descriptor, Atom key, const ValueDictionary& value);
void SetDescriptorEnum(ValueDictionary& descriptor, Atom key, Atom type, Atom value);
// The value's name comes from the table; a number that it doesn't hold is stored without one.
void SetDescriptorEnum(ValueDictionary& descriptor, Atom key, const EnumCodeTable& table, int32_t code);
void SetDescriptorPoint(ValueDictionary& descriptor, Atom key, GPoint value);       // class "point16"
void SetDescriptorRect(ValueDictionary& descriptor, Atom key, const GRect& value);  // class "rect16"

// A key that is absent, or that holds a value of another type, fails an assertion.
int32_t GetDescriptorInteger(const ValueDictionary& descriptor, Atom key);
bool GetDescriptorBoolean(const ValueDictionary& descriptor, Atom key);
double GetDescriptorDouble(const ValueDictionary& descriptor, Atom key);                  // of an integer too
double GetDescriptorUnitDouble(const ValueDictionary& descriptor, Atom key, Atom& unit);  // "noneUnit" for none
const NanoTrellis::UnicodeString& GetDescriptorString(const ValueDictionary& descriptor, Atom key);
const ByteArray& GetDescriptorData(const ValueDictionary& descriptor, Atom key);
const ValueList& GetDescriptorList(const ValueDictionary& descriptor, Atom key);
const ValueDictionary& GetDescriptorObject(const ValueDictionary& descriptor, Atom key);
Atom GetDescriptorEnum(const ValueDictionary& descriptor, Atom key);
// The number that the table gives the value; 0 when it doesn't hold it.
int32_t GetDescriptorEnumCode(const ValueDictionary& descriptor, Atom key, const EnumCodeTable& table);
GPoint GetDescriptorPoint(const ValueDictionary& descriptor, Atom key);
GRect GetDescriptorRect(const ValueDictionary& descriptor, Atom key);

// Colours as descriptors of class "NativeQuad". Opaque is the default and isn't stored.
ValueDictionary ColorToDescriptor(NativeQuad color);
NativeQuad ColorFromDescriptor(const ValueDictionary& descriptor);

// These leave `value` as it is when the key is absent, and say whether it was there.
bool ReadDescriptorKey(const ValueDictionary& descriptor, Atom key, int32_t& value);
bool ReadDescriptorKey(const ValueDictionary& descriptor, Atom key, bool& value);
bool ReadDescriptorKey(const ValueDictionary& descriptor, Atom key, double& value);
bool ReadDescriptorKey(const ValueDictionary& descriptor, Atom key, NanoTrellis::UnicodeString& value);

// Items of lists that take more than ValueList::Append() and Get().
void AppendListEnum(ValueList& list, Atom type, Atom value);
void AppendListUnitDouble(ValueList& list, Atom unit, double value);
void AppendListIntegers(ValueList& list, std::span<const int32_t> values);
void AppendListDoubles(ValueList& list, std::span<const double> values);
Atom GetListEnum(const ValueList& list, size_t index);
double GetListUnitDouble(const ValueList& list, size_t index, Atom& unit);  // "noneUnit" for none
void GetListIntegers(const ValueList& list, std::span<int32_t> values);     // the first ones
void GetListDoubles(const ValueList& list, std::span<double> values);

// The key of an item's type, such as "_long"; for a descriptor that of its class.
Atom GetListItemType(const ValueList& list, size_t index);
bool IsUniformList(const ValueList& list);  // whether all items are of one type

// A number outside of its range is moved to the nearest end, or raises std::out_of_range with the key's name.
enum class OutOfRange { kClamp, kFail };
int32_t GetDescriptorIntegerInRange(const ValueDictionary& descriptor, Atom key, int32_t minimum, int32_t maximum,
                                    OutOfRange policy = OutOfRange::kClamp);
int32_t GetListIntegerInRange(const ValueList& list, size_t index, int32_t minimum, int32_t maximum,
                              OutOfRange policy = OutOfRange::kClamp);

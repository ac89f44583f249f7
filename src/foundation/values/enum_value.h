#pragma once

#include <cstdint>
#include <span>

#include "foundation/values/value.h"

// An enumerated value of a descriptor: the names of its type and of the value itself. Stored names are spelled like
// keys.

// Made of names as they are stored. With `object_class` it refers to an object of that class.
Value BuildEnumValue(Atom type, Atom value, Atom object_class = {});

bool IsEnumValue(const Value& value);
bool IsEnumReference(const Value& value);  // an enumerated value that refers to an object

// These take an enumerated value; any other fails an assertion.
Atom GetEnumType(const Value& value);
Atom GetEnumValue(const Value& value);

// The numbers that stand for the values of one enumeration in memory.
struct EnumCode {
  int32_t code;
  const char* value;
};
struct EnumCodeTable {
  const char* type;
  std::span<const EnumCode> codes;
};

// The number of an enumerated value, whatever its type; 0 for a value that the table doesn't hold.
int32_t LookupEnumCode(const EnumCodeTable& table, const Value& value);
// The reverse; a number that the table doesn't hold fails an assertion.
Value BuildEnumValue(const EnumCodeTable& table, int32_t code);

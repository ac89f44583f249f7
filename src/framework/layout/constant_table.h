#pragma once

#include "foundation/initializer.h"
#include "foundation/values/value.h"

// The names that every layout may use: message codes, item types, units and what layouts register themselves.

// Replaces an older value of that name.
void RegisterConstant(Atom name, const Value& value);
inline void RegisterConstant(Atom name, const char* text) { RegisterConstant(name, Value(text)); }

Value LookupConstant(Atom name);  // void when there is none
ValueDictionary CopyConstants();

// Registers the units of number fields ("unitPixel") and the justifications of texts ("tjRight").
SInitializer MakeUnitConstantsInitializer();

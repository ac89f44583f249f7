#pragma once

#include <string>

class Value;

// A value as the text of an attribute: 42, 1.500000, 1 for true. Nothing for a void value; containers can't be a text.
std::u16string ValueToText(const Value& value);

#pragma once

#include <string>
#include <string_view>

#include "foundation/streams/write_stream.h"
#include "foundation/values/value.h"

// A tree of values as indented, XML-like UTF-8 text. The single values of a dictionary are its attributes, its lists
// and dictionaries are elements; the elements of a list are all named "OBJECT". ReadXMLValue says what comes back.

// Writes the value under the name "XMLREANIMATE".
void WriteValueXML(const Value& value, SWriteStream& stream);

// A name or key that is no atom throws NanoTrellis::NullPointerException.
void WriteNamedValueXML(Atom name, const Value& value, SWriteStream& stream, int level = 0);

bool IsScalarValue(const Value& value);                         // no list and no dictionary
bool IsFlatValueDictionary(const ValueDictionary& dictionary);  // up to four numbers or truth values: one line

// For the text of an element, or of an attribute in double quotes.
std::string EscapeMarkup(std::string_view plain);

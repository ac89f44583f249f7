#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "foundation/values/value.h"

// Two readers of XML-like UTF-8 files. Attributes are typed by ParseValueText. Any end tag closes the innermost open
// element, and the result is the last outermost element that was closed: void when there is none. A file that ends
// inside a start tag raises ReadOffEndException, elements nested more than 100 deep an OperationFailedException.

// Reads what WriteValueXML writes. An element is the dictionary of its attributes and, by name, of its elements. One
// without attributes that is named "children", "entries", "itemGroups" or "XMLREANIMATE" is the list of its elements.
// Text between tags is lost, and with it the single values of a list.
Value ReadXMLValue(std::span<const uint8_t> bytes);

// Reads any such file as a tree of elements: dictionaries of the attributes, with the tag name and the children under
// two keys that no attribute can have. Children are elements and Unicode texts, blank ones too, in their order.
Value ReadLomXMLValue(std::span<const uint8_t> bytes);

std::string GetLomTagName(const ValueDictionary& element);
ValueDictionary GetLomAttributes(const ValueDictionary& element);
ValueList GetLomChildren(const ValueDictionary& element);
inline size_t CountLomChildren(const ValueDictionary& element) { return GetLomChildren(element).GetCount(); }
bool GetLomChild(const ValueDictionary& element, size_t index, Value& child);
bool FindLomChild(const ValueDictionary& element, std::string_view tag_name, Value& child);  // the first
void AddLomChild(ValueDictionary& element, Value child);

// Whether it is "children", "entries" or "itemGroups".
bool IsListTagName(std::string_view name);

#pragma once

#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"
#include "foundation/values/value.h"

// The byte form of values in preference files: a type byte, then the content in the stream's byte order. The unit of a
// number isn't stored.
void WriteValueToStream(SWriteStream& stream, const Value& value);

// What can't be a value (an unknown type, a count that the file can't hold, containers nested 100 deep) raises an
// OperationFailedException or ReadOffEndException.
Value ReadValueFromStream(SReadStream& stream);

// The same without the type byte.
void WriteValueListToStream(SWriteStream& stream, const ValueList& list);
void WriteValueDictionaryToStream(SWriteStream& stream, const ValueDictionary& dictionary);
ValueList ReadValueListFromStream(SReadStream& stream);
ValueDictionary ReadValueDictionaryFromStream(SReadStream& stream);

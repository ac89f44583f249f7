#pragma once

#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"
#include "foundation/values/value.h"

// The editor's byte form of descriptors, in which layer data, slices and settings files are stored: a version word,
// then the class and the items. Equal descriptors give the same bytes, in whatever order they were filled.

// `with_leading_zero` puts a 32-bit 0 in front, as records with a version field of their own want it. Void values and
// narrow texts can't be written: they fail an assertion.
void WriteActionDescriptor(SWriteStream& stream, const ValueDictionary& descriptor, bool with_leading_zero = false);

// Reads either form. What is no descriptor raises an OperationFailedException or ReadOffEndException.
ValueDictionary ReadActionDescriptor(SReadStream& stream);

// The same, with `class_key` in place of the stored class.
ValueDictionary ReadDescriptorFromStream(SReadStream& stream, Atom class_key);

// A list by itself: the version word, then its items.
void WriteListToStream(SWriteStream& stream, const ValueList& list);
ValueList ReadListFromStream(SReadStream& stream);

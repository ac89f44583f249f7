#pragma once

#include "host/documents/document.h"

// The document's slices as the editor stores them and hands them to plug-ins.
Bytes MakeSlicesProperty(const Document& document, const std::vector<Slice>& slices);

// What a plug-in stored, without the slices that fill up the rest. Throws a Failure when it is damaged, or more than
// this form can hold.
std::vector<Slice> ReadSlicesProperty(std::span<const uint8_t> property);

#pragma once

#include <span>

#include "host/documents/document.h"

// The document's slices as the editor stores them and hands them to plug-ins.
Bytes MakeSlicesProperty(const Document& document);

// Takes over what a plug-in stored, but for the slices that fill up the rest. New ones come last, so that all others
// keep their places; they cover none of them. Throws a Failure when it is damaged.
void TakeSlicesProperty(std::span<const uint8_t> property, Document& document);

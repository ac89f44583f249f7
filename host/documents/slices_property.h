#pragma once

#include "host/documents/document.h"

// The document's slices as the editor stores them and hands them to plug-ins.
Bytes MakeSlicesProperty(const Document& document);

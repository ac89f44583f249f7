#ifndef TRIMWELL_HOST_SLICES_PROPERTY_H
#define TRIMWELL_HOST_SLICES_PROPERTY_H

#include "host/document.h"

// The document's slices as the editor stores them and hands them to plug-ins.
Bytes MakeSlicesProperty(const Document& document);

#endif

#pragma once

#include "foundation/values/value.h"
#include "webdoc/output/file_name_components.h"

// The slots of a name as a list of descriptors, each with its component's keyword ("docName", "010203").
ValueList WriteFileNameComponentsDescriptor(const FileNameComponents& components);

// Fills as many slots as both have. An entry without a keyword leaves its slot as it is, and an unknown keyword stands
// for the document's name. A failure changes nothing.
void ReadFileNameComponentsDescriptor(FileNameComponents& components, const ValueList& list);

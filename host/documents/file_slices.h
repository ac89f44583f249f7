// Slices in a document file: all that is known of them stands there, whether people wrote it or the window.
#pragma once

#include "host/documents/document.h"
#include "host/documents/json_node.h"

// Takes the slices as the file says them, with the numbers under which their settings are stored. A Failure names the
// place of a wrong value.
void ReadSlices(const JSON& json, Document& document);

// Says in the file what has changed in the document's slices since they were read. What else was edited there meanwhile
// stays; where both changed the same, the newer holds. A slice that can't be told any more is left out with a warning.
void UpdateSlices(const Document& document, JSON& json, std::vector<std::string>& warnings);

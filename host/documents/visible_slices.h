#pragma once

#include <vector>

#include "host/documents/document.h"

// The ID of the slice that each pixel of a row belongs to, which is the first in the document's list; 0 for none.
std::vector<int> FindSlicesInRow(const Document& document, int y);

// The places of the slices that nothing is left of, because those before them cover their whole area.
std::vector<size_t> FindHiddenSlices(const Document& document);

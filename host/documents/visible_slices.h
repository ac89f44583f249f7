#pragma once

#include <set>
#include <vector>

#include "host/documents/document.h"

// The ID of the slice that each pixel of a row belongs to, which is the first in the document's list; 0 for none.
std::vector<int> FindSlicesInRow(const Document& document, int y);

// The IDs in all rows. Of other slices nothing is left: those before them cover their whole area.
std::set<int> FindVisibleSlices(const Document& document);

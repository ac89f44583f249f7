#pragma once

#include <vector>

#include "host/documents/document.h"

// The places of the slices that nothing is left of, because those before them cover their whole area.
std::vector<size_t> FindHiddenSlices(const std::vector<Slice>& slices);

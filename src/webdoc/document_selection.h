#pragma once

#include <cstddef>
#include <string_view>

#include "foundation/text/unicode_string.h"

class CImageDocData;

// How many of the selected slices are of a kind. Counting stops at `limit`, unless that is 0.
size_t CountSelectedAutoSlices(const CImageDocData& document, size_t limit = 0);
size_t CountSelectedLayerSlices(const CImageDocData& document, size_t limit = 0);
size_t CountSelectedSlicesOfType(const CImageDocData& document, size_t limit = 0);  // sets

void PruneSelectedImageMaps(CImageDocData& document);  // leaves those selected that still exist

// Whether the narrow form of a hot spot's name says something else than the wide one; an empty one says nothing.
bool NativeNameDiffers(const NanoTrellis::UnicodeString& name, std::string_view native_name);

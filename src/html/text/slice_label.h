#pragma once

#include <string>

#include "target_settings/slice_id.h"

class CImageDocData;

// How comments in the page call a slice: by its own name, or else by its number, "03". Empty for a slice that isn't
// there.
std::u16string GetSliceLabel(const CImageDocData& document, SliceID id);

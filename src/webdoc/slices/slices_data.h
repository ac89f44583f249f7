#pragma once

#include "webdoc/slices/slice_list.h"

// Slices as the editor's document keeps them. The streams are big-endian.
//
// Version 5 is an old record alone, 6 the same record followed by named values, 7 and 8 are named values alone. Where
// there are named values, they alone count. Written is 6, or 8 when a slice needs it.
void WriteSlicesData(const Vireo::SliceList& slices, SWriteStream& stream);

// Slices that can't be read are left out, which sets `is_damaged`. Data of another version fails.
Vireo::SliceList ReadSlicesData(SReadStream& stream, bool* is_damaged = nullptr);

// Has own slices follow the layers that a layered file names for them: a count, then pairs of a slice's and a layer's
// ID. Unknown slices are passed over, and of data that ends early the whole pairs count.
void ReadLayerSliceLinks(Vireo::SliceList& slices, SReadStream& stream);

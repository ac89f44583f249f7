#pragma once

namespace Vireo {

struct SliceListRecord;

// Gives the root list its null slice, and any other list at least one slice.
void EnsureBaseSlice(SliceListRecord& list);

// Fills what the visible slices of a list leave free with new automatic slices, behind all others, and the same in its
// nested lists. Automatic slices that were there before are gone.
void UpdateAutoSlices(SliceListRecord& list);

}  // namespace Vireo

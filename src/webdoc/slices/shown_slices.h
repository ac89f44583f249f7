#pragma once

#include <vector>

#include "webdoc/slices/slice_list.h"

namespace Vireo {

// Calls `visit(slice, is_own)` for every visible slice of a list, with the members of visible sets in place of the
// sets.
template <class Visit>
void ForEachShownSlice(const std::vector<Slice>& slices, const Visit& visit, bool is_own = true) {
  for (const Slice& slice : slices) {
    if (!slice.IsVisible()) continue;
    if (slice.GetType() != ESliceType::kSet)
      visit(slice, is_own);
    else if (const SliceList* members = slice.FindNestedList())
      ForEachShownSlice(members->GetSlices(), visit, false);
  }
}

// Whether the page shows anything but automatic slices.
inline bool HasShownUserSlices(const SliceListRecord& list) {
  bool has_any = false;
  ForEachShownSlice(list.slices, [&](const Slice& slice, bool) { has_any |= !slice.IsAutomatic(); });
  return has_any;
}

}  // namespace Vireo

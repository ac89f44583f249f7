#include "host/documents/visible_slices.h"

#include <algorithm>
#include <iterator>

std::vector<int> FindSlicesInRow(const Document& document, int y) {
  std::vector<int> ids(size_t(document.width));
  for (auto slice = document.slices.rbegin(); slice != document.slices.rend(); ++slice)
    if (slice->top <= y && y < slice->top + slice->height)
      std::fill_n(ids.begin() + slice->left, slice->width, slice->id);
  return ids;
}

std::set<int> FindVisibleSlices(const Document& document) {
  std::set<int> rows, visible;  // others come to light only where a slice begins or ends
  for (const Slice& slice : document.slices) rows.insert({slice.top, slice.top + slice.height});
  for (int y : rows) std::ranges::unique_copy(FindSlicesInRow(document, y), std::inserter(visible, visible.end()));
  return visible;
}

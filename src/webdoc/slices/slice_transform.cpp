/*
 * Maps the user's slices to a new canvas and builds a new list from them. Both public functions
 * run the same steps and differ in whether bounds are cut off at the canvas. Slices are replaced
 * or removed one at a time in a copy, and one update at the end derives automatic slices, cells
 * and numbers from the result.
 */
#include "webdoc/slices/slice_transform.h"

#include <utility>

#include "foundation/rounding.h"
#include "webdoc/slices/slice_iterator.h"

using Vireo::Slice;
using Vireo::SliceList;

namespace {

// Both edges of a thin slice may come to the same place; its picture must not vanish from the page.
void KeepOnePixel(int32_t& begin, int32_t& end, int32_t limit) {
  // A matrix that mirrors swaps the edges, so they are put in order before the width is judged.
  if (begin > end) std::swap(begin, end);
  if (begin < end) return;
  // With a limit of 100, edges that meet at 40 become 40 and 41, but at 100 they become 99 and
  // 100. Widened to 101 there, the slice would lie outside the canvas and be lost when clipping.
  if (begin >= limit)
    --begin;
  else
    ++end;
}

GRect MapBounds(const GRect& bounds, const GRect& canvas, const FloatMatrix& matrix) {
  auto map_x = [&](double x, double y) { return RoundToLong(matrix.MapX(x, y)); };
  auto map_y = [&](double x, double y) { return RoundToLong(matrix.MapY(x, y)); };
  GRect mapped{map_x(bounds.left, bounds.top), map_y(bounds.left, bounds.top), map_x(bounds.right, bounds.bottom),
               map_y(bounds.right, bounds.bottom)};
  // Bounds that were empty from the start stay as mapped and aren't widened to a pixel.
  if (bounds.IsEmpty()) return mapped;
  KeepOnePixel(mapped.left, mapped.right, canvas.right);
  KeepOnePixel(mapped.top, mapped.bottom, canvas.bottom);
  return mapped;
}

SliceList Transform(const SliceList& slices, const GRect& canvas, const FloatMatrix& matrix, bool clips) {
  SliceList result = slices;
  result.SetBounds(canvas);
  for (Slice slice : SliceIterator(slices, SliceDepth::kAll, SliceMask::kNotSets)) {
    if (slice.IsAutomatic() || !result.ContainsSlice(slice.GetSliceID())) continue;  // it may have gone with its table
    GRect bounds = MapBounds(slice.GetBounds(), canvas, matrix);
    if (clips) bounds.IntersectWith(canvas);
    if (bounds.IsEmpty()) {
      result.RemoveSliceAnywhere(slice.GetSliceID());
    } else {
      slice.SetBounds(bounds);
      result.ReplaceSliceAnywhere(slice);
    }
  }
  // ReplaceSliceAnywhere updates nothing, so until here cells and automatic slices may not fit the
  // new bounds.
  result.Update();
  return result;
}

}  // namespace

SliceList TransformSlices(const SliceList& slices, const GRect& canvas, const FloatMatrix& matrix) {
  return Transform(slices, canvas, matrix, false);
}

SliceList TransformAndClipSlices(const SliceList& slices, const GRect& canvas, const FloatMatrix& matrix) {
  return Transform(slices, canvas, matrix, true);
}

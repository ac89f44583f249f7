/*
 * Rebuilds the automatic slices of a list, then of the lists nested in it. Old automatic slices
 * are erased, visible user slices claim their areas on a grid, and the rectangles left over become
 * new slices. Without visible user slices, a root list's null slice is stretched over the whole
 * area instead.
 */
#include "webdoc/slices/auto_slices.h"

#include <algorithm>

#include "webdoc/slices/shown_slices.h"
#include "webdoc/slices/slice_grid.h"
#include "webdoc/slices/slice_id_registry.h"

namespace Vireo {

namespace {

constexpr GRect kUnknownBounds{0, 0, 30000, 30000};

GridFill GetFill(EAutoSliceMethod method) {
  switch (method) {
    case EAutoSliceMethod::kFavorRowspan:
      return GridFill::kColumns;
    case EAutoSliceMethod::kFavorColspan:
      return GridFill::kRows;
    default:
      return GridFill::kRowsGrowingDown;
  }
}

// The null slice then stands for everything.
void CoverWithNullSlice(SliceListRecord& list) {
  EnsureBaseSlice(list);
  auto null_slice = std::ranges::find_if(list.slices, &Slice::IsNull);
  if (null_slice != list.slices.end()) null_slice->SetBounds(list.bounds);
}

void FillFreeAreas(SliceListRecord& list) {
  SliceGrid grid(list);
  ForEachShownSlice(list.slices, [&](const Slice& slice, bool) {
    // Clipping lets a slice that reaches over the edge claim just its part inside.
    if (!slice.IsAutomatic()) grid.Claim(slice.GetBounds().Intersection(list.bounds));
  });
  if (!grid.HasClaims()) return;  // all slices lie outside
  SliceIDSource ids;
  for (const GRect& free : grid.ClaimRects(list.bounds, GetFill(list.auto_slice_method)))
    list.slices.emplace_back(ids.Next(), kDefaultSliceGroup, ESliceType::kImage, free);
}

void GenerateAutoSlices(SliceListRecord& list) {
  // The root's null slice is spared although it is automatic, so that what was set on it outlasts
  // the update.
  std::erase_if(list.slices,
                [&](const Slice& slice) { return slice.IsAutomatic() && !(slice.IsNull() && list.IsRoot()); });
  if (list.bounds.IsEmpty()) return;
  if (!HasShownUserSlices(list)) return CoverWithNullSlice(list);
  FillFreeAreas(list);
  EnsureBaseSlice(list);
}

}  // namespace

void EnsureBaseSlice(SliceListRecord& list) {
  // A root list needs the null slice itself, whatever else it holds; for a nested list any slice
  // will do.
  bool is_complete = list.IsRoot() ? std::ranges::any_of(list.slices, &Slice::IsNull) : !list.slices.empty();
  if (is_complete) return;
  list.slices.emplace_back(list.IsRoot() ? kNullSlice : NewSliceID(), kDefaultSliceGroup, ESliceType::kImage,
                           list.bounds.IsEmpty() ? kUnknownBounds : list.bounds);
}

void UpdateAutoSlices(SliceListRecord& list) {
  GenerateAutoSlices(list);
  // Runs after the erasing and adding above, which could invalidate references into the vector.
  for (Slice& slice : list.slices)
    if (SliceList* nested = slice.WriteNestedList()) UpdateAutoSlices(nested->WriteRecord());
}

}  // namespace Vireo

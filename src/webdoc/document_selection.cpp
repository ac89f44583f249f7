/*
 * Counts the selected slices of a kind, drops image maps that are gone from the selection, and
 * compares the two forms of a name. The counts share one loop, which looks up each selected ID and
 * applies the test it was given.
 */
#include "webdoc/document_selection.h"

#include "foundation/text/native_text.h"
#include "webdoc/image_doc_data.h"

using Vireo::Slice;

namespace {

size_t CountSelectedSlices(const CImageDocData& document, size_t limit, bool (*counts)(const Slice&)) {
  size_t count = 0;
  for (SliceID id : document.GetSelectedSlices()) {
    const Slice* slice = document.GetSliceLists().FindSlice(id);
    // IDs without a slice are skipped. The count is at least 1 when compared, so a limit of 0
    // never stops the loop.
    if (slice && counts(*slice) && ++count == limit) break;
  }
  return count;
}

}  // namespace

size_t CountSelectedAutoSlices(const CImageDocData& document, size_t limit) {
  return CountSelectedSlices(document, limit, [](const Slice& slice) { return slice.IsAutomatic(); });
}

size_t CountSelectedLayerSlices(const CImageDocData& document, size_t limit) {
  return CountSelectedSlices(document, limit,
                             [](const Slice& slice) { return slice.GetOrigin() == ESliceOrigin::kLayer; });
}

size_t CountSelectedSlicesOfType(const CImageDocData& document, size_t limit) {
  // The type is fixed: just slices of type kSet count.
  return CountSelectedSlices(document, limit, [](const Slice& slice) { return slice.GetType() == ESliceType::kSet; });
}

void PruneSelectedImageMaps(CImageDocData& document) {
  // Works on a copy and sets it as a whole.
  std::vector<ImageMapID> selection = document.GetSelectedImageMaps();
  std::erase_if(selection, [&](ImageMapID id) { return !document.HasHotSpot(id); });
  document.SetSelectedImageMaps(selection);
}

bool NativeNameDiffers(const NanoTrellis::UnicodeString& name, std::string_view native_name) {
  // The wide name is converted, so both are compared in the native encoding.
  return !native_name.empty() && WStringToNativeString(name.UTF16()) != native_name;
}

#include "document/recorded_slices.h"

#include <unordered_map>

#include "foundation/exceptions.h"
#include "webdoc/slices/slice_iterator.h"

using namespace Vireo;

namespace {

int32_t NameSlice(const Slice& slice) {
  const bool has_number = slice.IsAutomatic() && slice.GetSliceNumber() > 0;
  return has_number ? -slice.GetSliceNumber() : slice.GetSliceID().value;
}

}  // namespace

std::vector<int32_t> NameSlices(const std::vector<SliceID>& ids, const SliceList& slices) {
  std::vector<int32_t> names;
  for (SliceID id : ids)
    if (const Slice* slice = slices.FindSlice(id)) names.push_back(NameSlice(*slice));
  return names;
}

std::vector<SliceID> FindNamedSlices(const std::vector<int32_t>& names, const SliceList& slices) {
  std::unordered_map<int32_t, SliceID> ids;
  for (const Slice& slice : SliceIterator(slices, SliceDepth::kAll, SliceMask::kNotSets))
    ids.emplace(NameSlice(slice), slice.GetSliceID());
  std::vector<SliceID> found;
  for (int32_t name : names)
    if (const auto known = ids.find(name); known != ids.end()) found.push_back(known->second);
  return found;
}

void RequireSelectedSlices(const std::vector<SliceID>& slices) {
  if (slices.empty())
    NanoTrellis::ThrowOperationFailedText("$$$/Err/SaveOptimized/NoSelectedSlices=There are no selected slices.");
}

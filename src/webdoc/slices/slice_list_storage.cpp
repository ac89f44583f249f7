// The form of a slice list with named values.
#include "foundation/exceptions.h"
#include "webdoc/descriptor_taker.h"
#include "webdoc/slices/auto_slices.h"
#include "webdoc/slices/slice_iterator.h"
#include "webdoc/slices/slice_list.h"

using NanoTrellis::BaseException;

namespace Vireo {

namespace {

constexpr int kMaxDepth = 64;  // of lists in lists; pages have two or three

// The codes equal the values of EAutoSliceMethod, because WriteTableSettings casts the enum to
// int32_t before it looks up the name. A new or renumbered enumerator needs its row here.
constexpr EnumCode kMethodNames[] = {{0, "favorNeither"}, {1, "favorRowspan"}, {2, "favorColspan"}};
constexpr EnumCodeTable kMethods{"EAutoSliceMethod", kMethodNames};

void WriteTableSettings(const SliceListRecord& list, ValueDictionary& out) {
  // A root list's ID is kNullSlice, so nothing is written for it, and a list that is read keeps
  // that default when the key is missing.
  if (!list.IsRoot()) SetDescriptorInteger(out, "listID", list.list_id.value);
  SetDescriptorEnum(out, "autoSliceMethod", kMethods, int32_t(list.auto_slice_method));
  SetDescriptorBoolean(out, "percentWidthOn", list.percent_width_on);
  SetDescriptorInteger(out, "percentWidthValue", list.percent_width);
  SetDescriptorBoolean(out, "percentHeightOn", list.percent_height_on);
  SetDescriptorInteger(out, "percentHeightValue", list.percent_height);
  SetDescriptorInteger(out, "tableBorder", list.table_border);
  SetDescriptorInteger(out, "tablePadding", list.table_padding);
  SetDescriptorInteger(out, "tableSpacing", list.table_spacing);
  SetDescriptorString(out, "listName", list.list_name);
}

// Takes the same keys that WriteTableSettings sets. A key added there but not here would land
// among the preserved keys instead of in its field.
void TakeTableSettings(DescriptorTaker& keys, SliceListRecord& list) {
  keys.Take("listID", list.list_id.value);
  keys.Take("autoSliceMethod", list.auto_slice_method, kMethods);
  keys.Take("percentWidthOn", list.percent_width_on);
  keys.Take("percentWidthValue", list.percent_width);
  keys.Take("percentHeightOn", list.percent_height_on);
  keys.Take("percentHeightValue", list.percent_height);
  keys.Take("tableBorder", list.table_border);
  keys.Take("tablePadding", list.table_padding);
  keys.Take("tableSpacing", list.table_spacing);
  keys.Take("listName", list.list_name);
}

// One that can't be read is left out: the others must not be lost, here and in the document when it is stored again.
void ReadSlices(const ValueList& stored, const GRect& bounds, int depth, std::vector<Slice>& slices) {
  for (const Value& element : stored) {
    try {
      Slice slice = Slice::FromDescriptor(element.GetDictionary(), depth);
      // Empty bounds on either side say nothing about the place, so such a slice is kept. With a
      // list of 0 to 100 across, a slice from 200 to 250 is dropped, while one from 90 to 250
      // overlaps and stays.
      bool lies_outside = !bounds.IsEmpty() && !slice.GetBounds().IsEmpty() && !slice.GetBounds().Overlaps(bounds);
      if (!lies_outside) slices.push_back(slice);
    } catch (const BaseException&) {
    }
  }
}

}  // namespace

// The smallest version that loses nothing: ToDescriptor writes the table settings from
// kFullVersion on, so a setting that differs from its default calls for that version. A percentage
// whose switch is off doesn't count. A new table setting must be tested here as well, or it would
// be dropped whenever the lower version is chosen.
int32_t SliceList::GetRequiredVersion() const {
  const SliceListRecord& list = *record_;
  bool is_plain = list.IsRoot() && list.auto_slice_method == EAutoSliceMethod::kFavorNeither &&
                  !list.percent_width_on && !list.percent_height_on && list.table_border == 0 &&
                  list.table_padding == 0 && list.table_spacing == 0 && list.list_name.IsEmpty();
  if (!is_plain) return Slice::kFullVersion;
  // The test above sees this list's own settings alone; slices at any depth can still ask for the
  // full version, and one of them is enough.
  for (const Slice& slice : SliceIterator(*this, SliceDepth::kAll, SliceMask::kEvery))
    if (slice.GetRequiredVersion() == Slice::kFullVersion) return Slice::kFullVersion;
  return Slice::kVersionWithDescriptor;
}

ValueDictionary SliceList::ToDescriptor(int32_t version) const {
  // Starting from the preserved keys lets values that weren't understood on reading survive the
  // next storing.
  ValueDictionary out = record_->preserved_keys;
  SetDescriptorRect(out, "bounds", GetBounds());
  SetDescriptorString(out, "baseName", GetBaseName());
  if (version >= Slice::kFullVersion) WriteTableSettings(*record_, out);
  ValueList slices;
  for (const Slice& slice : GetSlices()) slices.Append(slice.ToDescriptor(version));
  SetDescriptorList(out, "slices", slices);
  return out;
}

// Replaces bounds and slices, hangs nested lists on their owners, and finally rebuilds what is
// derived. Names and settings are taken key by key, and what no Take has claimed is kept for
// ToDescriptor.
void SliceList::ReadDescriptor(const ValueDictionary& descriptor, int depth) {
  NanoTrellis::Require(depth < kMaxDepth);
  DescriptorTaker keys(descriptor);
  GRect bounds;
  // Depth and bounds are checked before the record is opened for writing, so a descriptor that
  // fails here leaves the list as it was.
  NanoTrellis::Require(keys.Take("bounds", bounds));

  SliceListRecord& list = record_.Write();
  list.bounds = bounds;
  keys.Take("baseName", list.base_name);
  if (SliceListsEnabled()) TakeTableSettings(keys, list);
  list.slices.clear();
  if (ValueList slices; keys.Take("slices", slices)) ReadSlices(slices, bounds, depth, list.slices);
  // An older form kept nested lists beside the slices. Without tables they stay among the preserved keys.
  if (ValueList nested_lists; SliceListsEnabled() && keys.Take("nestedSliceLists", nested_lists)) {
    for (const Value& element : nested_lists) {
      SliceList nested;
      // The greater depth makes the check at the top end a chain of lists that is nested too
      // deeply; that failure isn't caught here and ends the whole reading.
      nested.ReadDescriptor(element.GetDictionary(), depth + 1);
      // The nested list's own ID names the slice that owns it, so the slices must have been read
      // before. A nested list whose owner was left out is dropped.
      if (Slice* owner = WriteSlice(nested.GetListID())) owner->SetNestedSliceList(nested);
    }
  }
  // Must follow the last Take: a key taken later would count as unknown too and be stored a second
  // time from the preserved keys.
  list.preserved_keys = keys.GetRest();
  EnsureBaseSlice(list);
  Update();
}

}  // namespace Vireo

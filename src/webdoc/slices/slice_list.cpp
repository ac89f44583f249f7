/*
 * Implements the list of slices that can nest further lists through its tables and sets. Readers
 * go through the shared record, while changes call Write on it and then rebuild what is derived
 * from the slices: automatic slices, group index, cells and numbers. Update rebuilds all of these,
 * and the smaller refresh methods serve changes that move no edges. Pointers to slices don't
 * outlast a write, so methods look slices up again by ID or work on copies.
 */
#include "webdoc/slices/slice_list.h"

#include <algorithm>

#include "foundation/exceptions.h"
#include "foundation/null_check.h"
#include "foundation/regions/rect_fitting.h"
#include "foundation/text/number_format.h"
#include "foundation/text/string_key.h"
#include "webdoc/slices/auto_slices.h"
#include "webdoc/slices/slice_cells.h"
#include "webdoc/slices/slice_id_registry.h"
#include "webdoc/slices/slice_iterator.h"
#include "webdoc/slices/slice_numbers.h"

using NanoTrellis::UnicodeString;

namespace Vireo {

namespace {

// Puts a nested list's cells in the place of the cell that owns it, at any depth, so the result
// holds only cells without a list of their own.
void AddCells(const std::vector<Slice>& cells, std::vector<Slice>& all) {
  for (const Slice& cell : cells) {
    if (const SliceList* table = cell.FindNestedList())
      AddCells(table->GetCells(), all);
    else
      all.push_back(cell);
  }
}

// A set covers only what its members cover.
bool CoversTheSame(const Slice& a, const Slice& b) {
  const bool is_set = a.GetType() == ESliceType::kSet;
  return a.GetBounds() == b.GetBounds() && a.IsVisible() == b.IsVisible() &&
         is_set == (b.GetType() == ESliceType::kSet);
}

}  // namespace

SliceList::LiveRecord::LiveRecord() { RegisterSliceList(*this); }
// A copied record lives at an address of its own, so it must register as well; the destructor
// removes just that address.
SliceList::LiveRecord::LiveRecord(const LiveRecord& other) : SliceListRecord(other) { RegisterSliceList(*this); }
SliceList::LiveRecord::~LiveRecord() { UnregisterSliceList(*this); }

SliceList::SliceList() {
  SliceListRecord& record = record_.Write();
  record.base_name = NanoTrellis::LocalizeStringKey("$$$/SliceList/NoNameUserSlice=User");
  // The base slice has to exist before the group index and the cells are built from the slices.
  EnsureBaseSlice(record);
  RebuildGroupIndex(record);
  BuildCells(record);
}

std::vector<Slice> SliceList::GetAllCells() const {
  std::vector<Slice> all;
  AddCells(GetCells(), all);
  return all;
}

UnicodeString SliceList::GetTableName() const {
  if (record_->list_name.IsNotEmpty()) return record_->list_name;
  // Without a name of its own, a table is called by its number, padded to two digits: 3 fills the
  // placeholder as 03.
  return NanoTrellis::LocalizeStringKey({"$$$/SliceList/Table/BaseName=Table_^0",
                                         UnicodeString(NumberFormatter("%02u").FormatInteger(record_->table_number))});
}

const Slice* SliceList::FindSlice(SliceID id, SliceDepth depth) const {
  // The list's own slices are all tried before any nested list, so they win if an ID occurs twice.
  // Only kAll searches further; kSets finds no more than kOwn does. The pointer is valid only
  // until the record is next written.
  for (const Slice& slice : GetSlices())
    if (slice.GetSliceID() == id) return &slice;
  if (depth != SliceDepth::kAll) return nullptr;
  for (const Slice& slice : GetSlices())
    if (const SliceList* nested = slice.FindNestedList())
      if (const Slice* found = nested->FindSlice(id)) return found;
  return nullptr;
}

Slice SliceList::FindSliceOrFail(SliceID id, SliceDepth depth) const {
  const Slice* slice = FindSlice(id, depth);
  if (!slice) NanoTrellis::ThrowNullPointerException();
  return *slice;
}

// A set is counted as its members instead of itself, hence the minus one: three slices, one of
// them a set of four plain members, make 3 + 4 - 1 = 6. A table counts as one slice, and its
// contents are added only for kAll.
size_t SliceList::CountSlices(SliceDepth depth) const {
  size_t count = GetSlices().size();
  if (depth == SliceDepth::kOwn) return count;
  for (const Slice& slice : GetSlices()) {
    const SliceList* nested = slice.FindNestedList();
    if (!nested) continue;
    if (slice.GetType() == ESliceType::kSet)
      count += nested->CountSlices(depth) - 1;
    else if (depth == SliceDepth::kAll)
      count += nested->CountSlices(depth);
  }
  return count;
}

// Returns the ID of the list that holds the slice directly, not of the outermost one, or kNoSlice
// if it is found nowhere.
SliceID SliceList::GetParentListID(SliceID id) const {
  if (ContainsSlice(id, SliceDepth::kOwn)) return GetListID();
  for (const Slice& slice : GetSlices())
    if (const SliceList* nested = slice.FindNestedList())
      if (SliceID parent = nested->GetParentListID(id); parent != kNoSlice) return parent;
  return kNoSlice;
}

bool SliceList::IsTable(SliceID id) const {
  const Slice* slice = FindSlice(id);
  return slice && slice->GetType() == ESliceType::kTable;
}

bool SliceList::IsTableOrSet(SliceID id) const {
  const Slice* slice = FindSlice(id);
  return slice && (slice->GetType() == ESliceType::kTable || slice->GetType() == ESliceType::kSet);
}

// A nested slice is shown only if it and every owner above it are visible. An ID that isn't found
// counts as shown.
bool SliceList::IsSliceShown(SliceID id) const {
  if (const Slice* own = FindSlice(id, SliceDepth::kOwn)) return own->IsVisible();
  for (const Slice& owner : GetSlices())
    if (const SliceList* nested = owner.FindNestedList(); nested && nested->ContainsSlice(id))
      return owner.IsVisible() && nested->IsSliceShown(id);
  return true;
}

bool SliceList::IsSliceInGroup(SliceID id) const {
  const Slice* slice = FindSlice(id);
  if (!slice) return false;
  // A group with a single member doesn't count. The lookup uses this list's index even if the
  // slice was found in a nested one.
  const auto group = GetSliceIDs().find(slice->GetGroupID());
  return group != GetSliceIDs().end() && group->second.size() > 1;
}

// Counts the slices that a full walk yields before this one, owners ahead of their members. For an
// unknown ID that is the number of all slices.
size_t SliceList::GetSlicePosition(SliceID id) const {
  size_t position = 0;
  for (SliceIterator walk(*this, SliceDepth::kAll, SliceMask::kEvery);
       walk.Next() && walk.Current().GetSliceID() != id;)
    ++position;
  return position;
}

bool SliceList::IsSliceBefore(SliceID first, SliceID second) const {
  // A slice counts as before itself, and any slice found counts as before one that is missing,
  // whose position is past the end.
  return ContainsSlice(first) && GetSlicePosition(first) <= GetSlicePosition(second);
}

SliceID SliceList::GetFirstUserSliceID() const {
  // A sole slice is returned if visible, even when it is the null slice or automatic. With more
  // slices, the result is the one visible slice besides the null slice, provided it is neither
  // automatic nor the owner of a list; a second visible one gives kNoSlice.
  if (GetSlices().size() == 1) return GetSlices()[0].IsVisible() ? GetSlices()[0].GetSliceID() : kNoSlice;
  SliceID only = kNoSlice;
  for (const Slice& slice : GetSlices()) {
    if (slice.IsNull() || !slice.IsVisible()) continue;
    if (slice.IsAutomatic() || slice.FindNestedList() || only != kNoSlice) return kNoSlice;
    only = slice.GetSliceID();
  }
  return only;
}

Slice* SliceList::WriteSlice(SliceID id) {
  if (const Slice* found = FindSlice(id, SliceDepth::kOwn)) {
    size_t index = size_t(found - GetSlices().data());  // writing may move the slices
    return &record_.Write().slices[index];
  }
  // Checked first, so that an unknown ID doesn't open the record for writing. Below, each owner is
  // likewise searched read-only, and only the one that holds the slice is written.
  if (!FindSlice(id)) return nullptr;
  for (Slice& slice : record_.Write().slices)
    if (const SliceList* nested = slice.FindNestedList(); nested && nested->ContainsSlice(id))
      return slice.WriteNestedList()->WriteSlice(id);
  return nullptr;
}

void SliceList::AddSlice(const Slice& slice) {
  if (GetSlices().size() >= kMaxSlices) NanoTrellis::ThrowBadAlloc();
  std::vector<Slice>& slices = record_.Write().slices;
  slices.insert(slices.begin(), slice);
  Update();
}

// An automatic slice that a user cares about gets settings of its own.
void SliceList::PromoteSlice(Slice& slice) {
  // The null slice gets a new ID here, so callers must read the ID again afterwards and call
  // EnsureBaseSlice to put a base slice back.
  if (slice.IsNull()) slice.SetSliceID(NewSliceID());
  slice.SetGroupID(NewSliceGroupID());
  slice.SetOrigin(ESliceOrigin::kUser);
}

// Stores a slice under its ID, here or in a nested list, and returns it as stored. The result can
// differ from the argument: an automatic slice is promoted to a user slice, with a new group and,
// for the null slice, a new ID. Equal or unknown slices are returned as they came.
Slice SliceList::UpdateSlice(const Slice& slice) {
  SliceID id = slice.GetSliceID();
  if (Slice* own = ContainsSlice(id, SliceDepth::kOwn) ? WriteSlice(id) : nullptr) {
    if (*own == slice) return slice;
    // The old value is kept to tell whether the slice was automatic and whether its coverage
    // changed.
    Slice old = std::exchange(*own, slice);
    if (old.IsAutomatic()) PromoteSlice(*own);
    id = own->GetSliceID();
    EnsureBaseSlice(record_.Write());
    // Automatic slices need recomputing only if bounds, visibility or being a set changed;
    // otherwise groups and cells are enough.
    CoversTheSame(old, slice) ? RefreshGroupsAndCells() : Update();
    return FindSliceOrFail(id, SliceDepth::kOwn);
  }
  if (!ContainsSlice(id)) return slice;
  // This must be a copy taken before the nested update, which overwrites the stored slice.
  const Slice old = FindSliceOrFail(id);
  Slice stored = slice;
  for (Slice& owner : record_.Write().slices)
    if (const SliceList* nested = owner.FindNestedList(); nested && nested->ContainsSlice(id)) {
      stored = owner.WriteNestedList()->UpdateSlice(slice);
      break;
    }
  // The automatic members of a set cover nothing until they become the user's.
  const bool appears = old.IsAutomatic() && !stored.IsAutomatic() && !IsTable(GetParentListID(id));
  CoversTheSame(old, slice) && !appears ? RefreshGroupsAndCells() : Update();
  return stored;
}

// Replaces IDs in the caller's vector where promotion changed them. Unknown slices and those not
// automatic are skipped, and the derived data is rebuilt once at the end rather than for each
// slice.
bool SliceList::PromoteAutoSlices(std::vector<SliceID>& ids) {
  bool promoted = false;
  for (SliceID& id : ids) {
    if (const Slice* found = FindSlice(id); !found || !found->IsAutomatic()) continue;
    Slice& slice = *WriteSlice(id);
    PromoteSlice(slice);
    id = slice.GetSliceID();
    promoted = true;
  }
  if (!promoted) return false;
  EnsureBaseSlice(record_.Write());
  Update();
  return true;
}

// The list's own ID replaces this whole list; any other ID must name a slice here or deeper, whose
// nested list is replaced. Nothing derived in this list is rebuilt here.
void SliceList::SetNestedList(SliceID owner, const SliceList& list) {
  if (owner == GetListID())
    *this = list;
  else
    ThrowIfNull(WriteSlice(owner))->SetNestedSliceList(list);
}

void SliceList::Offset(GPoint offset) {
  SliceListRecord& record = record_.Write();
  record.bounds = MovedWithinRange(record.bounds, offset);
  // The null slice takes the list's new bounds. User slices and owners of lists move by the
  // offset; other slices aren't moved here, and Update then recomputes the automatic ones.
  for (Slice& slice : record.slices) {
    if (slice.IsNull())
      slice.SetBounds(record.bounds);
    else if (slice.GetOrigin() == ESliceOrigin::kUser || slice.FindNestedList())
      slice.Offset(offset);
  }
  Update();
}

// Overwrites the stored slice as it is, without promotion or rebuilding; an unknown ID changes
// nothing.
void SliceList::ReplaceSliceAnywhere(const Slice& slice) {
  if (Slice* stored = WriteSlice(slice.GetSliceID())) *stored = slice;
}

// With `update` false the group index and cells stay as they were, so several removals can share
// one later Update. An ID that isn't among the list's own slices is ignored.
void SliceList::RemoveSlice(SliceID id, bool update) {
  if (!ContainsSlice(id, SliceDepth::kOwn)) return;
  std::erase_if(record_.Write().slices, [=](const Slice& slice) { return slice.GetSliceID() == id; });
  if (update) Update();
}

void SliceList::RemoveSliceAnywhere(SliceID id, bool update) {
  if (ContainsSlice(id, SliceDepth::kOwn)) return RemoveSlice(id, update);
  if (!ContainsSlice(id)) NanoTrellis::ThrowNullPointerException();
  // The inner list is brought up to date first, then this one, whose cells include the owner.
  for (Slice& owner : record_.Write().slices)
    if (const SliceList* nested = owner.FindNestedList(); nested && nested->ContainsSlice(id))
      owner.WriteNestedList()->RemoveSliceAnywhere(id, update);
  if (update) Update();
}

void SliceList::Clear() {
  record_.Write().slices.clear();
  // The base slice must be back before Update works on the list.
  EnsureBaseSlice(record_.Write());
  Update();
}

void SliceList::SetBounds(const GRect& bounds) {
  if (bounds == GetBounds()) return;
  SliceListRecord& record = record_.Write();
  record.bounds = bounds;
  // The null slice spans the whole list, so it is resized along with it. Other slices keep their
  // bounds, and their cells are clipped to the list.
  for (Slice& slice : record.slices)
    if (slice.IsNull()) slice.SetBounds(bounds);
  Update();
}

void SliceList::SetBaseName(const UnicodeString& name) {
  if (name == GetBaseName()) return;
  record_.Write().base_name = name;
  // Nested lists carry the base name too. Cells are made from the slices, so they are rebuilt
  // afterwards, but no edge has moved and the automatic slices can stay.
  for (Slice& slice : record_.Write().slices)
    if (SliceList* nested = slice.WriteNestedList()) nested->SetBaseName(name);
  RefreshCells();
}

void SliceList::SetListID(SliceID id) {
  if (id != GetListID()) record_.Write().list_id = id;
}

void SliceList::SetAutoSliceMethod(EAutoSliceMethod method) {
  record_.Write().auto_slice_method = method;
  Update();
}

void SliceList::Update() {
  // Comes first, because the group index and the cells are built from the slices that this
  // changes.
  UpdateAutoSlices(record_.Write());
  RefreshGroupsAndCells();
}

void SliceList::RefreshGroupsAndCells() {
  RebuildGroupIndex(record_.Write());
  RefreshCells();
}

void SliceList::RefreshCells() {
  BuildCells(record_.Write());
  NumberSlices(record_.Write());
}

// Lists that share one record are equal at once. Otherwise settings and slices are compared, the
// slices in order; the table number and the cells are left out. With `ignore_automatic_ids` the
// slice comparison is told to overlook the IDs of automatic slices.
bool SliceList::IsEqual(const SliceList& other, bool ignore_automatic_ids) const {
  if (record_.SharesBodyWith(other.record_)) return true;
  auto compared = [](const SliceListRecord& l) {
    return std::tie(l.base_name, l.list_id, l.bounds, l.auto_slice_method, l.percent_width_on, l.percent_width,
                    l.percent_height_on, l.percent_height, l.table_border, l.table_padding, l.table_spacing,
                    l.list_name);
  };
  return compared(*record_) == compared(*other.record_) &&
         std::ranges::equal(GetSlices(), other.GetSlices(),
                            [=](const Slice& a, const Slice& b) { return a.IsEqual(b, ignore_automatic_ids); });
}

}  // namespace Vireo

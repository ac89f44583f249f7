/*
 * Holds the parts of a slice that do more than read or set one field. Setters get their record
 * from Write(), and several compare first, so that an unchanged value doesn't end the sharing
 * between copies. A nested list carries the ID and bounds of its slice, so changes to these, and
 * moves, are passed on to it. A switch for the whole process decides whether SetType may make a
 * table.
 */
#include "webdoc/slices/slice.h"

#include <atomic>
#include <string>

#include "foundation/exceptions.h"
#include "foundation/regions/rect_fitting.h"
#include "foundation/rounding.h"
#include "webdoc/slices/slice_list.h"
#include "webdoc/slices/slice_name_helper.h"

using NanoTrellis::UnicodeString;

namespace {

std::atomic<bool> slice_lists_enabled = true;

// SetType gives and takes nested lists by this test, and FindNestedList shows them by it.
bool HasList(ESliceType type) { return type == ESliceType::kTable || type == ESliceType::kSet; }

// Pages of every origin meet here: CR LF and LF become CR.
UnicodeString NormalizeCellTextLineBreaks(const UnicodeString& text) {
  // Searching bytes is enough: in UTF-8 neither CR nor LF occurs inside a longer character.
  const std::string& bytes = text.UTF8();
  if (bytes.find('\n') == std::string::npos) return text;
  std::string result;
  // The text a, CR LF, b, LF, c becomes a, CR, b, CR, c: an LF after a CR is dropped, any other
  // turns into CR. The test for 0 guards the look at the byte before.
  for (size_t i = 0; i < bytes.size(); ++i) {
    if (bytes[i] != '\n')
      result += bytes[i];
    else if (i == 0 || bytes[i - 1] != '\r')
      result += '\r';
  }
  return UnicodeString(result);
}

// Compares contents when both lists exist; otherwise they are the same only if both are missing.
bool SameNestedLists(const Vireo::SliceList* a, const Vireo::SliceList* b) { return a && b ? *a == *b : a == b; }

}  // namespace

bool SliceListsEnabled() { return slice_lists_enabled; }
void SetSliceListsEnabled(bool enabled) { slice_lists_enabled = enabled; }

namespace Vireo {

// These members are defined here, even the defaulted ones, because the unique_ptr needs the
// complete SliceList, which the header only declares.
NestedSliceList::NestedSliceList() = default;
NestedSliceList::NestedSliceList(const SliceList& list) : list_(std::make_unique<SliceList>(list)) {}
NestedSliceList::NestedSliceList(const NestedSliceList& other)
    : list_(other.list_ ? std::make_unique<SliceList>(*other.list_) : nullptr) {}
NestedSliceList::NestedSliceList(NestedSliceList&& other) noexcept = default;
// The parameter already is a copy or has taken over the list, so one operator serves both kinds of
// assignment, and assigning an object to itself does no harm.
NestedSliceList& NestedSliceList::operator=(NestedSliceList other) noexcept {
  list_ = std::move(other.list_);
  return *this;
}
NestedSliceList::~NestedSliceList() = default;

Slice::Slice(SliceID id, SliceGroupID group, ESliceType type, const GRect& bounds) {
  SliceRecord& record = record_.Write();
  record.id = id;
  record.group = group;
  record.type = type;
  record.bounds = bounds;
}

UnicodeString Slice::GetName(const SliceNameHelper& names) const {
  if (GetSliceID() == kNoSlice) return {};
  return HasName() ? record_->name : names.GetDefaultSliceName(*this);
}

const SliceList* Slice::FindNestedList() const { return HasList(GetType()) ? record_->nested.Get() : nullptr; }

const SliceList& Slice::GetNestedSliceList() const {
  NanoTrellis::Require(record_->nested.Get());
  return *record_->nested.Get();
}

// Asking FindNestedList first avoids a needless Write for slices without a list. The pointer is
// then taken from the written record, since the list seen before may belong to a record that other
// copies share.
SliceList* Slice::WriteNestedList() { return FindNestedList() ? record_.Write().nested.Get() : nullptr; }

void Slice::SetSliceID(SliceID id) {
  if (id == GetSliceID()) return;
  SliceRecord& record = record_.Write();
  record.id = id;
  if (SliceList* nested = record.nested.Get()) nested->SetListID(id);
}

void Slice::SetBounds(const GRect& bounds) {
  if (bounds == GetBounds()) return;
  SliceRecord& record = record_.Write();
  record.bounds = bounds;
  if (SliceList* nested = record.nested.Get()) nested->SetBounds(bounds);
}

void Slice::Offset(GPoint offset) {
  SliceRecord& record = record_.Write();
  record.bounds = MovedWithinRange(record.bounds, offset);
  if (SliceList* nested = record.nested.Get()) nested->Offset(offset);
}

// The outsets are four distances kept in a rectangle, not an area. Left 1, top 2, right 3 and
// bottom 4 turn a rectangle from 10 to 20 both ways into 9 to 23 across and 8 to 24 down.
GRect Slice::AddOutsets(const GRect& rect) const {
  if (rect.IsEmpty()) return rect;
  const GRect& by = GetOutsets();
  return GrownBy(rect, by.Origin(), {by.right, by.bottom});
}

void Slice::SetOrigin(ESliceOrigin origin) {
  SliceRecord& record = record_.Write();
  record.origin = origin;
  if (origin != ESliceOrigin::kLayer) record.associated_layer = kNoLayer;
}

void Slice::SetAssociatedLayer(LayerID layer) {
  SliceRecord& record = record_.Write();
  record.origin = ESliceOrigin::kLayer;
  record.associated_layer = layer;
}

void Slice::SetType(ESliceType type) {
  if (type == GetType()) return;
  SliceRecord& record = record_.Write();
  // Returns before the nested list is touched: one that is there stays in the record, though
  // FindNestedList doesn't show it for an image.
  if (type == ESliceType::kTable && !SliceListsEnabled()) {
    record.type = ESliceType::kImage;
    record.was_table = true;
    return;
  }
  record.type = type;
  // A change between table and set keeps the list. A slice that had none gets an empty one with
  // its own ID and bounds.
  if (!HasList(type))
    record.nested = {};
  else if (!record.nested.Get())
    SetNestedSliceList(SliceList());
}

void Slice::SetNestedSliceList(const SliceList& list) {
  SliceRecord& record = record_.Write();
  // The copy is made before the old list is released, so `list` may be this slice's own nested
  // list.
  record.nested = NestedSliceList(list);
  record.nested.Get()->SetListID(record.id);
  record.nested.Get()->SetBounds(record.bounds);
}

void Slice::SetCellText(const UnicodeString& text) { record_.Write().cell_text = NormalizeCellTextLineBreaks(text); }

void Slice::SetPercentWidth(bool on, int32_t percent) {
  SliceRecord& record = record_.Write();
  record.percent_width_on = on;
  record.percent_width = percent;
}

void Slice::SetPercentHeight(bool on, int32_t percent) {
  SliceRecord& record = record_.Write();
  record.percent_height_on = on;
  record.percent_height = percent;
}

// Lists number their slices after every edit, mostly with the numbers they had: those go on sharing their record.
void Slice::SetSliceNumber(int32_t number) {
  if (number != GetSliceNumber()) record_.Write().number = number;
}

void Slice::SetBaseName(const UnicodeString& name) {
  if (name != GetBaseName()) record_.Write().base_name = name;
}

bool Slice::IsEqual(const Slice& other, bool ignore_automatic_ids) const {
  if (record_.SharesBodyWith(other.record_)) return true;
  // A new field of SliceRecord takes part in the comparison only once it is listed here. The ID,
  // layer, colour and nested list are left out because they are compared under conditions below.
  auto compared = [](const SliceRecord& s) {
    return std::tie(s.group, s.origin, s.name, s.type, s.bounds, s.url, s.target, s.message, s.alt_tag,
                    s.cell_text_is_html, s.cell_text, s.horz_align, s.vert_align, s.outsets, s.auto_snap, s.visible,
                    s.lock, s.percent_width_on, s.percent_width, s.percent_height_on, s.percent_height, s.was_table,
                    s.bg_color_type);
  };
  const SliceRecord &a = *record_, &b = *other.record_;
  // Testing this slice alone is enough: the origin is among the compared fields, so an automatic
  // slice can't equal one that isn't.
  bool compare_ids = !(ignore_automatic_ids && IsAutomatic());
  // The layer and the background colour count just where they have a meaning. Two slices of type
  // kNone with different colours are equal, for example.
  return (!compare_ids || a.id == b.id) && compared(a) == compared(b) &&
         (a.origin != ESliceOrigin::kLayer || a.associated_layer == b.associated_layer) &&
         (a.bg_color_type != ESliceBGColorType::kColor || a.bg_color == b.bg_color) &&
         SameNestedLists(a.nested.Get(), b.nested.Get());
}

}  // namespace Vireo

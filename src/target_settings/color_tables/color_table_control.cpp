/*
 * Keeps a user's locks and shifts and translates between shown colours and the palette's own.
 * Locks are stored under the palette's own colour, while callers name the shown one, so Lock,
 * Unlock and IsLocked go through the shift entries to find the sources. A lock therefore has to be
 * changed before the shift that leads to it is removed or redirected. Reading goes straight to the
 * shared body, and changes go through `body_.Write()`.
 */
#include "target_settings/color_tables/color_table_control.h"

#include <algorithm>

#include "foundation/values/descriptor.h"
#include "target_settings/settings_format.h"

namespace {

bool Contains(const auto& list, const auto& element) { return std::ranges::find(list, element) != list.end(); }

void AppendIfAbsent(auto& list, const auto& element) {
  if (!Contains(list, element)) list.push_back(element);
}

// One removal is enough for a list that was filled through AppendIfAbsent.
void RemoveFirst(std::vector<NativeQuad>& colors, NativeQuad color) {
  if (auto found = std::ranges::find(colors, color); found != colors.end()) colors.erase(found);
}

bool IsTransparentShift(const ShiftEntry& entry) { return entry.remap_color.alpha == 0; }

}  // namespace

// With A locked and shifted to B, both A and B count as locked.
bool ColorTableControl::IsLocked(NativeQuad color) const {
  return Contains(GetLockedColors(), color) || std::ranges::any_of(GetShiftEntries(), [&](const ShiftEntry& entry) {
           return entry.remap_color == color && Contains(GetLockedColors(), entry.range_start);
         });
}

// With A and B both shifted to C, locking C stores A and B but not C, even if the palette holds C
// as well. A caller that wants C itself locked has to call again once nothing is shifted to it.
void ColorTableControl::Lock(NativeQuad color) {
  Body& body = body_.Write();
  bool is_shifted = false;
  for (const ShiftEntry& entry : body.shift_entries)
    if (entry.remap_color == color) {
      AppendIfAbsent(body.locked_colors, entry.range_start);
      is_shifted = true;
    }
  if (!is_shifted) AppendIfAbsent(body.locked_colors, color);
}

// Reaches further than Lock: besides the sources it also removes a lock stored under the colour
// itself.
void ColorTableControl::Unlock(NativeQuad color) {
  Body& body = body_.Write();
  for (const ShiftEntry& entry : body.shift_entries)
    if (entry.remap_color == color) RemoveFirst(body.locked_colors, entry.range_start);
  RemoveFirst(body.locked_colors, color);
}

// Asking first keeps a body shared with other copies when there is nothing to clear.
void ColorTableControl::ClearLockedColors() {
  if (!GetLockedColors().empty()) body_.Write().locked_colors.clear();
}

// Replacing an entry moves it to the end of the list. That can change which source GetShiftSource
// finds first, and it counts in comparisons.
void ColorTableControl::AddShiftEntry(const ShiftEntry& entry) {
  RemoveShiftEntry(entry.range_start);
  body_.Write().shift_entries.push_back(entry);
}

// Entries are told apart by `range_start` alone; `range_end` plays no part.
void ColorTableControl::RemoveShiftEntry(NativeQuad range_start) {
  std::vector<ShiftEntry>& entries = body_.Write().shift_entries;
  auto found = std::ranges::find(entries, range_start, &ShiftEntry::range_start);
  if (found != entries.end()) entries.erase(found);
}

void ColorTableControl::RemoveShiftsTo(NativeQuad remap_color) {
  std::erase_if(body_.Write().shift_entries, [&](const ShiftEntry& entry) { return entry.remap_color == remap_color; });
}

// Sources and places in the list stay. This keeps shifts one step long: when B, the target of A,
// is shifted on to C, the entry becomes A to C and no chain arises.
void ColorTableControl::ReplaceRemapColor(NativeQuad before, NativeQuad after) {
  for (ShiftEntry& entry : body_.Write().shift_entries)
    if (entry.remap_color == before) entry.remap_color = after;
}

void ColorTableControl::ClearShiftEntries() {
  if (!GetShiftEntries().empty()) body_.Write().shift_entries.clear();
}

// Takes the list as it is, so the caller has to see to it that no source occurs twice.
void ColorTableControl::SetShiftEntries(std::vector<ShiftEntry> entries) {
  body_.Write().shift_entries = std::move(entries);
}

std::optional<NativeQuad> ColorTableControl::GetShiftSource(NativeQuad remap_color) const {
  auto found = std::ranges::find(GetShiftEntries(), remap_color, &ShiftEntry::remap_color);
  if (found == GetShiftEntries().end()) return {};
  return found->range_start;
}

bool ColorTableControl::HasTransparentShift() const {
  return std::ranges::any_of(GetShiftEntries(), IsTransparentShift);
}

// Shifts are judged by their source only; the target needn't be in the table. They have to be
// filtered before the locks, because IsLocked looks through them: a locked X that the table lacks,
// shifted to A, would otherwise pass its lock on to A.
void ColorTableControl::RestrictToColorTable(const ColorTable& table) {
  std::vector<ShiftEntry> entries;
  for (const ShiftEntry& entry : GetShiftEntries())
    if (Contains(table.GetColors(), entry.range_start)) AppendIfAbsent(entries, entry);
  SetShiftEntries(std::move(entries));

  // Built apart from the stored list, which IsLocked still reads during the loop. The result
  // follows the table's order.
  std::vector<NativeQuad> locked;
  for (NativeQuad color : table.GetColors())
    if (IsLocked(color)) AppendIfAbsent(locked, color);
  body_.Write().locked_colors = std::move(locked);
}

// Starts the memory anew each time, so a second call without RestoreTransparentShifts in between
// loses what the first one remembered. Only the target is kept, not the source, which works
// because the target has the source's red, green and blue. The locks go too; restoring sets them
// again.
void ColorTableControl::SuspendTransparentShifts() {
  Body& body = body_.Write();
  body.suspended_colors.clear();
  for (const ShiftEntry& entry : body.shift_entries)
    if (IsTransparentShift(entry)) {
      body.suspended_colors.push_back(entry.remap_color);
      RemoveFirst(body.locked_colors, entry.range_start);
    }
  std::erase_if(body.shift_entries, IsTransparentShift);
}

// The colour itself is what a shift to transparent leaves of it, made opaque.
void ColorTableControl::RestoreTransparentShifts() {
  if (body_->suspended_colors.empty()) return;
  // The exchange empties the memory and gives the loop a vector of its own, while AddShiftEntry
  // and Lock change the body.
  for (NativeQuad transparent : std::exchange(body_.Write().suspended_colors, {})) {
    NativeQuad opaque = transparent;
    opaque.alpha = 255;
    // A remembered (255, 0, 0, 0) gives a shift from (255, 0, 0, 255) to it. If another colour has
    // been shifted to the opaque one meanwhile, the remembered shift is dropped.
    if (!IsRemapTarget(opaque)) {
      AddShiftEntry(opaque, transparent);
      // Has to follow AddShiftEntry: only through the new entry does this lock the opaque source
      // instead of the transparent colour.
      Lock(transparent);
    }
  }
}

// Both lists keep their order, since GetShiftSource and the comparison depend on it.
ValueDictionary ColorTableControl::ToDescriptor() const {
  ValueList locked;
  for (NativeQuad color : GetLockedColors()) locked.Append(ColorToDescriptor(color));
  ValueList shifts;
  for (const ShiftEntry& entry : GetShiftEntries()) {
    ValueDictionary shift = NewDescriptor("ShiftEntry");
    SetDescriptorObject(shift, "rangeStart", ColorToDescriptor(entry.range_start));
    SetDescriptorObject(shift, "rangeEnd", ColorToDescriptor(entry.range_end));
    SetDescriptorObject(shift, "remapColor", ColorToDescriptor(entry.remap_color));
    shifts.Append(shift);
  }
  ValueDictionary descriptor = NewDescriptor("ColorTableControl");
  SetDescriptorList(descriptor, "lockedColors", locked);
  SetDescriptorList(descriptor, "shiftEntries", shifts);
  return descriptor;
}

// Fills the lists directly instead of through Lock and AddShiftEntry, so that they come back just
// as they were written.
ColorTableControl ColorTableControl::FromDescriptor(const ValueDictionary& descriptor) {
  ColorTableControl control;
  Body& body = control.body_.Write();
  for (const Value& color : GetDescriptorList(descriptor, "lockedColors"))
    body.locked_colors.push_back(ColorFromDescriptor(color.GetDictionary()));
  for (const Value& shift : GetDescriptorList(descriptor, "shiftEntries")) {
    auto color = [&](const char* key) { return ColorFromDescriptor(GetDescriptorObject(shift.GetDictionary(), key)); };
    body.shift_entries.push_back({color("rangeStart"), color("rangeEnd"), color("remapColor")});
  }
  return control;
}

// Read relies on this layout: a count and the locked colours, then a count and three colours for
// each shift, in the order start, end, target.
void ColorTableControl::Write(SWriteStream& stream) const {
  stream.WriteCount(GetLockedColors().size());
  for (NativeQuad color : GetLockedColors()) WriteColor(stream, color);
  stream.WriteCount(GetShiftEntries().size());
  for (const ShiftEntry& entry : GetShiftEntries())
    for (NativeQuad color : {entry.range_start, entry.range_end, entry.remap_color}) WriteColor(stream, color);
}

ColorTableControl ColorTableControl::Read(SReadStream& stream) {
  constexpr uint32_t kColorSize = 4;
  ColorTableControl control;
  Body& body = control.body_.Write();
  body.locked_colors.resize(stream.ReadCount(kColorSize));
  for (NativeQuad& color : body.locked_colors) color = ReadColor(stream);
  // The argument is the size of one element: 3 * 4 = 12 for the three colours of a shift.
  body.shift_entries.resize(stream.ReadCount(3 * kColorSize));
  for (ShiftEntry& entry : body.shift_entries)
    for (NativeQuad* color : {&entry.range_start, &entry.range_end, &entry.remap_color}) *color = ReadColor(stream);
  return control;
}

// Locks decide first, then shifts. Order within the lists matters, so the same edits made in
// another order can compare as different.
std::strong_ordering operator<=>(const ColorTableControl& a, const ColorTableControl& b) {
  if (a.body_.SharesBodyWith(b.body_)) return std::strong_ordering::equal;
  if (auto order = a.GetLockedColors() <=> b.GetLockedColors(); order != 0) return order;
  return a.GetShiftEntries() <=> b.GetShiftEntries();
}

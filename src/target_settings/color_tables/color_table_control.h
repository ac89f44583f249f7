#pragma once

#include <compare>
#include <optional>
#include <span>
#include <vector>

#include "foundation/shared_handle.h"
#include "foundation/values/native_quad.h"
#include "foundation/values/value.h"
#include "target_settings/color_tables/color_table.h"

// Colours from one bound to the other become `remap_color`; with alpha 0 they become transparent.
struct ShiftEntry {
  NativeQuad range_start;
  NativeQuad range_end;
  NativeQuad remap_color;

  friend auto operator<=>(const ShiftEntry&, const ShiftEntry&) = default;
};

// What the user changed in a palette, kept apart from it so that it can be applied again to every palette that is made
// anew: colours that must stay, and colours that become others. Copies share one body until one of them changes.
class ColorTableControl {
 public:
  const std::vector<NativeQuad>& GetLockedColors() const { return body_->locked_colors; }
  const std::vector<ShiftEntry>& GetShiftEntries() const { return body_->shift_entries; }

  // Colours are meant as the palette shows them: to lock what a colour was shifted to locks the colour itself.
  bool IsLocked(NativeQuad color) const;
  void Lock(NativeQuad color);
  void Unlock(NativeQuad color);
  void ClearLockedColors();

  // A colour has one shift at most; a new one takes the place of the old.
  void AddShiftEntry(const ShiftEntry& entry);
  void AddShiftEntry(NativeQuad from, NativeQuad to) { AddShiftEntry({from, from, to}); }
  void RemoveShiftEntry(NativeQuad range_start);
  void RemoveShiftsTo(NativeQuad remap_color);
  void ReplaceRemapColor(NativeQuad before, NativeQuad after);
  void ClearShiftEntries();
  void SetShiftEntries(std::vector<ShiftEntry> entries);

  bool IsRemapTarget(NativeQuad color) const { return GetShiftSource(color).has_value(); }
  std::optional<NativeQuad> GetShiftSource(NativeQuad remap_color) const;  // of the first shift to that colour
  bool HasTransparentShift() const;

  // Forgets what concerns colours that the table doesn't hold.
  void RestrictToColorTable(const ColorTable& table);

  // Shifts to transparent are taken out while a picture has no transparency, and remembered for when it has again.
  // What is remembered is neither compared nor stored.
  void SuspendTransparentShifts();
  void RestoreTransparentShifts();

  ValueDictionary ToDescriptor() const;
  static ColorTableControl FromDescriptor(const ValueDictionary& descriptor);
  void Write(SWriteStream& stream) const;
  static ColorTableControl Read(SReadStream& stream);

  friend bool operator==(const ColorTableControl& a, const ColorTableControl& b) { return (a <=> b) == 0; }
  friend std::strong_ordering operator<=>(const ColorTableControl& a, const ColorTableControl& b);

 private:
  struct Body {
    std::vector<NativeQuad> locked_colors;
    std::vector<ShiftEntry> shift_entries;
    std::vector<NativeQuad> suspended_colors;  // what the shifts to transparent became, alpha 0
  };

  SharedHandle<Body> body_;
};

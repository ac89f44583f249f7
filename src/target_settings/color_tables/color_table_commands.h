#pragma once

#include <span>

#include "target_settings/color_tables/color_table.h"
#include "target_settings/color_tables/color_table_control.h"

// What the user's commands make of the edits of a palette. Colours are meant as the palette shows them, alpha included:
// one that is mapped to transparent keeps its red, green and blue. `base` is the palette before any shift; edits of
// colours that it doesn't hold are forgotten. A colour that gets a shift is also locked, so that it outlasts a new
// palette.

// Each takes back what it does when that holds for all of the colours already.
ColorTableControl ToggleLocks(ColorTableControl control, const ColorTable& base, std::span<const NativeQuad> colors);
ColorTableControl ToggleWebShifts(ColorTableControl control, const ColorTable& base,
                                  std::span<const NativeQuad> colors);
ColorTableControl ToggleTransparentMappings(ColorTableControl control, const ColorTable& base,
                                            std::span<const NativeQuad> colors);

// Shows one colour in place of another. To give a colour its source again ends its shift.
ColorTableControl ShiftToColor(ColorTableControl control, const ColorTable& base, NativeQuad shown, NativeQuad wanted);

enum class ShiftKind { kToTransparent, kToColor };
bool HasShifts(const ColorTableControl& control, ShiftKind kind);
ColorTableControl RemoveShifts(ColorTableControl control, ShiftKind kind);  // and their locks

// The colour comes first; a full table loses its last one.
ColorTable PrependColor(const ColorTable& table, NativeQuad color);

struct CustomPalette {
  ColorTable table;
  ColorTableControl control;
};
// The palette without all that these edits, and the web shift, show as one of the colours, and without their edits.
// White and black fill it up to the two colours that it must have.
CustomPalette RemoveColors(ColorTableControl control, const ColorTable& base, int web_shift_percent,
                           std::span<const NativeQuad> colors);

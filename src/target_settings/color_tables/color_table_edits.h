#pragma once

#include "foundation/values/native_quad.h"
#include "target_settings/color_tables/color_table.h"

// Changes of a table's entries. A table that changed doesn't count as exact any more.

// The index of the colour, which is added when the table doesn't hold it or may hold it twice. A full table takes
// nothing and answers 0.
int AddColorIfAbsent(NativeQuad color, ColorTable& table, bool allow_duplicate = false);
void RemoveColorAt(int index, ColorTable& table);  // nothing happens when there is no such entry

// Cuts equal colours at the end down to one, or to none when the table holds the colour before them.
void TrimRepeatedLastColors(ColorTable& table);

// Leaves as many entries as `wanted` has, in their order: first of all those that are nearest to a wanted colour.
void RestrictToColors(const ColorTable& wanted, ColorTable& table);

// The orders in which the palette can be shown; weights are gone afterwards.
void SortColorTableByHue(ColorTable& table);         // transparent colours last
void SortColorTableByLuminance(ColorTable& table);   // from dark to light, transparent colours last
void SortColorTableByPopularity(ColorTable& table);  // the largest weight first

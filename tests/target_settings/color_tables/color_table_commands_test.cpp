/*
 * Checks the commands that toggle locks and shifts, replace a colour, and delete or prepend
 * entries of a palette. Edits() builds a control from locks and shift entries, so a whole result
 * can be compared with a whole expectation. The shared constants are const and serve as input in
 * one row and as the expected result in another. Colours are handed to the commands as they look
 * after their shifts, while locks and shifts are recorded under the colour of the base table.
 */
#include "target_settings/color_tables/color_table_commands.h"

#include <gtest/gtest.h>

namespace {

using Colors = std::vector<NativeQuad>;

constexpr NativeQuad Opaque(uint32_t rgb) { return NativeQuad::FromNumber(0xFF000000 | rgb); }
// Keeps red, green and blue and sets alpha to zero, which is the form a shift to transparent
// takes.
constexpr NativeQuad Clear(NativeQuad color) { return NativeQuad::FromNumber(color.ToNumber() & 0xFFFFFF); }

constexpr NativeQuad kRust = Opaque(0xC83010), kWebRust = Opaque(0xCC3300), kSky = Opaque(0x6090F0),
                     kWebSky = Opaque(0x6699FF), kBlack = Opaque(0), kWhite = Opaque(0xFFFFFF), kHole = {};
const ColorTable kBase = {kRust, kSky, kBlack, kHole};

ColorTableControl Edits(const Colors& locked, const std::vector<std::pair<NativeQuad, NativeQuad>>& shifts = {}) {
  ColorTableControl control;
  for (NativeQuad color : locked) control.Lock(color);
  for (const auto& [from, to] : shifts) control.AddShiftEntry(from, to);
  return control;
}

// Both lock the source as well, because a shift made by a command locks the colour that it starts
// from.
const ColorTableControl kRustShifted = Edits({kRust}, {{kRust, kWebRust}});
const ColorTableControl kRustMapped = Edits({kRust}, {{kRust, Clear(kRust)}});

// A toggle switches off only when all the chosen colours are already on; otherwise it switches on
// the rest. With rust locked and rust and sky chosen, both end up locked, and a second toggle
// frees both. Black is a web colour already, so shifting it to the web leaves no entry.
TEST(ColorTableCommands, Toggles) {
  const struct {
    decltype(&ToggleLocks) command;
    ColorTableControl before;
    Colors colors;
    ColorTableControl after;
  } kCases[] = {
      {ToggleLocks, Edits({kRust}), {kRust, kSky}, Edits({kRust, kSky})},
      {ToggleLocks, Edits({kRust, kSky}), {kRust, kSky}, {}},
      {ToggleLocks, Edits({}, {{kRust, kWebRust}}), {kWebRust}, kRustShifted},
      {ToggleLocks, Edits({kWhite}, {{kWhite, kSky}}), {kRust}, Edits({kRust})},  // white has left the palette
      {ToggleWebShifts, {}, {kRust, kBlack}, kRustShifted},
      {ToggleWebShifts, kRustShifted, {kWebRust}, {}},
      {ToggleWebShifts, kRustShifted, {kWebRust, kSky}, Edits({kRust, kSky}, {{kRust, kWebRust}, {kSky, kWebSky}})},
      {ToggleWebShifts, kRustMapped, {Clear(kRust)}, kRustShifted},
      {ToggleTransparentMappings, {}, {kRust, kHole}, kRustMapped},
      {ToggleTransparentMappings, kRustMapped, {Clear(kRust)}, {}},
      {ToggleTransparentMappings, kRustShifted, {kWebRust}, kRustMapped},
  };
  // The message is the index of the row, counted from zero.
  for (const auto& row : kCases) EXPECT_EQ(row.command(row.before, kBase, row.colors), row.after) << &row - kCases;
}

TEST(ColorTableCommands, AColorIsReplacedAgainAndReturnsToItsSource) {
  EXPECT_EQ(ShiftToColor({}, kBase, kRust, kWebRust), kRustShifted);
  EXPECT_EQ(ShiftToColor(kRustShifted, kBase, kWebRust, kWhite), Edits({kRust}, {{kRust, kWhite}}));
  // Shifting back to the source drops the entry and its lock, instead of keeping a shift from rust
  // to rust.
  EXPECT_EQ(ShiftToColor(kRustShifted, kBase, kWebRust, kRust), ColorTableControl());
  const auto two_as_black = Edits({kRust}, {{kRust, kBlack}});  // the other is black itself
  EXPECT_EQ(ShiftToColor(two_as_black, kBase, kBlack, kWhite),
            Edits({kRust, kBlack}, {{kRust, kWhite}, {kBlack, kWhite}}));
}

TEST(ColorTableCommands, OneKindOfShiftsIsRemoved) {
  // A lock goes together with the shift that is removed, so only the colour with the other kind of
  // shift stays locked.
  const ColorTableControl both = Edits({kRust, kSky}, {{kRust, Clear(kRust)}, {kSky, kWebSky}});
  EXPECT_EQ(RemoveShifts(both, ShiftKind::kToColor), kRustMapped);
  EXPECT_EQ(RemoveShifts(both, ShiftKind::kToTransparent), Edits({kSky}, {{kSky, kWebSky}}));
}

// At least two entries must remain. With nothing left the table becomes white and black; a lone
// rust is joined by black, and a lone black by white. The edits are worked into the new table, so
// its control is empty.
TEST(ColorTableCommands, Deleting) {
  const struct {
    ColorTableControl before;
    Colors colors;
    ColorTable after;
    ColorTable base = kBase;
    int web_shift_percent = 0;
  } kCases[] = {
      {Edits({kRust}, {{kRust, kWebSky}}), {kWebSky}, {kSky, kBlack, kHole}},  // not the one that it looks like
      {Edits({kRust}, {{kRust, kBlack}}), {kBlack}, {kSky, kHole}},            // and what it was shifted onto
      {{},
       {kWebRust},
       {kBlack, kHole},
       {kRust, kBlack, Opaque(0xCA3204), kHole},
       100},  // all that became one web colour
      {Edits({kSky}), {kRust, kSky, kBlack, kHole}, {kWhite, kBlack}},
      {{}, {kSky, kBlack, kHole}, {kRust, kBlack}},
      {{}, {kRust, kSky, kHole}, {kBlack, kWhite}},
  };
  for (const auto& row : kCases) {
    const CustomPalette rest = RemoveColors(row.before, row.base, row.web_shift_percent, row.colors);
    EXPECT_EQ(rest.table, row.after) << &row - kCases;
    EXPECT_EQ(rest.control, ColorTableControl()) << &row - kCases;
  }
}

TEST(ColorTableCommands, AFullTableLosesItsLastColor) {
  ColorTable full;
  // Each entry has its own shade of blue, so the last one, 255, can be seen to drop out while 254
  // moves to the end.
  for (uint32_t i = 0; i < ColorTable::kMaxCount; ++i) full.Append(Opaque(i));
  const ColorTable table = PrependColor(full, kRust);
  ASSERT_EQ(table.GetCount(), 256);
  EXPECT_EQ(table.GetColor(0), kRust);
  EXPECT_EQ(table.GetColor(255), Opaque(254));
}

}  // namespace

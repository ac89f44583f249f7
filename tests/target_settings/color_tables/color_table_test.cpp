/*
 * Checks colour tables from storage to final colours: the table itself, the control with its locks
 * and shifts, the searches, the edits, and the step that applies a control to a generated table.
 * Storage tests write an object, read it back and compare, then damage one byte of the same buffer
 * to see the reader refuse it. The last tests follow index_map, which leads from an entry of the
 * generated table to its place in the final one.
 */
#include "target_settings/color_tables/color_table.h"

#include <gtest/gtest.h>

#include <set>

#include "foundation/exceptions.h"
#include "foundation/streams/read_stream.h"
#include "target_settings/color_tables/apply_color_table_control.h"
#include "target_settings/color_tables/built_in_color_tables.h"
#include "target_settings/color_tables/color_table_control.h"
#include "target_settings/color_tables/color_table_edits.h"
#include "target_settings/color_tables/color_table_search.h"
#include "tests/target_settings/written_bytes.h"

namespace {

constexpr NativeQuad Color(uint32_t number) { return NativeQuad::FromNumber(number); }
constexpr NativeQuad kRed = Color(0xFFFF0000), kGreen = Color(0xFF00FF00), kBlue = Color(0xFF0000FF);

TEST(ColorTable, CopiesKeepTheirColors) {
  ColorTable table{kRed, kGreen};
  ColorTable copy = table;
  copy.SetColor(0, kBlue);
  EXPECT_EQ(table.GetColor(0), kRed);
  EXPECT_NE(copy, table);
  // The refused count must leave the table as it was, which the next line checks.
  EXPECT_THROW(table.SetCount(257), NanoTrellis::AssertionFailedException);
  EXPECT_EQ(table.GetCount(), 2);
}

TEST(ColorTable, PinnedColorsStandBeforeATransparentEntry) {
  ColorTable table{kRed, kGreen, kBlue, Color(0)};
  // Of the four entries the last is transparent, so the two pinned ones are at 1 and 2, and the
  // end of the range is exclusive.
  table.SetPinnedCount(2);
  EXPECT_EQ(table.GetPinnedRange().begin, 1);
  EXPECT_EQ(table.GetPinnedRange().end, 3);
}

TEST(ColorTable, IsStored) {
  ColorTable table{kRed, Color(0x00FFFFFF), Color(0xFF102030)};
  table.SetExact(true);
  EXPECT_EQ(ColorTable::FromDescriptor(table.ToDescriptor()), table);

  std::vector<uint8_t> bytes = GetWrittenBytes(table);
  // The size doesn't follow the three colours in use: 256 colours of four bytes take 1024, and
  // five bytes remain for the rest.
  EXPECT_EQ(bytes.size(), 1029u);
  SReadStream stream(bytes, std::endian::big);
  EXPECT_EQ(ColorTable::Read(stream), table);

  bytes[2] = 1;  // 259 colours
  SReadStream damaged(bytes, std::endian::big);
  EXPECT_THROW(ColorTable::Read(damaged), NanoTrellis::OperationFailedException);
}

TEST(ColorTable, BuiltInTablesAreComplete) {
  auto count_different = [](const ColorTable& table) {
    return std::set<NativeQuad>(table.GetColors().begin(), table.GetColors().end()).size();
  };
  EXPECT_EQ(count_different(MakeMacOSSystemColorTable()), 256u);
  EXPECT_EQ(MakeWindowsSystemColorTable().GetCount(), 256);
  EXPECT_EQ(count_different(MakeWindowsSystemColorTable()), 255u);  // one grey stands there twice
  EXPECT_EQ(count_different(MakeWebColorTable()), 216u);
}

// Green is what red looks like after its shift, so locking or unlocking green acts on red, and
// both answer alike.
TEST(ColorTableControl, LocksWhatAColorWasShiftedFrom) {
  ColorTableControl control;
  control.AddShiftEntry(kRed, kGreen);
  control.Lock(kGreen);
  EXPECT_EQ(control.GetLockedColors(), std::vector{kRed});
  EXPECT_TRUE(control.IsLocked(kGreen));
  control.Unlock(kGreen);
  EXPECT_FALSE(control.IsLocked(kRed));
}

// Suspending takes away the transparent shift of red together with its lock. The shift from green
// to blue isn't transparent and doesn't count here. Restoring must bring the lock back too.
TEST(ColorTableControl, TransparentShiftsComeBack) {
  ColorTableControl control;
  control.AddShiftEntry(kRed, Color(0x00FF0000));
  control.AddShiftEntry(kGreen, kBlue);
  control.Lock(kRed);
  const ColorTableControl before = control;
  control.SuspendTransparentShifts();
  EXPECT_FALSE(control.HasTransparentShift());
  EXPECT_FALSE(control.IsLocked(kRed));
  control.RestoreTransparentShifts();
  EXPECT_TRUE(control.HasTransparentShift());
  EXPECT_EQ(control.GetLockedColors(), before.GetLockedColors());
}

TEST(ColorTableControl, IsStored) {
  ColorTableControl control;
  control.Lock(kBlue);
  // The entry has a third colour, which has to survive the descriptor as well as the stream.
  control.AddShiftEntry({kRed, kGreen, Color(0)});
  EXPECT_EQ(ColorTableControl::FromDescriptor(control.ToDescriptor()), control);
  std::vector<uint8_t> bytes = GetWrittenBytes(control);
  SReadStream stream(bytes, std::endian::big);
  EXPECT_EQ(ColorTableControl::Read(stream), control);

  bytes[0] = 0x10;  // far more locked colours than bytes
  SReadStream damaged(bytes, std::endian::big);
  EXPECT_ANY_THROW(ColorTableControl::Read(damaged));
}

TEST(ColorTableSearch, PrefersTheFirstOfTheNearest) {
  ColorTable table{Color(0xFF0A0A0A), Color(0xFF0A0A0C), Color(0xFE0A0A10)};
  // Blue 0x0B is one step from both 0x0A and 0x0C, and the lower index wins the tie.
  EXPECT_EQ(FindNearestColorIndex(table, Color(0xFF0A0A0B)), 0);
  // The third entry is only one step away in blue but also one step in alpha, and loses to the
  // second, which is three steps away in blue.
  EXPECT_EQ(FindNearestColorIndex(table, Color(0xFF0A0A0F)), 1);  // alpha weighs more than a shade
}

TEST(ColorTableSearch, FindsInAListWhateverTheAlpha) {
  const NativeQuad colors[] = {{0, 0, 3, 255}, {0, 0, 0, 0}, {0, 0, 0, 255}};
  // The last colour matches exactly, yet the one before it wins: without alpha they are equal, and
  // the first of equals is taken.
  EXPECT_EQ(FindNearestInColorList(colors, {0, 0, 0, 255}), 1);
}

// Hue runs over the 16-bit range, so green, a third of the way round, is 21845. The last colour
// has five sixths, 54612.5, and a saturation of half, 32767.5; both are cut off, not rounded up.
// Brightness is the largest component, and a grey has hue and saturation 0.
TEST(ColorTableSearch, SplitsColorsIntoHueSaturationAndBrightness) {
  EXPECT_EQ(RGBToHSB16(500, 500, 500), (HSB16{0, 0, 500}));
  EXPECT_EQ(RGBToHSB16(0, 65535, 0), (HSB16{21845, 65535, 65535}));
  EXPECT_EQ(RGBToHSB16(40000, 20000, 40000), (HSB16{54612, 32767, 40000}));
}

// The result is the index of the colour, whether it was found or added. Only with the last
// argument does an equal colour get a second entry.
TEST(ColorTableEdits, AddsAColorAgainOnlyWhenAsked) {
  ColorTable table;
  EXPECT_EQ(AddColorIfAbsent({1, 2, 3, 255}, table), 0);
  EXPECT_EQ(AddColorIfAbsent({1, 2, 3, 255}, table), 0);
  EXPECT_EQ(AddColorIfAbsent({1, 2, 3, 255}, table, true), 1);
}

// An entry is used once. Both light greys are nearest to white; the first takes it, and the second
// has to be content with red from what is left. The result follows the order of the request.
TEST(ColorTableEdits, RestrictsToTheNearestEntries) {
  ColorTable table{kRed, kGreen, kBlue, Color(0xFFFFFFFF)};
  RestrictToColors({Color(0xFF0000EE), Color(0xFFEEEEEE), Color(0xFFF0F0F0)}, table);
  EXPECT_EQ(table, (ColorTable{kBlue, Color(0xFFFFFFFF), kRed}));
}

// A transparent entry goes last in both orders, although its other components are those of white.
// By hue, black, red and white share 0 and so come before blue.
TEST(ColorTableEdits, SortsAsThePanelShows) {
  ColorTable table{Color(0x00FFFFFF), Color(0xFFFFFFFF), kBlue, kRed, Color(0xFF000000)};
  SortColorTableByLuminance(table);
  EXPECT_EQ(table, (ColorTable{Color(0xFF000000), kBlue, kRed, Color(0xFFFFFFFF), Color(0x00FFFFFF)}));
  SortColorTableByHue(table);
  EXPECT_EQ(table, (ColorTable{Color(0xFF000000), kRed, Color(0xFFFFFFFF), kBlue, Color(0x00FFFFFF)}));
}

TEST(ApplyColorTableControl, LeadsEveryColorToItsFinalOne) {
  ColorTable table{Color(0xFF030000), Color(0xFF000300), kRed, kGreen, Color(0xFF808080), Color(0)};
  ColorTableControl control;
  // This colour isn't in the table, so it takes the place of its nearest entry, 0x808080, in the
  // generated copy.
  control.Lock(Color(0xFF828282));
  control.AddShiftEntry(kRed, Color(0x00FF0000));
  EditedColorTable edited = ApplyColorTableControl(table, control, 20);

  EXPECT_EQ(table.GetColor(4), Color(0xFF808080));  // the generated table is cached, and stays
  EXPECT_EQ(edited.generated.GetColor(4), Color(0xFF828282));
  // The colours that the six original entries should reach through index_map, in their order.
  const uint32_t expected[] = {0xFF000000, 0xFF000000, 0x00FF0000, 0xFF00FF00, 0xFF828282, 0};
  ASSERT_EQ(edited.index_map.size(), std::size(expected));
  for (size_t i = 0; i < std::size(expected); ++i)
    EXPECT_EQ(edited.final_table.GetColor(edited.index_map[i]), Color(expected[i])) << i;
  EXPECT_EQ(edited.final_table.GetCount(), 5);  // the two near-blacks became one
}

// At full strength 0xFC0000 would shift to the web colour 0xFF0000, which is the red next to it.
// The lock holds it, so both must keep an entry of their own.
TEST(ApplyColorTableControl, ALockedColorDoesntTakeThePlaceOfAWebColor) {
  ColorTableControl control;
  control.Lock(Color(0xFFFC0000));
  const EditedColorTable edited = ApplyColorTableControl({Color(0xFFFC0000), kRed, kBlue}, control, 100);
  EXPECT_EQ(edited.final_table, edited.generated);
}

TEST(ApplyColorTableControl, FollowsATableThatLockedColorsRebuild) {
  ColorTable table{Color(0xFF010000), Color(0xFF000100), Color(0xFF0000F0), Color(0)};
  ColorTableControl control;
  for (NativeQuad color : {Color(0xFF010000), Color(0xFF000100), Color(0xFF0000F0), kRed}) control.Lock(color);
  EditedColorTable edited = ApplyColorTableControl(table, control, 100);  // web colours leave three entries
  // Entries may move when the table is rebuilt, but a transparent one must still lead to a
  // transparent one, and an opaque one to an opaque one.
  for (int i = 0; i < edited.generated.GetCount(); ++i)
    EXPECT_EQ(edited.final_table.GetColor(edited.index_map[size_t(i)]).alpha, edited.generated.GetColor(i).alpha);
  EXPECT_EQ(edited.final_table.GetColor(edited.index_map[2]), Color(0xFF0000F0));
}

}  // namespace

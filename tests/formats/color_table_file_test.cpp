/*
 * Checks that colour tables in .act, .aco, .pal and .gif files load, save and fail as they should.
 * Small builders put the bytes together, the test folder turns them into files, and the loaders
 * get the paths. LoadColorTableFile returns one table, cut at 256 colours for swatches, while
 * LoadColorList appends to a list that may grow beyond that. Failures are expected as
 * OperationFailedException.
 */
#include "formats/color_table_file.h"

#include "foundation/exceptions.h"
#include "tests/foundation/files/test_folder.h"

namespace {

using Bytes = std::vector<uint8_t>;

class ColorTableFile : public TestFolder {
 protected:
  // The extension in the name matters as much as the bytes, since it decides how they are read.
  ColorTable Load(const std::string& name, const Bytes& bytes) {
    return LoadColorTableFile(Make(name, std::string(bytes.begin(), bytes.end())));
  }
};

// A colour table of 256 colours: `used` different ones, then white.
Bytes MakeTable(int used, const Bytes& end) {
  Bytes bytes;
  // Each colour is one value repeated three times, so 768 bytes come before the end part.
  for (int i = 0; i < 256; ++i) bytes.insert(bytes.end(), 3, uint8_t(i < used ? i : 255));
  bytes.insert(bytes.end(), end.begin(), end.end());
  return bytes;
}

// The count is stored with its high byte first: 300 becomes 1, 44. Each swatch takes ten bytes.
// Version and space can be changed to make files that the loader must refuse.
Bytes MakeSwatches(int count, uint8_t version = 1, uint8_t space = 0) {
  Bytes bytes = {0, version, uint8_t(count >> 8), uint8_t(count)};
  for (int i = 0; i < count; ++i) bytes.insert(bytes.end(), {0, space, 0xFF, 0x00, 0x12, 0x12, 0, 0, 0, 0});
  return bytes;
}

const Bytes kPalette = {'R', 'I', 'F', 'F', 0, 0, 0, 0, 'P', 'A', 'L', ' ', 'd', 'a', 't', 'a',
                        0,   0,   0,   0,   0, 3, 2, 0, 1,   2,   3,   0,   4,   5,   6,   0};
const Bytes kGif = {'G', 'I', 'F', '8', '9', 'a', 1, 0, 1, 0, 0x80, 0, 0, 1, 2, 3, 4, 5, 6, 0x3B};

TEST_F(ColorTableFile, HowManyColorsATableHas) {
  const struct {
    int used;
    // Bytes after the colours: a two-byte count, then perhaps a two-byte index of the transparent
    // colour, high byte first. A count of 1 or of 0x8000 is not usable and gives all 256 entries.
    // Bytes behind the index are ignored.
    Bytes end;
    int count;
    // Index of the one colour with alpha 0, or -1. In the row {0, 4, 0, 5} the index 5 lies
    // outside the four colours, so nothing is transparent.
    int transparent;
  } kCases[] = {
      {56, {}, 57, -1},                   // repetitions at the end count once
      {56, {0, 1}, 256, -1},              // no table has one colour
      {56, {0, 2}, 2, -1},                //
      {56, {0, 4, 0xFF, 0xFF}, 4, -1},    //
      {56, {0, 4, 0, 5}, 4, -1},          //
      {56, {0, 4, 0, 3, 9, 9}, 4, 3},     //
      {56, {0x80, 0, 0, 200}, 256, 200},  //
  };
  for (const auto& [used, end, count, transparent] : kCases) {
    // The extension is in capitals here, so its case must not matter.
    const ColorTable colors = Load("a.ACT", MakeTable(used, end));
    EXPECT_EQ(colors.GetCount(), count);
    for (int i = 0; i < count; ++i) EXPECT_EQ(colors.GetColor(i).alpha, i == transparent ? 0 : 255);
  }
}

TEST_F(ColorTableFile, OtherKinds) {
  const ColorTable swatches = Load("a.aco", MakeSwatches(300));
  EXPECT_EQ(swatches.GetCount(), 256);
  // Samples of 16 bits are scaled and not cut to their high byte: 0xFF00 / 257 gives 254, while
  // the high byte would be 255. 0x1212 / 257 is exactly 0x12.
  EXPECT_EQ(swatches.GetColor(255), (NativeQuad{0, 0x12, 254, 255}));
  // NativeQuad starts with blue, so the stored red, green, blue of 1, 2, 3 appears as 3, 2, 1.
  EXPECT_EQ(Load("a.pal", kPalette), (ColorTable{{3, 2, 1, 255}, {6, 5, 4, 255}}));
  EXPECT_EQ(Load("a.gif", kGif), (ColorTable{{3, 2, 1, 255}, {6, 5, 4, 255}}));
}

TEST_F(ColorTableFile, SavedColorsComeBack) {
  for (const char* name : {"a.act", "a.aco"})
    for (int count : {2, 10, 256}) {
      ColorTable colors;
      // Only the .act file carries a transparent colour through a round trip, so for .aco all
      // colours are opaque.
      const bool keeps_transparency = std::string_view(name) == "a.act";
      for (int i = 0; i < count; ++i)
        colors.Append({uint8_t(i), 7, uint8_t(255 - i), uint8_t(i == 1 && keeps_transparency ? 0 : 255)});
      const FilePath path(folder_, name);
      SaveColorTableFile(path, colors);
      EXPECT_EQ(LoadColorTableFile(path), colors) << name << count;
    }
}

TEST_F(ColorTableFile, ListsHaveNoLimitAndGrowByWholeFiles) {
  std::vector<NativeQuad> saved, list;
  // The green value takes the bits above 255, so colour 256 is {0, 1, 7} and differs from colour
  // 0.
  for (int i = 0; i < 300; ++i) saved.push_back({uint8_t(i), uint8_t(i >> 8), 7, 255});
  SaveSwatchFile(saved, FilePath(folder_, "many.aco"));
  EXPECT_EQ(LoadColorList(FilePath(folder_, "many.aco"), list), 300u);
  EXPECT_EQ(list, saved);

  const auto append = [&](const char* name, const Bytes& bytes) {
    return LoadColorList(Make(name, std::string(bytes.begin(), bytes.end())), list);
  };
  // Five greys and the run of white, which counts once.
  EXPECT_EQ(append("a.act", MakeTable(5, {})), 6u);
  EXPECT_EQ(append("a.pal", kPalette), 2u);
  EXPECT_EQ(append("a.gif", kGif), 2u);
  Bytes cut = MakeSwatches(400);
  // One byte short, after 399 complete swatches. The list must not receive even those.
  cut.pop_back();
  EXPECT_THROW(append("a.aco", cut), NanoTrellis::OperationFailedException);
  // 300 + 6 + 2 + 2, so the failed file added nothing.
  EXPECT_EQ(list.size(), 310u);
  EXPECT_EQ(list.back(), (NativeQuad{6, 5, 4, 255}));
  // 65536 does not fit into the two-byte count, which ends at 65535.
  EXPECT_THROW(SaveSwatchFile(std::vector<NativeQuad>(0x10000), FilePath(folder_, "more.aco")),
               NanoTrellis::OperationFailedException);
}

TEST_F(ColorTableFile, BadFilesFail) {
  const std::pair<const char*, Bytes> kFiles[] = {
      {"a.aco", MakeSwatches(3)}, {"a.act", MakeTable(5, {})}, {"a.pal", kPalette}};
  for (const auto& [name, bytes] : kFiles)
    for (size_t size = 0; size < bytes.size(); size += 1 + bytes.size() / 50)
      EXPECT_THROW(Load(name, Bytes(bytes.begin(), bytes.begin() + ptrdiff_t(size))),
                   NanoTrellis::OperationFailedException);
  EXPECT_THROW(Load("a.aco", MakeSwatches(1, 2)), NanoTrellis::OperationFailedException);
  EXPECT_THROW(Load("a.aco", MakeSwatches(1, 1, 2)), NanoTrellis::OperationFailedException);
  // The bytes are a good palette; the unknown extension alone makes this fail.
  EXPECT_THROW(Load("a.txt", kPalette), NanoTrellis::OperationFailedException);
  EXPECT_THROW(LoadColorTableFile(FilePath(folder_, "none.act")), NanoTrellis::OperationFailedException);
}

}  // namespace

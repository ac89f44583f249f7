/*
 * Tests three ways to look up a colour in a table: the nearest entry, an exact one, and a fast
 * approximate map. The fast searches are compared with plain loops over the whole table, on random
 * colours from fixed seeds, so a failure can be repeated. A shared rule is that a transparent
 * entry is never the answer for a colour while there is an opaque one.
 */
#include <gtest/gtest.h>

#include <random>

#include "optimise/palette/exact_color_index.h"
#include "optimise/palette/inverse_color_map.h"
#include "optimise/palette/nearest_color_cache.h"

namespace {

constexpr NativeQuad kBlack{0, 0, 0, 255};
constexpr NativeQuad kWhite{255, 255, 255, 255};

// The measure for the nearest entry: squared differences weighted 3, 6 and 2 for red, green and
// blue. The strict comparison lets the first of equally near entries win, and the alpha of the
// asked colour plays no part. If there is no opaque entry, the result is 0.
int SearchAll(const ColorTable& table, NativeQuad color) {
  int nearest = 0, least = 1 << 30;
  for (int i = 0; i < table.GetCount(); ++i) {
    const NativeQuad entry = table.GetColor(i);
    const int red = entry.red - color.red, green = entry.green - color.green, blue = entry.blue - color.blue;
    const int distance = 3 * red * red + 6 * green * green + 2 * blue * blue;
    if (entry.alpha != 0 && distance < least) {
      nearest = i;
      least = distance;
    }
  }
  return nearest;
}

// Tables with equal entries, with colours in a corner, and with a transparent entry.
TEST(NearestColorCache, AnswersLikeASearchThroughTheTable) {
  std::mt19937 random(1);
  for (const auto& [count, range] : {std::pair(256, 256u), {256, 40u}, {30, 256u}, {1, 256u}}) {
    ColorTable table;
    const auto channel = [&, limit = range] { return uint8_t(random() % limit); };
    // Entry 7 is the transparent one, so the table with a single entry has none.
    for (int i = 0; i < count; ++i) table.Append({channel(), channel(), channel(), uint8_t(i == 7 ? 0 : 255)});
    for (const int64_t questions : {100, 10'000, 1'000'000}) {  // which choose the size of its cells
      const CNearestColorCache search(table, questions);
      for (int i = 0; i < 10000; ++i) {
        // Alpha is random too, which shows that the cache ignores it in the question.
        const NativeQuad color = NativeQuad::FromNumber(uint32_t(random()));
        // Compares indexes and not distances, so the cache must also settle ties like the loop
        // does, in favour of the lower index.
        ASSERT_EQ(search.FindNearestIndex(color), SearchAll(table, color)) << count << " of " << range;
      }
    }
  }
}

TEST(NearestColorCache, BlackNeverVanishesInATransparentEntry) {
  // The empty colour has the same zero channels as black, so a search that ignored the alpha of
  // entries would stop at index 0.
  const ColorTable table{NativeQuad{}, kWhite, kBlack};
  EXPECT_EQ(CNearestColorCache(table).FindNearestIndex(kBlack), 2);
  EXPECT_EQ(CExactColorIndex(table).FindIndex(kBlack), 2);
}

TEST(NearestColorCache, KnowsPinnedColors) {
  ColorTable table{kBlack, {1, 2, 3, 255}, kWhite, {}};
  EXPECT_EQ(CNearestColorCache(table).FindPinnedIndex(kWhite), -1);
  // Pins the last two opaque entries, 1 and 2; the transparent one at the end is not counted.
  // Black is in the table but not pinned, so it gives -1.
  table.SetPinnedCount(2);
  const CNearestColorCache search(table);
  EXPECT_EQ(search.FindPinnedIndex(kWhite), 2);
  EXPECT_EQ(search.FindPinnedIndex({1, 2, 3, 90}), 1);
  EXPECT_EQ(search.FindPinnedIndex(kBlack), -1);
}

TEST(InverseColorMap, FindsAnEntryThatIsTheFewestStepsAway) {
  std::mt19937 random(3);
  const auto any_color = [&] { return NativeQuad::FromNumber(uint32_t(random()) | 0xFF000000); };
  const auto steps = [](NativeQuad a, NativeQuad b) {
    if (b.alpha == 0) return 1 << 30;
    // The map works in cells of four levels: 4 and 7 are no step apart, but 7 and 8 are one. The
    // steps are weighted and added without squaring, unlike in SearchAll.
    const auto cells = [](int x, int y) { return std::abs(x / 4 - y / 4); };
    return 3 * cells(a.red, b.red) + 6 * cells(a.green, b.green) + 2 * cells(a.blue, b.blue);
  };
  // A transparent grey comes first, which must lose against the 40 opaque entries.
  ColorTable table{{128, 128, 128, 0}};
  for (int i = 0; i < 40; ++i) table.Append(any_color());
  const CInverseColorMap map(table);
  for (int i = 0; i < 5000; ++i) {
    const NativeQuad color = any_color();
    int least = 1 << 30;
    for (NativeQuad entry : table.GetColors()) least = std::min(least, steps(color, entry));
    // Several entries can be equally few steps away, so the distance of the answer is compared and
    // not its index.
    ASSERT_EQ(steps(color, table.GetColor(map.FindIndex(color))), least);
  }
}

}  // namespace

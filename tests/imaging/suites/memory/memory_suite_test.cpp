/*
 * Checks the basic operations on planes: copying with steps, tiling, bounds, sums, packing of
 * channels, table lookups and fills. Buffers often reach beyond the rectangle worked on, so that a
 * stray write or read shows up in the comparison. Expected values come either from a plain loop in
 * the test or from short lists worked out by hand. Row bytes are counted in bytes for 16-bit
 * samples too.
 */
#include "imaging/suites/memory/memory_suite.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <numeric>
#include <vector>

namespace {

using MemorySuite::CRect;
using testing::Each;
using testing::ElementsAre;

TEST(MemorySuite, CopiesWithAnySteps) {
  struct Case {
    ptrdiff_t source_step, destination_step, source_row_bytes, destination_row_bytes;
  };
  constexpr int kRows = 3;
  constexpr int kColumns = 37;
  // The cases include rows that run backwards, samples read from right to left, a row read three
  // times (row bytes 0) and one sample spread over a row (step 0).
  for (const auto& [source_step, destination_step, source_row_bytes, destination_row_bytes] :
       {Case{1, 1, 37, 37}, Case{1, 1, 40, -50}, Case{4, 1, 150, 37}, Case{1, 4, 0, 150}, Case{0, 1, 9, 37},
        Case{-1, 2, 37, 80}}) {
    // The starts at 50 and 200 leave room for the negative steps: the destination ranges from 100
    // to 644, inside the 700 bytes.
    std::vector<uint8_t> source(700);
    std::iota(source.begin(), source.end(), uint8_t{7});
    std::vector<uint8_t> expected(700, 1);
    auto result = expected;
    for (int row = 0; row < kRows; ++row) {
      for (int column = 0; column < kColumns; ++column) {
        expected[200 + row * destination_row_bytes + column * destination_step] =
            source[50 + row * source_row_bytes + column * source_step];
      }
    }
    MemorySuite::CopyStrided(&source[50], &result[200], kRows, kColumns, source_row_bytes, destination_row_bytes,
                             source_step, destination_step);
    EXPECT_EQ(result, expected) << source_step << " " << destination_step;
  }
}

TEST(MemorySuite, ReplicatesATileInsideAPlane) {
  std::vector<uint8_t> plane(8 * 7, 9);
  plane[0] = 1, plane[1] = 2, plane[8] = 3, plane[9] = 4;
  // The tile is already in place at the top left and is repeated to 5 by 5, an odd size that cuts
  // the last copy: 1, 2, 1, 2, 1.
  MemorySuite::ReplicateTile(plane.data(), 5, 5, 2, 2, 8);
  EXPECT_THAT(std::vector(plane.begin(), plane.begin() + 16),
              ElementsAre(1, 2, 1, 2, 1, 9, 9, 9, 3, 4, 3, 4, 3, 9, 9, 9));
  EXPECT_THAT(std::vector(plane.begin() + 32, plane.begin() + 40), ElementsAre(1, 2, 1, 2, 1, 9, 9, 9));
  EXPECT_THAT(std::vector(plane.begin() + 40, plane.end()), Each(9));
}

TEST(MemorySuite, BoundsWhatDiffers) {
  constexpr int kRows = 5;
  constexpr int kColumns = 600;
  constexpr int kRowBytes = 610;
  std::vector<uint8_t> plane(kRowBytes * kRows, 255);
  const auto bounds = [&] { return MemorySuite::FindBoundsRect(plane.data(), kRows, kColumns, kRowBytes, 255); };
  // When nothing differs, the result has its top and left at the far ends and its bottom and right
  // at 0, so callers should ask IsEmpty rather than compare with an all-zero rectangle.
  EXPECT_EQ(bounds(), (CRect{kRows, kColumns, 0, 0}));
  EXPECT_TRUE(bounds().IsEmpty());
  EXPECT_EQ(MemorySuite::UniformValue(plane.data(), kRows, kColumns, kRowBytes), uint8_t{255});

  for (const int row : {0, 2, kRows - 1}) {
    for (const int column : {0, 300, kColumns - 1}) {
      plane[row * kRowBytes + column] = 0;
      EXPECT_EQ(bounds(), (CRect{row, column, row + 1, column + 1}));
      EXPECT_EQ(MemorySuite::UniformValue(plane.data(), kRows, kColumns, kRowBytes), std::nullopt);
      plane[row * kRowBytes + column] = 255;
    }
  }
  // Three different rows supply the edges: the first gives the top, the second the left and the
  // bottom, the third the right.
  plane[1 * kRowBytes + 300] = 0;
  plane[3 * kRowBytes + 20] = 0;
  plane[2 * kRowBytes + 590] = 0;
  EXPECT_EQ(bounds(), (CRect{1, 20, 4, 591}));
}

TEST(MemorySuite, SumsLargeWhitePlanes) {
  const std::vector<uint8_t> row(20'000, 255);
  // The same row again and again: 17 million white samples are more than 32 bits hold.
  EXPECT_EQ(MemorySuite::SumRect(row.data(), 1000, 20'000, 0), 255 * 20'000'000LL);
}

TEST(MemorySuite, PacksPixelsAndBack) {
  // 19 is no multiple of 4, 8 or 16, so a loop that takes several pixels at once has some left
  // over.
  constexpr int kColumns = 19;
  std::vector<uint8_t> planes(4 * kColumns);
  std::iota(planes.begin(), planes.end(), uint8_t{3});
  const uint8_t* p = planes.data();
  std::vector<uint8_t> pixels(4 * kColumns);
  std::vector<uint8_t> back(4 * kColumns);
  uint8_t* b = back.data();

  MemorySuite::Interleave4(p, p + 19, p + 38, p + 57, pixels.data(), 1, kColumns, 0, 0);
  EXPECT_THAT(std::vector(pixels.begin(), pixels.begin() + 5), ElementsAre(3, 22, 41, 60, 4));
  MemorySuite::Deinterleave4(pixels.data(), b, b + 19, b + 38, b + 57, 1, kColumns, 0, 0);
  EXPECT_EQ(back, planes);

  // The three-channel form puts a zero before each pixel's channels, over the 3 left by the
  // earlier call.
  MemorySuite::Interleave3(p, p + 19, p + 38, pixels.data(), 1, kColumns, 0, 0);
  EXPECT_THAT(std::vector(pixels.begin(), pixels.begin() + 5), ElementsAre(0, 3, 22, 41, 0));
  // The outputs are passed in reverse order, so the third channel, starting with 41, lands at the
  // front.
  MemorySuite::Deinterleave3(pixels.data(), b + 38, b + 19, b, 1, kColumns, 0, 0);
  EXPECT_EQ(back[0], 41);
  EXPECT_EQ(back[38], 3);
}

TEST(MemorySuite, InterpolatesCurvesOf16Bits) {
  // The 4097 entries are 8 levels apart. Sample 7 lies 7 / 8 of the way from 8 down to 0 and gives
  // 1, and 32768 lands exactly on the last entry, which has no successor to blend with.
  std::vector<uint16_t> curve(4097, 0);
  curve[0] = 8;
  curve[4096] = 32768;
  const uint16_t samples[] = {0, 7, 8, 32768};
  uint16_t mapped[4];
  MemorySuite::LookupRect16(samples, mapped, 1, 4, 8, 8, curve.data());
  EXPECT_THAT(mapped, ElementsAre(8, 1, 0, 32768));
}

TEST(MemorySuite, FillsAndChangesRuns) {
  const uint8_t group[] = {1, 2, 3, 4, 5, 6, 7, 8};
  std::vector<uint8_t> bytes(10, 9);
  MemorySuite::Fill64(&bytes[1], 1, group);
  // The ranges overlap with the destination one byte ahead; a simple forward copy would smear the
  // 1 over all three bytes.
  MemorySuite::Move(&bytes[1], &bytes[2], 3);
  MemorySuite::Fill(&bytes[5], 2, 0);
  MemorySuite::Invert(&bytes[6], &bytes[6], 2);
  EXPECT_THAT(bytes, ElementsAre(9, 1, 1, 2, 3, 0, 255, 248, 8, 9));
  const uint8_t table[256] = {50, 51, 52};
  MemorySuite::Lookup(&bytes[2], bytes.data(), 2, table);
  EXPECT_THAT(std::vector(&bytes[0], &bytes[3]), ElementsAre(51, 52, 1));

  uint32_t words[] = {0x11, 0x20, 0};
  MemorySuite::OrWords(words, 2, 0x03);
  EXPECT_THAT(words, ElementsAre(0x13, 0x23, 0));
  // 16-bit samples are inverted as 32768 minus the sample, not by flipping bits.
  uint16_t deep[] = {0, 32768};
  MemorySuite::InvertRect(deep, deep, 2, 1, 3, 3);  // odd row bytes are rounded down
  EXPECT_THAT(deep, ElementsAre(32768, 0));
}

TEST(MemorySuite, LooksUpEveryLevelInRowsOfAnyLength) {
  std::vector<uint8_t> table(256), levels(2 * 150);
  for (size_t i = 0; i < table.size(); ++i) table[i] = uint8_t(i * 37 + i / 64);
  std::iota(levels.begin(), levels.end(), uint8_t{0});
  // The lengths fall on and just below a multiple of 64, and further on with a remainder, to
  // exercise both whole blocks and leftovers.
  for (const int32_t columns : {63, 64, 149, 150}) {
    std::vector<uint8_t> mapped = levels, expected = levels;
    // Source and destination are the same here, so the lookup must also work in place. Bytes
    // beyond the columns keep their old level.
    MemorySuite::LookupRect(mapped.data(), mapped.data(), 2, columns, 150, 150, table.data());
    for (size_t i = 0; i < levels.size(); ++i)
      if (int32_t(i % 150) < columns) expected[i] = table[levels[i]];
    EXPECT_EQ(mapped, expected) << columns;
  }
}

TEST(MemorySuite, ComparesAndCountsInsideTheRectangleOnly) {
  // With row bytes of 3, the 8 and the 9 are padding. Read with row bytes of 2, the second row
  // would be 8, 255, so the next comparison must fail.
  const uint8_t padded[] = {7, 7, 8, 255, 0, 9}, packed[] = {7, 7, 255, 0};
  EXPECT_TRUE(MemorySuite::RectsEqual(padded, packed, 2, 2, 3, 2));
  EXPECT_FALSE(MemorySuite::RectsEqual(padded, packed, 2, 2, 2, 2));
  EXPECT_TRUE(MemorySuite::AllBytesEqual(padded, 2, 7));
  EXPECT_EQ(MemorySuite::UniformByte(padded, 3), std::nullopt);
  EXPECT_EQ(MemorySuite::CountNonZeroRect(padded, 2, 2, 3), 3);
  // With the flag set, 255 counts as the extreme to skip, and the 0 beside it sets the bounds.
  EXPECT_EQ(MemorySuite::FindNonExtremeBounds(&padded[3], 1, 2, 0, true), (CRect{0, 1, 1, 2}));
  // The 1 in the middle is padding, and the sum of the two whites is already more than 16 bits
  // hold.
  const uint16_t deep[] = {32768, 1, 32768};
  EXPECT_EQ(MemorySuite::SumRect16(deep, 2, 1, 4), 65536);
}

}  // namespace

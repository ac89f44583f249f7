/*
 * Checks that equal seeds give equal random sequences spread evenly over their range, and that
 * different seeds give different ones. The hash test pins exact values, so a change to a hash
 * function is noticed.
 */
#include "foundation/random.h"

#include <gtest/gtest.h>

#include <array>
#include <set>

#include "foundation/byte_hash.h"
#include "foundation/exceptions.h"

namespace {

TEST(SubtractiveRandomTest, RepeatsItselfAndFillsItsRange) {
  SubtractiveRandom first("noise"), second("noise"), other("grain");
  int different = 0;
  std::array<int, 26> drawn{};
  for (int i = 0; i < 26000; ++i) {
    const uint32_t letter = first.NextBelow(26);
    ASSERT_LT(letter, 26u);
    ASSERT_EQ(letter, second.NextBelow(26));
    different += letter != other.NextBelow(26);
    ++drawn[letter];
  }
  // Unrelated letters differ 25 times in 26, so about 25,000 of the 26,000 draws should.
  EXPECT_GT(different, 24000);
  for (int count : drawn) EXPECT_NEAR(count, 1000, 200);
  EXPECT_EQ(first.NextBelow(1), 0u);
  EXPECT_THROW(first.NextBelow(0), NanoTrellis::AssertionFailedException);

  std::set<uint16_t> process_numbers;
  for (int i = 0; i < 100; ++i) process_numbers.insert(DrawRandom16());
  EXPECT_GT(process_numbers.size(), 90u);
}

}  // namespace

TEST(Hashes, StayWhatTheyAre) {
  EXPECT_EQ(CharPtrADT()("a"), 97u);
  // Case is folded first, so "AB" hashes as "ab".
  EXPECT_EQ(HashText("AB", false, HashMode::kShiftAndAdd), 97u * 32 + 98);
  EXPECT_EQ(HashBytes("a"), 97u * 314'159);
  EXPECT_FALSE(ByteArrayADT{3}("abc", "abd"));
}

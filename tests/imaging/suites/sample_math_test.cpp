/*
 * Compares the integer sample arithmetic with rounding in floating point over the whole range of
 * bytes, and the shared tables with the formulas or single values they must hold. Bytes must come
 * back unchanged from 16 bits, where full is 32768, and from float.
 */
#include "imaging/suites/sample_math.h"

#include <gtest/gtest.h>

#include <cmath>

#include "imaging/suites/shared_tables.h"

namespace {

TEST(SampleMath, RoundsProductsAndMixesToNearest) {
  for (int x = 0; x < 256; ++x) {
    for (int k = 0; k < 256; ++k) {
      // A product divided by 255 never falls exactly on a half, as 255 is odd, so the way lround
      // treats ties doesn't matter.
      ASSERT_EQ(Mul8(x, k), std::lround(x * k / 255.0)) << x << " " << k;
      ASSERT_EQ(MulSigned8(-x, k), -std::lround(x * k / 255.0)) << x << " " << k;
      for (const int target : {0, 1, 100, 254, 255}) {
        ASSERT_EQ(Lerp8(x, target, k), x + MulSigned8(target - x, k)) << x << " " << target << " " << k;
      }
    }
  }
}

TEST(SampleMath, KeepsBytesThroughOtherDepths) {
  for (int x = 0; x < 256; ++x) {
    ASSERT_EQ(Sample16To8(Sample8To16(x)), x);
    ASSERT_EQ(SampleFloatTo8(Sample8ToFloat(x)), x);
    ASSERT_EQ(Sample8To16(x), (x * 32768 + 127) / 255);
  }
  EXPECT_EQ(SampleFloatTo8(std::nanf("")), 0);
  EXPECT_EQ(SampleFloatTo8(-0.5f), 0);
  EXPECT_EQ(SampleFloatTo8(1.5f), 255);
}

TEST(SharedTables, HoldTheEditorsValues) {
  EXPECT_EQ(Quotient8(100, 200), 128);
  EXPECT_EQ(Quotient8(0, 0), 0);
  EXPECT_EQ(Quotient8(1, 0), 255);

  EXPECT_EQ(kNoise[0], 179);
  EXPECT_EQ(kNoise[1], 48);
  EXPECT_EQ(kNoise[2], 222);
  EXPECT_EQ(kNoise[3], 107);

  for (int i = 0; i < 256; ++i) {
    const double y = i / 255.0;
    const double lifted = y <= 0.25 ? ((16 * y - 12) * y + 4) * y : std::sqrt(y);
    ASSERT_EQ(kSoftLightLift[i], std::floor(255 * (lifted - y) + 0.5)) << i;
    ASSERT_NEAR(kHalfDodge[i], 32768 * 510.0 / (510 - i), 1.5) << i;
  }
  EXPECT_EQ(kHypotenuse[0], 16384);
  // The last value is 16384 times the square root of 2.
  EXPECT_EQ(kHypotenuse[256], 23170);
}

}  // namespace

/*
 * Checks fixed-point arithmetic against exact results and against the floating-point sine and
 * angle, with rounding, overflow and division by zero among the cases.
 */
#include "imaging/geometry/fixed_point.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

TEST(FixedPoint, RoundsAndOverflowsEachInItsWay) {
  int32_t quotient = 0;
  // Rounding differs by function: FixedRound takes halves upward, -1.5 to -1, while MultiplyDivide
  // takes 7 * 3 / -2 = -10.5 away from zero to -11. So does overflow: FixedDivide stops at the
  // int32 limits, MultiplyDivide gives 0.
  const std::pair<int64_t, int64_t> cases[] = {
      {FixedMultiply(32768, -1), 0},
      {FixedMultiply(65536, -1), -1},
      {FixedMultiply(INT32_MAX, 2 << 16), INT32_MAX - 1},
      {FixedToLong(-1), -1},
      {FixedDivide(3 << 16, 0), INT32_MAX},
      {FixedDivide(-1, 0), INT32_MIN},
      {FixedDivide(INT32_MIN, -65536), INT32_MAX},
      {FractDivide(-1, 4), -kFractOne / 4},
      {FixedRatio(1, 2), 32768},
      {FixedRatio(-32768, -1), INT32_MAX},
      {MultiplyDivide(7, 3, -2), -11},
      {MultiplyDivide(INT32_MAX, 4, 2), 0},
      {FixedRound(98304), 2},
      {FixedRound(-98304), -1},
      {FixedRound(INT32_MAX), 32767},
      {DoubleToLong(-1e300), INT32_MIN},
      {DoubleToFixed(-0.00001), 0},
      {SquareRoot64(15), 3},
      {SquareRoot64(uint64_t{1} << 62), int64_t{1} << 31},
      {VectorLength(-300, 400), 500},
      {FixedSquareRoot(LongToFixed(9)), 3 * kFixedOne},
      {FixedToFract(-kFixedOne / 2), DoubleToFract(-0.5)},
      {CompareProducts(INT32_MAX, 2, 1 << 30, 4), -1},
      {WideAdd(INT64_MAX, 1), WideNegate(INT64_MIN)},
      {WideDivide(Wide{1} << 31, 1, quotient), true},
      {WideDivide(Wide{1} << 31, -1, quotient), false},
      {AngleFromSlope(SlopeFromAngle(135)), 135},
      {FractSine(kFixedHalfPi), kFractOne},
      {FixedArcTangent2(0, 0), 0},
      {FindBernsteinRoot(236, -30, 281), kNoRoot},
  };
  for (const auto& row : cases) EXPECT_EQ(row.first, row.second) << "row " << &row - cases;
  // The coefficients 236, -30, 281 above have no root because 30 * 30 is less than 236 * 281;
  // these change sign, so a root lies between 0 and 1.
  EXPECT_NEAR(FractToDouble(FindBernsteinRoot(-513, 213, 114)), 0.4895, 0.001);
}

TEST(FixedPoint, FollowsTheCircle) {
  // The angles stay between -pi and pi, so the arctangent compares without wrapping, while 3 *
  // angle takes the sine beyond a full turn.
  for (double angle = -3.1; angle < 3.1; angle += 0.03) {
    EXPECT_NEAR(FractToDouble(FractSine(DoubleToFixed(3 * angle))), std::sin(3 * angle), 1e-4) << angle;
    const Fixed found = FixedArcTangent2(DoubleToFixed(900 * std::cos(angle)), DoubleToFixed(900 * std::sin(angle)));
    EXPECT_NEAR(FixedToDouble(found), angle, 1e-4);
  }
  EXPECT_NEAR(FixedArcTangent2(kFixedOne, kFixedOne), kFixedQuarterPi, 2);
}

}  // namespace

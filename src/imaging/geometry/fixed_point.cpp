/*
 * Divides, converts and finds sines, arc tangents and curve roots in 16.16 and 2.30 integers. The
 * sine and the arc tangent fold their argument into a small range, sum a polynomial there through
 * one shared helper and unfold the result by symmetry. The slope conversions go through floating
 * point instead.
 */
#include "imaging/geometry/fixed_point.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <span>

#include "foundation/rounding.h"

namespace {

// The highest power first.
constexpr Fract kSineSeries[] = {1514941, -27269092, 286327093, -1431643586, 2147477558};
constexpr Fract kCosineSeries[] = {-302987, 6817254, -95442094, 715819763, -2147471468, 1073741824};
constexpr Fract kArcTangentSeries[] = {119304647, -153391689, 214748365, -357913941, 1073741824};
constexpr Fract kArcTangentCorrection = 1073744869;
constexpr Fract kTangentOfEighthPi = 444758426;

// Horner's rule in x². Sine and arc tangent are odd, so their callers multiply by x once more.
Fract SumEvenPowers(std::span<const Fract> series, Fract x) {
  const Fract square = FractMultiply(x, x);
  Fract sum = 0;
  for (const Fract coefficient : series) sum = FractMultiply(square, sum) + coefficient;
  return sum;
}

int32_t DivideScaled(Wide a, Wide b, int32_t one) {
  if (b == 0) return a < 0 ? INT32_MIN : INT32_MAX;
  return Saturate<int32_t>(a * one / b);
}

}  // namespace

Fixed FixedDivide(Fixed a, Fixed b) { return DivideScaled(a, b, kFixedOne); }

Fract FractDivide(Fract a, Fract b) {
  // Catches magnitudes of 4 and more and a divisor of 0; those between 2 and 4 saturate in
  // `DivideScaled`.
  const bool overflows = std::abs(Wide{a}) / 4 >= std::abs(Wide{b});
  if (overflows) return (a < 0) != (b < 0) ? INT32_MIN : INT32_MAX;
  return DivideScaled(a, b, kFractOne);
}

int32_t MultiplyDivide(int32_t a, int32_t b, int32_t c) {
  if (c == 0) return 0;
  const Wide product = Wide{a} * b;
  // Division truncates, so an inexact negative quotient goes one lower: -7·1 / 2 gives -3, then
  // -4.
  const Wide quotient = product / c - (product % c != 0 && (product < 0) != (c < 0));
  return quotient == int32_t(quotient) ? int32_t(quotient) : 0;
}

bool WideDivide(Wide dividend, int32_t divisor, int32_t& quotient) {
  if (divisor == 0) return true;
  // INT64_MIN / -1 does not fit 64 bits. On overflow the caller gets the low 32 bits; for a
  // divisor of 0 `quotient` stays untouched.
  const Wide128 exact = Wide128{dividend} / divisor;
  quotient = int32_t(exact);
  return exact != quotient;
}

void WideToLongs(Wide value, int32_t* high, uint32_t* low) {
  if (high != nullptr) *high = int32_t(value >> 32);
  if (low != nullptr) *low = uint32_t(value);
}

int32_t DoubleToLong(double x) {
  // Casting a double that is out of range is undefined, hence the test first; NaN fails it too.
  if (std::abs(x) < 0x1p31) return int32_t(x);
  return std::signbit(x) ? INT32_MIN : INT32_MAX;
}

Fract FractSine(Fixed radians) {
  const Wide magnitude = std::abs(Wide{radians});
  // A negative angle starts half a turn further on, since sin(-x) = sin(x + pi).
  const int octant = int((magnitude / kFixedQuarterPi + (radians < 0 ? 4 : 0)) % 8);
  const auto rest = Fixed(magnitude % kFixedQuarterPi);
  // Odd octants are measured back from their end. A shift by 14 would convert to 2.30; 13 halves
  // the angle as well.
  const Fract half_angle = (octant % 2 != 0 ? kFixedQuarterPi - rest : rest) << 13;  // the series are made for it
  const bool is_near_peak = octant % 4 == 1 || octant % 4 == 2;
  const Fract sine = is_near_peak ? SumEvenPowers(kCosineSeries, half_angle)
                                  : FractMultiply(SumEvenPowers(kSineSeries, half_angle), half_angle);
  return octant < 4 ? sine : -sine;
}

Fixed FixedArcTangent2(Fixed x, Fixed y) {
  if (x == 0 && y == 0) return 0;
  const Wide across = std::abs(Wide{x}), up = std::abs(Wide{y});
  Fract tangent = DivideScaled(std::min(across, up), std::max(across, up), kFractOne);
  // The series converges slowly for large tangents: take that of half the angle.
  const bool is_halved = tangent > kTangentOfEighthPi;
  if (is_halved) {
    const auto secant_squared = uint32_t(FractMultiply(tangent, tangent)) + kFractOne;  // up to 2
    // tan(x/2) = (sec x - 1) / tan x. For a tangent of 1 the squared secant is 2, which is
    // negative as a `Fract`, but the root reads it as unsigned.
    tangent = FractDivide(FractSquareRoot(Fract(secant_squared)) - kFractOne, tangent);
  }
  const Fract series = FractMultiply(SumEvenPowers(kArcTangentSeries, tangent), tangent);
  Fixed angle = FractToFixed(FractMultiply(series, kArcTangentCorrection) * (is_halved ? 2 : 1));
  // Unfolds in this order, the sign of y last: (-1, -1) goes from pi/4 to 3pi/4 to -3pi/4.
  if (up > across) angle = kFixedHalfPi - angle;
  if (x < 0) angle = kFixedPi - angle;
  return y < 0 ? -angle : angle;
}

Fixed SlopeFromAngle(int16_t degrees) { return DoubleToFixed(-std::tan(degrees * 0.01745329252)); }

// A slope of 1 gives -45 and so 135; the steepest slopes of either sign both give 90.
int32_t AngleFromSlope(Fixed slope) {
  const int32_t degrees = FixedRound(DoubleToFixed(std::atan(-FixedToDouble(slope)) * 57.29577951));
  return degrees < 0 ? degrees + 180 : degrees;
}

Fract FindBernsteinRoot(Wide d0, Wide d1, Wide d2) {
  if (d0 == 0 && d2 == 0) return kNoRoot;
  if (d0 < 0 || (d0 == 0 && d2 > 0)) {
    d0 = -d0;
    d1 = -d1;
    d2 = -d2;
  }
  // From here on d0 is positive, or 0 with a negative d2. Coefficients that do not differ in sign
  // leave no crossing.
  if (d2 >= 0 ? d1 >= 0 : d0 == 0 && d1 <= 0) return kNoRoot;

  // Bisection, a bit of t a step. The value at the interval's start and the two differences behind it are doubled as
  // the interval is halved.
  Wide start = d0, first = d0 - d1, second = d1 - d2;
  Fract t = 0;
  for (int bit = 0; bit < 30; ++bit) {
    const Wide middle = (first + second) >> 1, drop = middle - start + first;
    // `start - drop` is twice the value at the middle. The left half is taken when that or the
    // left half's control value is negative.
    if (first - start > start || drop > start) {
      start *= 2;
      second = middle;
      t = 2 * t;
    } else {
      start -= drop;
      // All three coefficients of the right half are positive, so it has no root.
      if (middle < start && middle + second < start) return kNoRoot;
      first = middle;
      t = 2 * t + 1;
    }
  }
  return t;
}

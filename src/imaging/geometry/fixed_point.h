// Arithmetic whose results are the same bits on every machine. Products are formed in 64 bits.
#pragma once

#include <cstdint>

#include "foundation/square_root.h"

using Fixed = int32_t;  // 16.16
using Fract = int32_t;  // 2.30
using Wide = int64_t;
using Wide128 = __int128;

inline constexpr Fixed kFixedOne = 1 << 16;
inline constexpr Fract kFractOne = 1 << 30;
inline constexpr Fixed kFixedQuarterPi = 51472;
inline constexpr Fixed kFixedHalfPi = 2 * kFixedQuarterPi;
inline constexpr Fixed kFixedPi = 4 * kFixedQuarterPi;

// The low 31 bits of a number, with its sign.
constexpr int32_t WrapKeepingSign(int64_t value) { return int32_t(value & INT32_MAX) | (value < 0 ? INT32_MIN : 0); }

// Products are rounded toward zero, and wrap.
constexpr Fixed FixedMultiply(Fixed a, Fixed b) { return WrapKeepingSign(Wide{a} * b / kFixedOne); }
constexpr Fract FractMultiply(Fract a, Fract b) { return WrapKeepingSign(Wide{a} * b / kFractOne); }
constexpr int32_t ShortMultiply(int16_t a, int16_t b) { return a * b; }

// Quotients are rounded toward zero, and saturate; so does a division by 0.
Fixed FixedDivide(Fixed a, Fixed b);
Fract FractDivide(Fract a, Fract b);
inline Fixed FixedRatio(int16_t numerator, int16_t denominator) { return FixedDivide(numerator, denominator); }

int32_t MultiplyDivide(int32_t a, int32_t b, int32_t c);  // a·b / c rounded down; 0 when there is no such number

// The sign of a·b - c·d.
constexpr int CompareProducts(int32_t a, int32_t b, int32_t c, int32_t d) {
  return (Wide{a} * b > Wide{c} * d) - (Wide{a} * b < Wide{c} * d);
}

// The point at `t` between both; halves go up.
constexpr int32_t LerpFract(int32_t a, int32_t b, Fract t) {
  return int32_t((a * (Wide{kFractOne} - t) + Wide{b} * t + kFractOne / 2) >> 30);
}

// Sums wrap.
constexpr Wide WideMultiply(int32_t a, int32_t b) { return Wide{a} * b; }
constexpr Wide128 WideMultiply128(Wide a, Wide b) { return Wide128{a} * b; }
constexpr Wide WideAdd(Wide a, Wide b) { return Wide(uint64_t(a) + uint64_t(b)); }
constexpr Wide WideNegate(Wide a) { return Wide(-uint64_t(a)); }
constexpr Wide128 WideNegate128(Wide128 a) { return Wide128(-__uint128_t(a)); }
bool WideDivide(Wide dividend, int32_t divisor, int32_t& quotient);  // toward zero; answers whether it overflowed
void WideToLongs(Wide value, int32_t* high, uint32_t* low);          // either may be null

constexpr Fract FixedToFract(Fixed x) { return WrapKeepingSign(Wide{x} << 14); }
constexpr Fixed FractToFixed(Fract x) { return x >> 14; }
constexpr int32_t FixedToLong(Fixed x) { return x >> 16; }
constexpr Fixed LongToFixed(int32_t x) { return x << 16; }
constexpr int32_t FixedRound(Fixed x) { return (x >= 0x7FFF8000 || x <= -0x7FFF8000 ? x : x + kFixedOne / 2) >> 16; }
constexpr double FixedToDouble(Fixed x) { return double(x) / kFixedOne; }
constexpr double FractToDouble(Fract x) { return double(x) / kFractOne; }
constexpr double LongToDouble(int32_t x) { return x; }

// Rounds towards zero. What is too large, or no number, saturates by its sign.
int32_t DoubleToLong(double x);
inline Fixed DoubleToFixed(double x) { return DoubleToLong(x * kFixedOne); }
inline Fract DoubleToFract(double x) { return DoubleToLong(x * kFractOne); }

// Roots are rounded down.
inline uint32_t LongSquareRoot(uint32_t x) { return SquareRoot64(x); }
inline Fixed FixedSquareRoot(Fixed x) { return Fixed(SquareRoot64(uint64_t{uint32_t(x)} << 16)); }
inline Fract FractSquareRoot(Fract x) { return Fract(SquareRoot64(uint64_t{uint32_t(x)} << 30)); }
inline uint32_t VectorLength(int32_t a, int32_t b) {
  return SquareRoot64(uint64_t(Wide{a} * a) + uint64_t(Wide{b} * b));
}
inline uint32_t ShortVectorLength(int16_t a, int16_t b) { return VectorLength(a, b); }

Fract FractSine(Fixed radians);
Fixed FixedArcTangent2(Fixed x, Fixed y);  // the angle of (x, y), from -pi to pi; 0 for the origin
Fixed SlopeFromAngle(int16_t degrees);
int32_t AngleFromSlope(Fixed slope);  // in degrees, from 0 to 179

// The first t in [0, 1) at which d0·(1 - t)² + 2·d1·t·(1 - t) + d2·t² changes its sign, or `kNoRoot`. With the
// differences of a cubic's control points that is where the curve turns. Two roots close together may be missed.
inline constexpr Fract kNoRoot = -1;
Fract FindBernsteinRoot(Wide d0, Wide d1, Wide d2);

// The arithmetic that the bounds of effects and their drawing must agree on: lengths in whole pixels, offsets, and
// how far each step of an effect reaches.
#pragma once

#include <cstdint>

#include "foundation/regions/grect.h"
#include "imaging/geometry/fixed_point.h"

class CLayerFX;
enum class BevelStyle : int32_t;

void CheckEffectLogic(bool condition);  // fails with the one error that effects have

// Rounds to whole pixels, away from zero.
constexpr Fixed RoundUp16(Fixed length) {
  const int64_t magnitude = ((length < 0 ? -int64_t{length} : length) + kFixedOne - 1) / kFixedOne * kFixedOne;
  return Fixed(length < 0 ? -magnitude : std::min<int64_t>(magnitude, LongToFixed(INT16_MAX)));
}
// A blur is nothing, or at least two pixels.
constexpr Fixed RoundUpMin2(Fixed length) { return RoundUp16(length > 0 ? std::max(length, 2 * kFixedOne) : length); }
constexpr Fixed RoundUpNonZero16(Fixed length) { return length == 0 ? kFixedOne : RoundUp16(length); }
constexpr int32_t GetWholePixels(Fixed length) { return int32_t((int64_t{length} + kFixedOne - 2) >> 16); }
constexpr int32_t GetBlurKernelWidth(Fixed size) { return size < 1 ? 0 : 2 * GetWholePixels(size) + 1; }

// The whole pixels of a size: as many as the choke says are solid, and the rest is blurred.
struct BlurAndSpread {
  Fixed blur = 0;
  Fixed spread = 0;

  friend bool operator==(const BlurAndSpread&, const BlurAndSpread&) = default;
};
BlurAndSpread SplitSpread(Fixed choke, Fixed size);

// The bevel's size on each side of the edge that it lies on: an emboss has half of its size on either.
Fixed GetReliefSize(const CLayerFX& effects);

// Where a shadow falls when the light comes from `angle`.
GPoint ComputeEffectOffset(Fixed angle, int32_t distance);
Fixed MakeLightAngle(int32_t degrees, bool flip);  // from 0 to 359

// The levels over which a contour is stretched, in either order.
struct InputRange {
  int32_t first = 255;
  int32_t second = 0;

  friend bool operator==(const InputRange&, const InputRange&) = default;
};
InputRange GetBevelRange(BevelStyle style, uint8_t range, bool use_contour);
// Puts the two in order and at least one level apart. Answers how many entries of a contour each level takes.
Fixed GetInputRangeSlope(int32_t& first, int32_t& second);

enum class BoundsDirection {
  kForward,  // from a part of the layer to what it paints
  kInverse,  // from what is painted to the part of the layer that it reads
};

// How far the steps of an effect reach. Blurs and anti-aliasing are lopsided, so they have a direction.
GRect GrowBySpread(const GRect& rect, Fixed spread);  // a fraction of a pixel is the logic error
GRect GrowByDistance(const GRect& rect, int32_t pixels);
GRect GrowByBlur(const GRect& rect, int32_t pixels, BoundsDirection direction);
GRect GrowByAntiAlias(const GRect& rect, BoundsDirection direction);
GRect GrowByOffset(const GRect& rect, GPoint offset);  // moved with it and against it

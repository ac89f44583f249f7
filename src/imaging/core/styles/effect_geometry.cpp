/*
 * Works out where a light throws an effect, how a size divides into solid and blurred pixels, over
 * which levels a bevel's contour is stretched, and how far each step widens a rectangle. The
 * growing functions take a rectangle and answer the widened one, so that a caller can chain one
 * call for each step of an effect. Nothing here keeps state.
 */
#include "imaging/core/styles/effect_geometry.h"

#include <cmath>
#include <numbers>
#include <utility>

#include "foundation/exceptions.h"
#include "foundation/modulo.h"
#include "foundation/regions/rect_fitting.h"
#include "foundation/rounding.h"
#include "imaging/core/layers/layer_fx.h"
#include "imaging/core/styles/kinds/bevel_fx.h"
#include "imaging/core/styles/kinds/stroke_fx.h"

namespace {

// A distance is measured this far beyond where it is needed.
constexpr int32_t kDistanceMargin = 2;

struct Direction {
  double cos;
  double sin;
};

Direction DirectionOfDegrees(double degrees) {
  const double radians = degrees * std::numbers::pi / 180;
  return {std::cos(radians), std::sin(radians)};
}

// All come from the first eighth of the circle, so that mirrored lights give mirrored offsets.
Direction DirectionOfWholeDegrees(int32_t degrees) {
  // Needs 0 to 359, since a negative remainder would break the folding. For 240 degrees `rest` is
  // 60 and `folded` 30; the swap gives (0.5, 0.866), and two quarter turns make that (-0.5,
  // -0.866).
  const int32_t rest = degrees % 90;
  const int32_t folded = std::min(rest, 90 - rest);
  Direction direction = DirectionOfDegrees(folded);
  // The one sine that leads to ties in rounding, which the library misses by its last bit.
  if (folded == 30) direction.sin = 0.5;
  if (rest > 45) std::swap(direction.cos, direction.sin);
  for (int32_t turn = 0; turn < degrees / 90; ++turn) direction = {-direction.sin, direction.cos};
  return direction;
}

GRect Grow(const GRect& rect, int32_t before, int32_t after, BoundsDirection direction) {
  // What a pixel paints after itself is, seen from the painted pixel, read from before it, so the
  // inverse direction swaps the two reaches.
  if (direction == BoundsDirection::kInverse) std::swap(before, after);
  return GrownBy(rect, {before, before}, {after, after});
}

}  // namespace

void CheckEffectLogic(bool condition) {
  if (!condition)
    NanoTrellis::ThrowOperationFailedText(
        "$$$/Err/Coppice/LayerFX/BadLayerFXLogic=There was a logic error while processing layer effects.");
}

BlurAndSpread SplitSpread(Fixed choke, Fixed size) {
  const int32_t pixels = FixedToLong(size);
  // Halves round up: a choke of 25 percent on 10 pixels gives 2.5 + 0.5 = 3 solid ones. The blur
  // gets the remaining 7, so the two parts add up to the whole size.
  const int32_t solid = int32_t(FixedToLong(choke) / 100.0 * pixels + 0.5);
  return {LongToFixed(pixels - solid), LongToFixed(solid)};
}

Fixed GetReliefSize(const CLayerFX& effects) {
  const BevelFX& bevel = effects.Get<BevelFX>();
  const bool is_halved =
      bevel.style == BevelStyle::kEmboss || bevel.style == BevelStyle::kPillowEmboss ||
      (bevel.style == BevelStyle::kStrokeEmboss && effects.Get<StrokeFX>().position == StrokePosition::kCenter);
  return bevel.ClampedSize() >> (is_halved ? 1 : 0);
}

// The offset points away from the light, with y growing downwards: light from 120 degrees and a
// distance of 10 give (5, 9).
GPoint ComputeEffectOffset(Fixed angle, int32_t distance) {
  const Direction light = angle % kFixedOne == 0
                              ? DirectionOfWholeDegrees(FixedToLong(MakeLightAngle(FixedToLong(angle), false)))
                              : DirectionOfDegrees(FixedToDouble(angle));
  return {RoundToLong(-light.cos * distance), RoundToLong(light.sin * distance)};
}

Fixed MakeLightAngle(int32_t degrees, bool flip) {
  // Widened to 64 bits so that adding 180 can't overflow. An angle of 270, flipped, is 450 and
  // becomes 90.
  return LongToFixed(int32_t(Modulo(int64_t{degrees} + (flip ? 180 : 0), 360)));
}

// With a contour, a range of 100 gives {100, 0} for an outer bevel and {255, 155} for an inner
// one. Without a contour, and for the remaining styles, it is the full {255, 0}.
InputRange GetBevelRange(BevelStyle style, uint8_t range, bool use_contour) {
  const int32_t levels = use_contour ? range : 255;
  if (style == BevelStyle::kOuter || style == BevelStyle::kStrokeEmboss) return {levels, 0};
  if (style == BevelStyle::kInner) return {255, 255 - levels};
  return {};
}

Fixed GetInputRangeSlope(int32_t& first, int32_t& second) {
  if (first > second) std::swap(first, second);
  // Equal levels would divide by zero below. The upper one moves up, except at 255, where the
  // lower moves down: 255 twice becomes 254 and 255, with a slope of 255.
  if (first == second) {
    if (second < 255)
      ++second;
    else
      first = 254;
  }
  return DoubleToFixed(255.0 / (second - first));
}

GRect GrowBySpread(const GRect& rect, Fixed spread) {
  CheckEffectLogic(spread % kFixedOne == 0);
  return GrowByDistance(rect, std::abs(FixedToLong(spread)));
}

GRect GrowByDistance(const GRect& rect, int32_t pixels) { return GrownBy(rect, pixels + kDistanceMargin); }

GRect GrowByBlur(const GRect& rect, int32_t pixels, BoundsDirection direction) {
  if (pixels <= 0) return rect;
  // One pixel counts as two, so forward it reaches 1 before and 2 after; five pixels reach 4 and
  // 5.
  const int32_t radius = std::max(pixels, 2);
  return Grow(rect, radius - 1, radius, direction);
}

GRect GrowByAntiAlias(const GRect& rect, BoundsDirection direction) { return Grow(rect, 1, 0, direction); }

GRect GrowByOffset(const GRect& rect, GPoint offset) {
  const GPoint reach{std::abs(offset.x), std::abs(offset.y)};
  return GrownBy(rect, reach, reach);
}

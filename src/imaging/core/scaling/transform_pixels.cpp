/*
 * Replaces a channel by its scaled copy, or by a single grey pixel if it is empty before or after
 * the mapping.
 */
#include "imaging/core/scaling/transform_pixels.h"

#include "imaging/core/scaling/plane_scaler.h"

using Tamarind::Channel;

namespace {

constexpr uint8_t kMiddleGray = 128;

Interpolation ToInterpolation(int32_t code) {
  switch (code) {
    // These codes are cast as they are, so they must stay equal to the enumerators' numbers.
    case 0:
    case 1:
    case 3:
    case 4:
      return Interpolation(code);
    default:
      return Interpolation::kCubic;
  }
}

GRect GetMiddlePixel(const GRect& rect) {
  // The sum is taken in 64 bits, as two large coordinates could overflow 32.
  const int32_t left = int32_t((int64_t{rect.left} + rect.right) / 2),
                top = int32_t((int64_t{rect.top} + rect.bottom) / 2);
  return {left, top, left + 1, top + 1};
}

}  // namespace

void TransformPixels(Channel& channel, const RectMapping& mapping, int32_t interpolation, LProgressScope* progress) {
  const GRect& bounds = channel.GetBounds();
  if (bounds.IsEmpty() || mapping.MapRect(bounds).IsEmpty()) {
    channel = Channel(GetMiddlePixel(bounds), kMiddleGray);
    return;
  }
  channel = ScalePlane(channel, mapping, ToInterpolation(interpolation), progress);
}

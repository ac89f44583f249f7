#include "imaging/geometry/rect_mapping.h"

#include <limits>

#include "foundation/rounding.h"

int32_t ScaleCoordinate(int32_t value, int32_t source_size, int32_t target_size, ScaleRounding rounding) {
  if (source_size == 0) {
    if (target_size == 0 || value == 0) return value;
    return value > 0 ? std::numeric_limits<int32_t>::max() : std::numeric_limits<int32_t>::min();
  }
  // In halves of a pixel, so that centres are whole numbers.
  const int64_t divisor = 2 * int64_t{source_size};
  int64_t share = 0;
  if (rounding == ScaleRounding::kUp) share = divisor - 1;
  if (rounding == ScaleRounding::kNearest) share = source_size;
  if (rounding == ScaleRounding::kPixelCenter) share = target_size;
  const __int128 product = __int128{2} * value * target_size + share;
  const __int128 quotient = product / divisor - (product % divisor < 0 ? 1 : 0);
  const __int128 limit = std::numeric_limits<int64_t>::max();
  return Saturate<int32_t>(int64_t(quotient > limit ? limit : quotient < -limit ? -limit : quotient));
}

GRect RectMapping::MapRect(const GRect& rect) const {
  const auto map_x = [&](int32_t x, ScaleRounding rounding) {
    return target.left + ScaleCoordinate(x - source.left, source.Width(), target.Width(), rounding);
  };
  const auto map_y = [&](int32_t y, ScaleRounding rounding) {
    return target.top + ScaleCoordinate(y - source.top, source.Height(), target.Height(), rounding);
  };
  return {map_x(rect.left, ScaleRounding::kDown), map_y(rect.top, ScaleRounding::kDown),
          map_x(rect.right, ScaleRounding::kUp), map_y(rect.bottom, ScaleRounding::kUp)};
}

FloatMatrix RectMapping::GetMatrix() const {
  const double scale_x = double(target.Width()) / source.Width(), scale_y = double(target.Height()) / source.Height();
  return {
      .a = scale_x, .d = scale_y, .tx = target.left - source.left * scale_x, .ty = target.top - source.top * scale_y};
}

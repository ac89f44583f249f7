#include "document/image_scale.h"

#include <algorithm>

#include "foundation/rounding.h"
#include "imaging/pixels/tiles/channel.h"

namespace {

int32_t ScaleSide(int32_t side, double percent) {
  constexpr double kLostDigits = 1e-6;  // 35.05 % of 3000 are 1051.4999999999998
  return percent == 100 ? side : std::clamp(RoundToLong(side * percent / 100 + kLostDigits), 1, kMaxImageSide);
}

}  // namespace

ImageSize ScaleSize(ImageSize size, ImageScale scale) {
  return {ScaleSide(size.width, scale.width), ScaleSide(size.height, scale.height)};
}

ImageScale FindScale(ImageSize original, ImageSize scaled) {
  const ImageScale scale = {100.0 * scaled.width / original.width, 100.0 * scaled.height / original.height};
  for (const double percent : {scale.width, scale.height})
    if (ScaleSize(original, {percent, percent}) == scaled) return {percent, percent};
  return scale;
}

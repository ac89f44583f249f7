/*
 * Turns the slope at each pixel of a height plane into a highlight and a shadow value. Both entry
 * points share one loop and differ only in the test for which pixels are shown; the others are
 * written as 0, not left alone.
 */
#include "imaging/filters/kernels/neighbours/relief_shading.h"

namespace FilterSuite {
namespace {

struct Shade {
  uint8_t highlight = 0;
  uint8_t shadow = 0;
};

// The slopes are positive where the surface falls to the right and towards the top, so a light
// with positive x and y shines from there.
Shade ShadePatch(const Patch& p, const ReliefLight& light) {
  const double across = (p.nw + p.w + p.sw - p.ne - p.e - p.se) / 256.0;
  const double down = (p.sw + p.s + p.se - p.nw - p.n - p.ne) / 256.0;
  if (across == 0 && down == 0) return {};
  const double facing = light.x * across + light.y * down + light.z;
  if (facing <= 0) return {.shadow = kFull8};
  const int32_t level = TruncateTo<uint8_t>(facing / std::sqrt(across * across + down * down + light.flatness));
  // Level 127 gives highlight 0 and shadow 2, level 128 the reverse; level 200 gives 146 and 0.
  return {Clamp8(2 * level - 254), Clamp8(2 * (128 - level))};
}

template <class IsShown>
void ShadePlane(PlaneRows<const uint16_t> heights, PlaneRows<uint8_t> highlight, PlaneRows<uint8_t> shadow,
                int32_t rows, int32_t columns, const ReliefLight& light, const IsShown& is_shown) {
  for (int32_t y = 0; y < rows; ++y) {
    for (int32_t x = 0; x < columns; ++x) {
      const Shade shade =
          is_shown(y, x) ? ShadePatch(Patch::At(heights.Row(y + 1) + x + 1, StrideOf(heights)), light) : Shade{};
      highlight.Row(y)[x] = shade.highlight;
      shadow.Row(y)[x] = shade.shadow;
    }
  }
}

}  // namespace

void ReliefShading(PlaneRows<const uint16_t> heights, PlaneRows<uint8_t> highlight, PlaneRows<uint8_t> shadow,
                   int32_t rows, int32_t columns, const ReliefLight& light) {
  ShadePlane(heights, highlight, shadow, rows, columns, light, [](int32_t, int32_t) { return true; });
}

void MaskedReliefShading(PlaneRows<const uint16_t> heights, PlaneRows<const uint8_t> mask, PlaneRows<uint8_t> highlight,
                         PlaneRows<uint8_t> shadow, int32_t rows, int32_t columns, const ReliefLight& light) {
  ShadePlane(heights, highlight, shadow, rows, columns, light,
             [=](int32_t y, int32_t x) { return mask.Row(y)[x] != 0; });
}

}  // namespace FilterSuite

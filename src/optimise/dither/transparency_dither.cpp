/*
 * Reduces alpha to transparent or opaque in two ways. Diffusion carries what was rounded away
 * along a walk, so its rows depend on the ones before; the ordered way decides by position alone,
 * so its rows can run in parallel.
 */
#include "optimise/dither/transparency_dither.h"

#include <algorithm>

#include "foundation/parallel.h"

void CTransparencyDiffusionDither::DitherRows(const PixelRows& rows, const DitherAmounts* amounts) {
  for (int32_t row = 0; row < rows.GetCount(); ++row) {
    const std::span<NativeQuad> pixels = rows.Row(row);
    const uint8_t* weights = rows.Weights(row);
    for (auto walk = errors_.StartRow(); walk.More();) {
      const size_t x = size_t(walk.X());
      const int alpha = pixels[x].alpha + int(amount_ * float(walk.Take()));
      const bool opaque = alpha >= 128;
      SetOpaque(pixels[x], opaque);

      // At full weight, alpha 100 becomes transparent and passes on 25, 25 and 50.
      const int error = int(float(alpha - (opaque ? 255 : 0)) * (amounts && weights ? (*amounts)[weights[x]] : 1.0f));
      walk.Pass(error / 4, error / 4, error / 2);
    }
  }
}

void CTransparencyOrderedDither::DitherRows(const PixelRows& rows, const DitherAmounts*) {
  ParallelRows(rows.GetCount(), rows.rect.Width(), [&](int64_t row) {
    GPoint place{rows.rect.left, int32_t(rows.rect.top + row)};
    for (NativeQuad& pixel : rows.Row(row)) {
      // In an area of one alpha so many sixteenths of the pixels become opaque, those with the highest thresholds.
      const int opaque_sixteenths = std::max(0, pixel.alpha - 1) / 15;
      // Alpha 128 gives 127 / 15 = 8, so thresholds from 128 up turn opaque.
      SetOpaque(pixel, matrix_.At(place.x++, place.y) / 16 >= 16 - opaque_sixteenths);
    }
  });
}

// How all that scales, turns or distorts pictures mixes their pixels: colours count as much as they are seen, so that
// neither what lies unseen under transparency nor a faint shadow bleeds into the edges.
#pragma once

#include <algorithm>
#include <functional>

#include "imaging/pixels/scaling/line_bands.h"

// What a pass mixes. Without an alpha all pixels count alike, and so do those of which nothing is seen.
class MixedPixels {
 public:
  explicit MixedPixels(const Tamarind::Channel& pixels, const Tamarind::Channel* alpha = nullptr,
                       Background background = kExtendEdges);
  MixedPixels(const PixelPlane& plane, Background background);

  // Has `mix(samples, result)` make `count` pixels of those in `rect`. It gets them as `ReadBand` lays them out, as
  // bytes or as floats, and may change them.
  template <class Mix>
  void MixBand(const VRect& rect, bool transposed, uint8_t* result, size_t count, const Mix& mix) const {
    std::vector<uint8_t> pixels = ReadBand(pixels_, rect, transposed, background_);
    std::vector<float> shares = ReadShares(rect, transposed);
    if (shares.empty()) return mix(pixels.data(), result);
    std::vector<float> colors(pixels.size()), color_sums(count), share_sums(count);
    std::transform(pixels.begin(), pixels.end(), shares.begin(), colors.begin(), std::multiplies<float>());
    mix(pixels.data(), result);
    mix(colors.data(), color_sums.data());
    mix(shares.data(), share_sums.data());
    for (size_t i = 0; i < count; ++i)
      if (share_sums[i] >= 0.5f) result[i] = uint8_t(std::clamp(color_sums[i] / share_sums[i] + 0.5f, 0.0f, 255.0f));
  }

 private:
  std::vector<float> ReadShares(const VRect& rect, bool transposed) const;  // none where all count alike

  Tamarind::Channel pixels_;
  std::optional<Tamarind::Channel> alpha_;
  Background background_;
};

// What `pass(source, result)` makes for the next pass, of the pixels and of their alpha.
template <class Pass>
CountedBlockRef MakePlaneBetween(const PixelPlane& source, const VRect& bounds, const Pass& pass) {
  const CountedBlockRef result = MakeZeroPlane(bounds);
  pass(source, *result);
  if (source.alpha) result->alpha = MakePlaneBetween(*source.alpha, bounds, pass);
  return result;
}

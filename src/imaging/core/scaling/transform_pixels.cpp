#include "imaging/core/scaling/transform_pixels.h"

#include "framework/core/progress_scope.h"
#include "imaging/core/scaling/color_spread.h"
#include "imaging/core/scaling/plane_scaler.h"

using Tamarind::Channel;
using Tamarind::ImageTileArray;
using Tamarind::kAlphaChannel;

namespace {

constexpr uint8_t kMiddleGray = 128;

Interpolation ToInterpolation(int32_t code) {
  switch (code) {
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
  const int32_t left = int32_t((int64_t{rect.left} + rect.right) / 2),
                top = int32_t((int64_t{rect.top} + rect.bottom) / 2);
  return {left, top, left + 1, top + 1};
}

}  // namespace

void TransformPixels(Channel& channel, const RectMapping& mapping, int32_t interpolation, bool extend_edges,
                     uint8_t fill, LProgressScope* progress) {
  const GRect& bounds = channel.GetBounds();
  if (bounds.IsEmpty() || mapping.MapRect(bounds).IsEmpty()) {
    channel = Channel(GetMiddlePixel(bounds), kMiddleGray);
    return;
  }
  channel = ScalePlane(channel, mapping, ToInterpolation(interpolation),
                       extend_edges ? std::nullopt : std::optional(fill), progress);
}

void TransformPixels(ImageTileArray& image, const RectMapping& mapping, int32_t interpolation,
                     LProgressScope* progress) {
  const GRect content = image.GetContentBounds();
  if (content.IsEmpty() || mapping.MapRect(content).IsEmpty()) {
    image.Reset(GetMiddlePixel(content.IsEmpty() ? image.GetBounds() : content), kMiddleGray, 0, image.HasAlpha());
    return;
  }
  ImageTileArray result = image;
  result.SetBounds(content);
  if (image.HasAlpha() && ToInterpolation(interpolation) != Interpolation::kNearest) SpreadColors(result);

  result.ProcessChannels(
      [&](Channel& channel, uint8_t edge_value, LProgressScope& step) {
        const bool is_alpha = edge_value == 0;  // beyond a layer's edges its colours go on and its opacity ends
        channel = ScalePlane(channel, mapping, ToInterpolation(interpolation),
                             is_alpha ? std::optional<uint8_t>(0) : std::nullopt, &step);
      },
      progress);
  image = result;
}

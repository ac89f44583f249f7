#include "plugin/editor/frame_cache_source.h"

#include "framework/core/progress_scope.h"
#include "imaging/pixels/scaling/transform_pixels.h"
#include "imaging/pixels/tiles/image_tile.h"
#include "imaging/suites/sample_math.h"
#include "imaging/suites/shared_tables.h"

namespace {

// Makes each colour what `combine` says of it and of its alpha.
template <class Combine>
void CombineWithAlpha(Tamarind::ImageTileArray& image, Combine combine) {
  if (image.IsOpaque()) return;
  image.ProcessTiles(image.GetBounds(), [&](Tamarind::ImageTile& tile) {
    for (int channel = 0; channel < tile.GetChannelCount(); ++channel) {
      for (int32_t y = 0; y < tile.GetBounds().Height(); ++y) {
        uint8_t* colors = tile.GetPlane(channel) + y * tile.GetRowBytes();
        const uint8_t* alphas = tile.GetMask() + y * tile.GetRowBytes();
        for (int32_t x = 0; x < tile.GetWidth(); ++x) colors[x] = combine(colors[x], alphas[x]);
      }
    }
    return true;
  });
}

void ScaleImage(Tamarind::ImageTileArray& image, const RectMapping& mapping, ResampleMethod method,
                LProgressScope& progress) {
  if (method != ResampleMethod::kBicubicSmoother && method != ResampleMethod::kBicubicSharper)
    return ResampleImage(image, mapping.source, mapping.target, method, &progress);
  // Only the editor's own kernels tell these two from the plain bicubic one. They know nothing of alpha, so that
  // colours are multiplied by it on the way, and count as much as they are seen.
  CombineWithAlpha(image, Mul8);
  image.ProcessChannels([&](Tamarind::Channel& channel, uint8_t,
                            LProgressScope& step) { TransformPixels(channel, mapping, int32_t(method), &step); },
                        &progress);
  CombineWithAlpha(image, Quotient8);
}

}  // namespace

Tamarind::ImageTileArray VDFrameCacheSource::RenderFrame(int32_t frame, FrameSetID, LProgressScope* progress) {
  const bool scaled = document_ != bounds_;
  LProgressScope reading(progress, scaled ? 0.75 : 1);
  Tamarind::ImageTileArray pixels = reader_.ReadFrame(frame, reading);
  if (scaled) {
    LProgressScope scaling(progress);
    ScaleImage(pixels, {document_, bounds_}, method_, scaling);
  }
  return pixels;
}

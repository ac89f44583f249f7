#include "plugin/editor/frame_cache_source.h"

#include "framework/core/progress_scope.h"
#include "imaging/pixels/scaling/transform_handles.h"

namespace {

void ScaleImage(Tamarind::ImageTileArray& image, const RectMapping& mapping, ResampleMethod method,
                LProgressScope& progress) {
  if (method != ResampleMethod::kBicubicSmoother && method != ResampleMethod::kBicubicSharper)
    return ResampleImage(image, mapping.source, mapping.target, method, &progress);
  // Only the editor's own kernels tell these two from the plain bicubic one.
  Tamarind::ScalingTransform(mapping.source, mapping.target)
      .TransformPixels(image, int32_t(method), kExtendEdges, &progress);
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

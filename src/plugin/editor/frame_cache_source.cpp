#include "plugin/editor/frame_cache_source.h"

#include "framework/core/progress_scope.h"

Tamarind::ImageTileArray VDFrameCacheSource::RenderFrame(int32_t frame, FrameSetID, LProgressScope* progress) {
  const bool scaled = document_ != bounds_;
  LProgressScope reading(progress, scaled ? 0.75 : 1);
  Tamarind::ImageTileArray pixels = reader_.ReadFrame(frame, reading);
  if (scaled) {
    LProgressScope scaling(progress);
    ResampleImage(pixels, document_, bounds_, method_, &scaling);
  }
  return pixels;
}

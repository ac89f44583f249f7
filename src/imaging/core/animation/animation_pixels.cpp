#include "framework/core/progress_scope.h"
#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"

namespace Tamarind {

ImageTileArray Animation::GetFramePixels(int32_t frame, LProgressScope* progress, FrameSetID set) {
  const bool current = IsCurrent(frame, set);
  const ImageCompositeCache& kept = current ? image_.GetCompositeCache() : GetFrame(frame, set).GetCompositeCache();
  if (kept.IsValid()) {
    if (progress) progress->SetProgress(1);
    return *kept.GetValidPixels();
  }
  if (frame_renderer_) return RenderFrame(frame, Resolve(set), progress);
  if (current) return image_.GetComposite(progress);

  // The layers show another frame: let those of a copy show this one.
  CImage copy(image_);
  GetAnimation(copy).SetCurrentFrame(frame, set);
  const ImageTileArray pixels = copy.GetComposite(progress);
  FrameForWriting(frame, set).GetCompositeCache() = copy.GetCompositeCache();
  return pixels;
}

// In any other frame the layer that has changed may stand anywhere.
GRect Animation::GetChangedFrameArea(int32_t frame, FrameSetID /*changed_set*/, const GRect& rect,
                                     FrameSetID set) const {
  return IsCurrent(frame, set) ? rect : image_.GetBounds();
}

ImageTileArray Animation::RenderFrame(int32_t frame, FrameSetID set, LProgressScope* progress) {
  const ImageTileArray pixels = frame_renderer_->RenderFrame(frame, set, progress);
  ImageCompositeCache& kept = FrameForWriting(frame, set).GetCompositeCache();
  kept.SetComposite(pixels);
  if (IsCurrent(frame, set)) image_.SetCompositeCache(kept);
  return pixels;
}

}  // namespace Tamarind

#include <algorithm>

#include "framework/core/progress_scope.h"
#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"

namespace Tamarind {

namespace {

// Makes a source of scaled fills of anything that fills tiles.
class FilledSource : public ImageTileSource {
 public:
  FilledSource(const GRect& bounds, TileFiller fill) : bounds_(bounds), fill_(std::move(fill)) {}

  GRect GetBounds() const override { return bounds_; }
  void FillTile(ImageTile& tile) const override { fill_(tile); }

 private:
  GRect bounds_;
  TileFiller fill_;
};

}  // namespace

const ImageCompositeCache& Animation::GetFrameCache(int32_t frame, FrameSetID set) const {
  return IsCurrent(frame, set) ? image_.GetCompositeCache() : GetFrame(frame, set).GetCompositeCache();
}

ImageTileArray Animation::GetFramePixels(int32_t frame, LProgressScope* progress, FrameSetID set) {
  frame = std::min(frame, GetFrameCount(set) - 1);
  const ImageCompositeCache& kept = GetFrameCache(frame, set);
  if (kept.IsValid()) {
    if (progress) progress->SetProgress(1);
    return *kept.GetValidPixels();
  }
  if (frame_renderer_) return RenderFrame(frame, Resolve(set), progress);
  if (IsCurrent(frame, set)) return image_.GetComposite(progress);

  // The layers show another frame: let those of a copy show this one.
  CImage copy(image_);
  GetAnimation(copy).SetCurrentFrame(frame, set);
  const ImageTileArray pixels = copy.GetComposite(progress);
  // The copy keeps nothing of a single layer. It must be kept here, or each thread that asks would store it anew.
  if (!LayerCompositeSource(image_).IsLarge()) FrameForWriting(frame, set).GetCompositeCache().SetComposite(pixels);
  return pixels;
}

void Animation::SetFrameComposite(int32_t frame, FrameSetID set, const CImage& source) {
  FrameForWriting(frame, set).GetCompositeCache() = source.GetCompositeCache();
  if (IsCurrent(frame, set)) image_.SetCompositeCache(source.GetCompositeCache());
}

void Animation::HoldFrameCaches() {
  ModifyRecords(Records::kOtherFrames, [](CFrameInfo& frame) { frame.GetCompositeCache().Hold(); });
}

void Animation::ReleaseFrameCaches() {
  ModifyRecords(Records::kOtherFrames, [](CFrameInfo& frame) { frame.GetCompositeCache().Release(); });
}

// Where frames come from outside, the layers may hold another one than is shown: then the image keeps its composite.
void Animation::Toss() {
  for (auto& [id, frame] : frames_) frame.GetCompositeCache().Purge();
  if (!frame_renderer_) image_.SetCompositeCache({});
}

void GetThumbnail(const CImage& image, ImageTile& tile, const GRect& rect, LProgressScope* progress) {
  FillScaledFromRect(tile, rect, FilledSource(image.GetBounds(), [&](ImageTile& row) { image.CompositeTile(row); }),
                     progress);
}

void Animation::GetFrameThumbnail(int32_t frame, const GRect& rect, ImageTile& tile, LProgressScope* progress,
                                  FrameSetID set) {
  if (!HasFrameSet(set) || GetFrameCount(set) == 0) return tile.Clear();
  const ImageTileArray pixels = GetFramePixels(std::clamp(frame, 0, GetFrameCount(set) - 1), progress, set);
  FillScaledFromRect(tile, rect, FilledSource(pixels.GetBounds(), [&](ImageTile& row) { pixels.ReadTile(row); }));
}

void Animation::GetFrameThumbnail(int32_t frame, ImageTile& tile, LProgressScope* progress, FrameSetID set) {
  GetFrameThumbnail(frame, image_.GetBounds(), tile, progress, set);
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

#include "imaging/core/image/invalidation.h"

#include "framework/core/error_reporter.h"
#include "imaging/core/image/image.h"

void ImageInvalidation::MergeWith(const ImageInvalidation& other) {
  if (layer != other.layer) layer = kNoLayer;
  rect.UnionWith(other.rect);
  pixels_changed |= other.pixels_changed;
  all_frames |= other.all_frames;
  if (reason == other.reason || other.reason == ChangeReason::kUnspecified) return;
  if (reason != ChangeReason::kUnspecified)
    reason = layer == kNoLayer ? ChangeReason::kWholeImage : ChangeReason::kWholeLayer;
}

void CImage::Invalidate(const ImageInvalidation& change) {
  if (change.pixels_changed) composite_cache_.InvalidateRect(change.rect);
  for (const auto& extension : extensions_) extension->ImageDidChange(change);
  Report(change);
}

void CImage::InvalidateWholeLayer(const CLayer& layer, ChangeReason reason) {
  Invalidate({.rect = GetBounds(),
              .layer = layer.GetLayerID(),
              .pixels_changed = !GetBounds().IsEmpty(),
              .all_frames = true,
              .reason = reason});
}

void CImage::Report(ImageInvalidation change) {
  if (!IsDeferringInvalidation())
    BroadcastMessageNoThrow(kImageChangedMessage, &change);
  else if (deferred_change_)
    deferred_change_->MergeWith(change);
  else
    deferred_change_ = change;
}

// Also runs while a failure is on its way, so one of a listener is shown later.
void CImage::EndInvalDefer() noexcept {
  if (--defer_depth_ > 0) return;
  if (std::optional<ImageInvalidation> change = std::exchange(deferred_change_, std::nullopt))
    BroadcastMessageNoThrow(kImageChangedMessage, &*change);
  for (const auto& layer : layers_) {
    try {
      layer->FlushDeferredChanges();
    } catch (...) {
      UDeferredErrorReporter().ReportCurrentException();
    }
  }
}

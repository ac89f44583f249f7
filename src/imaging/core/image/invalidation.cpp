/*
 * Carries word of a change from where it happens to those who depend on it. Invalidate first
 * brings the cache and the compositor up to date, then tells the extensions, and last hands the
 * change to Report. Report broadcasts it at once, or merges it into `deferred_change_` while a
 * deferral is open. When the outermost deferral ends, the merged change goes out as one report and
 * the layers flush what they held back.
 */
#include "imaging/core/image/invalidation.h"

#include "framework/core/error_reporter.h"
#include "imaging/core/image/compositor.h"
#include "imaging/core/image/image.h"

void ImageInvalidation::MergeWith(const ImageInvalidation& other) {
  // Once two layers are mixed, the report names none, and it stays so, because a later change to a
  // layer differs from kNoLayer too.
  if (layer != other.layer) {
    layer = kNoLayer;
    position = -1;
  }
  rect.UnionWith(other.rect);
  pixels_changed |= other.pixels_changed;
  empty_change &= other.empty_change;
  all_frames |= other.all_frames && other.pixels_changed;
  if (reason == other.reason || other.reason == ChangeReason::kUnspecified) return;
  // Opacity and name changed on one layer give kWholeLayer, but on two layers kWholeImage. A
  // report that began as kUnspecified stays so.
  if (reason != ChangeReason::kUnspecified)
    reason = layer == kNoLayer ? ChangeReason::kWholeImage : ChangeReason::kWholeLayer;
}

void CImage::Invalidate(ImageInvalidation change) {
  if (change.layer != kNoLayer && change.position < 0) change.position = GetLayerPositionByID(change.layer);
  // The cache must forget the area before anyone is told, or a listener that draws at once would
  // get old pixels.
  if (change.pixels_changed) composite_cache_.InvalidateRect(change.rect);
  if (change.pixels_changed && compositor_) compositor_->ImageDidInvalidate(*this, change);
  for (const auto& extension : extensions_) extension->ImageDidChange(change);
  Report(change);
}

void CImage::InvalidateLayer(LayerID id, const GRect& rect, bool pixels_changed, bool all_frames, ChangeReason reason) {
  // An empty rectangle can't change pixels, so both flags are dropped, but the change is still
  // reported.
  pixels_changed &= !rect.IsEmpty();
  Invalidate({.rect = rect,
              .layer = id,
              .pixels_changed = pixels_changed,
              .all_frames = all_frames && pixels_changed,
              .reason = reason});
}

void CImage::Report(ImageInvalidation change) {
  if (!IsDeferringInvalidation()) return BroadcastMessageNoThrow(kImageChangedMessage, &change);
  if (deferred_change_)
    deferred_change_->MergeWith(change);
  else
    deferred_change_ = change;
  // Listeners given to BeginInvalDefer hear of each change unmerged and at once, even while the
  // others wait.
  deferral_.BroadcastMessageNoThrow(kImageChangedMessage, &change);
}

void CImage::BeginInvalDefer(SListener* listener) {
  if (listener) deferral_.AddListener(listener);
  ++defer_depth_;
}

// Runs even while a failure is on its way, so a listener's own failure is shown later.
void CImage::EndInvalDefer(SListener* listener, std::optional<ImageInvalidation>* merged) noexcept {
  // This is a copy of all that was merged since the outermost deferral began, and the pending
  // change stays in place for the broadcast.
  if (merged) *merged = deferred_change_;
  if (listener) deferral_.RemoveListener(listener);
  if (--defer_depth_ > 0) return;
  // The pending change is cleared before the broadcast, so whatever a listener changes in response
  // starts a new report.
  if (std::optional<ImageInvalidation> change = std::exchange(deferred_change_, std::nullopt))
    BroadcastMessageNoThrow(kImageChangedMessage, &*change);
  for (const auto& layer : layers_) {
    // Each layer has its own try, so one failure doesn't keep the rest from flushing. An exception
    // that left this noexcept function would end the program.
    try {
      layer->FlushDeferredChanges();
    } catch (...) {
      UDeferredErrorReporter().ReportCurrentException();
    }
  }
}

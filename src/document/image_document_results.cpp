// The image document's optimised results: all come from its manager.
#include "document/image_document.h"
#include "document/optimization_manager.h"
#include "document/slice_preview_indicator.h"
#include "framework/core/progress_scope.h"

using Tamarind::ImageTileArray;

COptimizationManager& CImageDocument::GetOptimizationManager() const {
  if (!manager_) {
    auto& self = const_cast<CImageDocument&>(*this);  // results are a cache: having one changes no document
    manager_ = std::make_unique<COptimizationManager>(self);
    manager_->AddListener(&self);
  }
  return *manager_;
}

SlicePreviewStateIndicator& CImageDocument::GetSlicePreviewIndicator() {
  if (!indicator_) indicator_ = std::make_unique<SlicePreviewStateIndicator>(*this);
  return *indicator_;
}

ImageTileArray CImageDocument::GetOptimizedTiles(const COptimizationSettings& settings, LProgressScope& progress) {
  return GetOptimizationManager().GetOptimizedImage(settings, progress);
}

ImageTileArray CImageDocument::GetOptimizedDisplayTiles(const COptimizationSettings& settings,
                                                        LProgressScope& progress) {
  return GetOptimizationManager().GetBrowserDitheredImage(settings, progress);
}

ImageTileArray CImageDocument::OptimizeTiles(const COptimizationSettings& settings, LProgressScope& progress) {
  return GetOptimizationManager().MakeOptimizedImage(settings, progress);
}

ColorTable CImageDocument::GetColorTable(const COptimizationSettings& settings, SliceGroupID key) {
  return GetOptimizationManager().GetFinalColorTable(settings, key);
}

ColorTable CImageDocument::GetColorTableForKey(const COptimizationSettings& settings, SliceGroupID key) {
  return GetOptimizationManager().GetGeneratedColorTable(settings, key);
}

int64_t CImageDocument::GetOptimizedFileSize(const COptimizationSettings& settings, SliceID slice) {
  LProgressScope unseen;
  return GetOptimizationManager().GetFileSize(settings, slice, unseen);
}

bool CImageDocument::NeedsOptimization(const COptimizationSettings& settings) const {
  return !GetOptimizationManager().IsOptimized(settings);
}

bool CImageDocument::IsTargetUnavailable(const COptimizationSettings& settings, SliceGroupID key) const {
  return !GetOptimizationManager().IsColorTableCached(settings, key);
}

void CImageDocument::ReleaseOptimizationCaches() {
  if (manager_) manager_->FlushCaches();
}

void CImageDocument::RefreshTargets() {
  ReleaseOptimizationCaches();
  Tell({kTargetSettingsChangedMessage});
}

#include "document/optimization_manager.h"

#include <algorithm>

#include "document/image_document.h"
#include "framework/core/progress_scope.h"
#include "framework/core/properties/property_scope.h"
#include "imaging/colors/srgb_choice.h"
#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"
#include "metadata/target_metadata.h"

using Tamarind::ImageTileArray;

const MessageId COptimizationManager::kOptimizedImageValidatedMessage = MessageFromString("OptimizedImageValidated");

namespace {

// What an image tells when nothing of it can be relied on any more.
constexpr MessageId kUpheavals[] = {kImageAssignedMessage,        kImageSizeChangedMessage,
                                    kExtraChannelsChangedMessage, Tamarind::kFrameListChangedMessage,
                                    Tamarind::kFrameMovedMessage, Tamarind::kFrameLayersChangedMessage};

constexpr SliceGroupID kNoGroup{-1};

bool OptimizesByItself() { return GetGlobalProperties().GetInteger("AutoOptimize", 0) != 0; }

bool HasFormat(const COptimizationSettings& settings, SliceGroupID group) {
  return CanWriteFormat(settings.GetTargetSettings(group).file_format);
}

// Merged reports have lost their reasons.
bool MayChangeTiming(ChangeReason reason) {
  return reason == ChangeReason::kFrameProperty || reason == ChangeReason::kLoopCount ||
         reason == ChangeReason::kWholeImage || reason == ChangeReason::kWholeLayer ||
         reason == ChangeReason::kUnspecified;
}

}  // namespace

COptimizationManager::COptimizationManager(CImageDocument& document)
    : document_(document), targets_(document.GetDocData()) {
  document.AddEarlyListener(this);
  document.GetDocData().GetImage().AddListener(this);
  for (const char* key : {kConvertToSRGBKey, "UseBoundingBoxOptimization", "UseRedundantPixelRemovalOptimization"})
    GetTransientProperties().AddPropertyListener(key, this);
}

COptimizationManager::~COptimizationManager() = default;

ImageTileArray COptimizationManager::MakeOptimizedImage(const COptimizationSettings& settings,
                                                        LProgressScope& progress) {
  FollowSlices();
  if (IsOptimized(settings)) {
    progress.SetProgress(1);
    return GetCachedImage(settings);
  }
  const FileExtras extras = GetExtras();
  LProgressScope optimizing(&progress, 0.5, progress.GetMessage());
  const ImageTileArray page =
      targets_.MakeOptimizedImage(settings, CollectTargets(settings), false, extras, &optimizing);
  LProgressScope measuring(&progress, 1, progress.GetMessage());
  targets_.MakeFileSize(settings, ListFiles(settings, std::nullopt), extras, &measuring);
  COptimizationSettings validated = settings;  // a listener may change the caller's
  BroadcastMessage(kOptimizedImageValidatedMessage, &validated);
  progress.SetProgress(1);
  return page;
}

ImageTileArray COptimizationManager::GetCachedImage(const COptimizationSettings& settings, bool browser_dither) {
  return targets_.GetCachedOptimizedImage(settings, CollectTargets(settings), browser_dither);
}

ImageTileArray COptimizationManager::GetOptimizedImage(const COptimizationSettings& settings,
                                                       LProgressScope& progress) {
  if (OptimizesByItself()) return MakeOptimizedImage(settings, progress);
  progress.SetProgress(1);
  return GetCachedImage(settings);
}

ImageTileArray COptimizationManager::GetBrowserDitheredImage(const COptimizationSettings& settings,
                                                             LProgressScope& progress) {
  if (OptimizesByItself()) return MakeBrowserDitheredImage(settings, progress);
  progress.SetProgress(1);
  return GetCachedImage(settings, true);
}

ImageTileArray COptimizationManager::MakeBrowserDitheredImage(const COptimizationSettings& settings,
                                                              LProgressScope& progress) {
  FollowSlices();
  LProgressScope optimizing(&progress, 0.8, progress.GetMessage());
  if (!IsOptimized(settings)) MakeOptimizedImage(settings, optimizing);
  LProgressScope dithering(&progress, 1, progress.GetMessage());
  const ImageTileArray page =
      targets_.MakeOptimizedImage(settings, CollectTargets(settings), true, GetExtras(), &dithering);
  progress.SetProgress(1);
  return page;
}

bool COptimizationManager::IsOptimized(const COptimizationSettings& settings) const {
  return targets_.IsOptimizedImageCached(settings, CollectTargets(settings), false) &&
         targets_.PeekFileSize(settings, ListFiles(settings, std::nullopt), GetExtras().metadata);
}

bool COptimizationManager::IsOptimized(const COptimizationSettings& settings, SliceID slice) const {
  const std::vector<TargetSlice> files = ListFiles(settings, slice);
  TargetRegions targets = CollectTargets(settings);
  std::erase_if(targets, [&](const auto& target) {
    return std::ranges::none_of(files, [&](const TargetSlice& file) { return target.second.Intersects(file.bounds); });
  });
  return targets_.IsOptimizedImageCached(settings, targets, false) && PeekFileSize(settings, slice);
}

bool COptimizationManager::IsBrowserDithered(const COptimizationSettings& settings) const {
  return targets_.IsOptimizedImageCached(settings, CollectTargets(settings), true);
}

int64_t COptimizationManager::MakeFileSize(const COptimizationSettings& settings, SliceID slice,
                                           LProgressScope& progress) {
  return MakeFileSize(settings, std::vector{slice}, progress);
}

int64_t COptimizationManager::MakeFileSize(const COptimizationSettings& settings, const std::vector<SliceID>& slices,
                                           LProgressScope& progress) {
  FollowSlices();
  std::vector<TargetSlice> files;
  for (SliceID slice : slices)
    for (const TargetSlice& file : ListFiles(settings, slice)) files.push_back(file);
  return targets_.MakeFileSize(settings, files, GetExtras(), &progress);
}

int64_t COptimizationManager::GetFileSize(const COptimizationSettings& settings, SliceID slice,
                                          LProgressScope& progress) {
  try {
    return MakeFileSize(settings, slice, progress);
  } catch (...) {
    return -1;
  }
}

std::optional<int64_t> COptimizationManager::PeekFileSize(const COptimizationSettings& settings, SliceID slice) const {
  return targets_.PeekFileSize(settings, ListFiles(settings, slice), GetExtras().metadata);
}

ColorTable COptimizationManager::GetFinalColorTable(const COptimizationSettings& settings, SliceGroupID group,
                                                    LProgressScope* progress) {
  if (!HasFormat(settings, group)) return {};
  FollowSlices();
  return targets_.GetFinalColorTable(settings.GetTargetSettings(group), GetFrameSet(), group, progress);
}

ColorTable COptimizationManager::GetGeneratedColorTable(const COptimizationSettings& settings, SliceGroupID group,
                                                        LProgressScope* progress) {
  if (!HasFormat(settings, group)) return {};
  FollowSlices();
  return ColorTable(
      targets_.GetGeneratedColorTable(settings.GetTargetSettings(group), GetFrameSet(), group, progress).GetColors());
}

ColorTable COptimizationManager::PeekFinalColorTable(const COptimizationSettings& settings, SliceGroupID group) const {
  if (!HasFormat(settings, group)) return {};
  return targets_.PeekFinalColorTable(settings.GetTargetSettings(group), GetFrameSet(), group);
}

ColorTable COptimizationManager::PeekGeneratedColorTable(const COptimizationSettings& settings,
                                                         SliceGroupID group) const {
  if (!HasFormat(settings, group)) return {};
  return targets_.PeekGeneratedColorTable(settings.GetTargetSettings(group), GetFrameSet(), group);
}

bool COptimizationManager::IsColorTableCached(const COptimizationSettings& settings, SliceGroupID group) const {
  return !HasFormat(settings, group) ||
         targets_.IsColorTableCached(settings.GetTargetSettings(group), GetFrameSet(), group);
}

void COptimizationManager::FlushCaches() { targets_.ClearCaches(); }

void COptimizationManager::ListenToMessage(MessageId message, void* parameter) {
  if (message == kImageChangedMessage) {
    FollowImage(*static_cast<const ImageInvalidation*>(parameter));
  } else if (message == CImageDocument::kSliceListChangedMessage) {
    FollowSlices();
  } else if (message == PropertyChangedMessage() || std::ranges::count(kUpheavals, message) > 0) {
    FlushCaches();
  }
}

void COptimizationManager::FollowImage(const ImageInvalidation& change) {
  // What the current frame doesn't show may still be seen in others.
  const bool is_elsewhere = change.all_frames && (!change.pixels_changed || change.rect.IsEmpty());
  if (is_elsewhere || change.reason == ChangeReason::kExtraChannels) return FlushCaches();
  if (change.pixels_changed) targets_.InvalidateFrameArea(GetFrameSet(), change.rect);
  if (MayChangeTiming(change.reason)) targets_.InvalidateTiming();
}

// Called before each piece of work, too: a new image refits the slices without a message, and other listeners may hear
// of a change first.
void COptimizationManager::FollowSlices() {
  if (slices_.SharesRecordWith(document_.GetSliceLists())) return;
  std::map<SliceGroupID, GRegion> regions = CollectGroupRegions(document_.GetDocData());
  regions.erase(kNoGroup);
  GRegion changed;
  for (const auto& [group, before] : regions_) {
    const auto now = regions.find(group);
    if (now == regions.end() || now->second != before) changed |= before;
  }
  slices_ = document_.GetSliceLists();
  regions_ = std::move(regions);
  targets_.InvalidateArea(changed);
}

FrameSetID COptimizationManager::GetFrameSet() const {
  return document_.GetDocData().GetAnimation().GetCurrentFrameSet();
}

TargetRegions COptimizationManager::CollectTargets(const COptimizationSettings& settings) const {
  const CImageDocData& data = document_.GetDocData();
  const int32_t frame = data.GetAnimation().GetCurrentFrame();
  TargetRegions targets = CollectTargetRegions(data, {GetFrameSet(), frame, GetFrameSet(), frame});
  std::erase_if(targets, [&](const auto& target) { return !HasFormat(settings, target.first.group); });
  return targets;
}

std::vector<TargetSlice> COptimizationManager::ListFiles(const COptimizationSettings& settings,
                                                         std::optional<SliceID> slice) const {
  std::vector<TargetSlice> files = targets_.ListFiles(slice, GetFrameSet());
  std::erase_if(files, [&](const TargetSlice& file) { return !HasFormat(settings, file.group); });
  return files;
}

// The extras as a save makes them.
FileExtras COptimizationManager::GetExtras() const {
  CImageDocData& data = document_.GetDocData();
  const auto make_records = [this, &data](FileFormat format, const GRect& cell) {
    AddTargetMetadata(data, {GetFormatDescription(format).mime_type, cell.Width(), cell.Height()},
                      data.GetOutputSettings().metadata, document_.GetImageSource().GetDocumentPath());
    return data.GetImageResources();
  };
  return {{data.GetText(DocText::kCaption), data.GetText(DocText::kCopyright), data.GetOutputSettings().metadata},
          make_records};
}

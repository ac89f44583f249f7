#include "optimise/targets/target_manager.h"

#include <algorithm>
#include <utility>

#include "formats/jpeg/jpeg_format.h"
#include "framework/core/progress_scope.h"
#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"
#include "imaging/editing/image_editor.h"
#include "optimise/targets/frame_layer_image.h"
#include "optimise/targets/matted_source.h"
#include "optimise/targets/output_profile.h"
#include "optimise/targets/target_regions.h"
#include "target_settings/settings_comparison.h"
#include "webdoc/image_doc_data.h"

using Tamarind::Channel;
using Tamarind::ImageTileArray;

namespace {

bool IsIndexed(const TargetSettings& settings) { return GetFormatCapabilities(settings.file_format).indexed; }

}  // namespace

CTargetManager::CTargetManager(CImageDocData& document)
    : document_(document), source_(document), zones_(document), indexed_(document, source_, zones_) {
  SetTossable(true);  // but for the length of each request
}

bool CTargetManager::FrameSetsMatch(FrameSetID a, FrameSetID b, const GRect& rect) {
  return source_.FrameSetsMatch(a, b, rect);
}

int32_t CTargetManager::CountDistinctFrames(FrameSetID frame_set, SliceGroupID group) {
  return source_.CountDistinctFrames(frame_set, GetRegion(group));
}

void CTargetManager::Prepare(const COptimizationSettings& settings, std::span<const TargetFrame> frames,
                             LProgressScope* progress) {
  const StKeepMemory keep(*this);
  std::vector<TargetRequest> requests;
  for (const TargetFrame& frame : frames)
    if (const TargetSettings& target = settings.GetTargetSettings(frame.group); IsIndexed(target))
      requests.push_back(MakeRequest(target, frame));
  indexed_.MakeSideBySide(std::move(requests), progress);
}

Channel CTargetManager::MakeColorIndexChannel(const COptimizationSettings& settings, const TargetFrame& frame,
                                              LProgressScope* progress) {
  const StKeepMemory keep(*this);
  return indexed_.MakeIndexes(MakeRequest(settings.GetTargetSettings(frame.group), frame), progress);
}

std::vector<TargetFrame> CTargetManager::ListFrames(const COptimizationSettings& settings, const TargetSlice& slice) {
  const int32_t count = CountDistinctFrames(slice.frame_set, slice.group);
  const bool all = GetFormatCapabilities(settings.GetTargetSettings(slice.group).file_format).animation;
  std::vector<TargetFrame> frames;
  if (all || count == 1) {
    for (int32_t i = 0; i < count; ++i) frames.push_back({slice.group, slice.frame_set, i});
  } else {
    frames.push_back({slice.group, slice.frame_set, document_.GetAnimation().GetCurrentFrame(slice.frame_set)});
  }
  return frames;
}

TargetFile CTargetManager::MakeTargetFile(const COptimizationSettings& settings, const TargetSlice& slice,
                                          const FormatMetadata& metadata, const ImageResources& resources,
                                          LProgressScope* progress) {
  const StKeepMemory keep(*this);
  const TargetSettings target = settings.GetTargetSettings(slice.group);
  const ColorTable colors = GetFinalColorTable(target, slice.frame_set, slice.group);
  const std::vector<TargetFrame> list = ListFrames(settings, slice);

  OptimizedLayerStore frames;
  for (size_t i = 0; i < list.size(); ++i) {
    LProgressScope step(progress, double(i + 1) / double(list.size()));
    // Indexed pictures belong to the whole group; of others only the slice is made.
    const auto image = std::make_shared<CImage>(
        IsIndexed(target) ? MakeFrameLayerImage(MakeColorIndexChannel(settings, list[i], &step), colors)
                          : MakeFrameLayerImage(MakeMattedSource(target, list[i], slice.bounds, &step)));
    CropImage(*image, slice.bounds);
    frames.Put(image, kDefaultSliceGroup, int32_t(i));
  }
  return TargetFile(MakeFormat(target, slice, metadata, resources, colors),
                    GetFormatDescription(target.file_format).byte_order, std::move(frames), document_.GetImage(),
                    slice.frame_set);
}

ColorTable CTargetManager::GetFinalColorTable(const TargetSettings& settings, FrameSetID frame_set,
                                              SliceGroupID group) {
  if (!IsIndexed(settings)) return {};
  const StKeepMemory keep(*this);
  return indexed_.MakeColorTable(MakeRequest(settings, {group, frame_set}), nullptr).final_table;
}

ColorTable CTargetManager::GetGeneratedColorTable(const TargetSettings& settings, FrameSetID frame_set,
                                                  SliceGroupID group) {
  if (!IsIndexed(settings)) return {};
  const StKeepMemory keep(*this);
  return indexed_.MakeColorTable(MakeRequest(settings, {group, frame_set}), nullptr).generated;
}

void CTargetManager::ClearCaches() {
  regions_.clear();
  source_.Clear();
  zones_.Clear();
  indexed_.Clear();
}

GRegion CTargetManager::GetRegion(SliceGroupID group) {
  if (regions_.empty()) regions_ = CollectGroupRegions(document_);
  const auto found = regions_.find(group);
  return found != regions_.end() ? found->second : GRegion();
}

// A frame set that shows what the document's own shows has its results, and so have frames that are all alike.
TargetRequest CTargetManager::MakeRequest(const TargetSettings& settings, const TargetFrame& frame) {
  GRegion region = GetRegion(frame.group);
  const bool is_own = source_.FrameSetsMatch(frame.frame_set, kDocumentFrameSet, region);
  const FrameSetID frame_set = is_own ? kDocumentFrameSet : frame.frame_set;
  const int32_t last_frame = source_.CountDistinctFrames(frame_set, region) - 1;
  return {ReduceToFormat(settings), frame_set, std::min(frame.frame, last_frame), std::move(region)};
}

ImageTileArray CTargetManager::MakeMattedSource(const TargetSettings& settings, const TargetFrame& frame,
                                                const GRegion& region, LProgressScope* progress) {
  LProgressScope rendering(progress, 0.5);
  const ImageTileArray source = source_.GetFrame(frame.frame_set, frame.frame, &rendering);
  LProgressScope matting(progress);
  return ::MakeMattedSource(source, region, settings, &matting);
}

std::unique_ptr<CFileFormat> CTargetManager::MakeFormat(const TargetSettings& settings, const TargetSlice& slice,
                                                        const FormatMetadata& metadata, const ImageResources& resources,
                                                        const ColorTable& colors) {
  const MemBlockRef profile = EmbedsICCProfile(settings) ? GetOutputProfile(document_) : nullptr;
  std::unique_ptr<CFileFormat> format = CreateFormatForTarget(settings, metadata, profile, colors);
  format->SetImageResources(resources);
  if (settings.file_format == FileFormat::kJPEG)
    if (const Channel* weights = zones_.Get(Zone::kQuality, settings.zones[Zone::kQuality]))
      dynamic_cast<CJPEGFormat&>(*format).SetQualityModulation(*weights, settings.zones[Zone::kQuality].floor,
                                                               slice.bounds.Origin());
  return format;
}

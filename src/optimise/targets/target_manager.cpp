#include "optimise/targets/target_manager.h"

#include <algorithm>
#include <map>
#include <set>
#include <vector>

#include "formats/jpeg_format.h"
#include "foundation/parallel.h"
#include "framework/core/progress_scope.h"
#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"
#include "imaging/editing/image_editor.h"
#include "optimise/keyed_cache.h"
#include "optimise/palette/color_table_maker.h"
#include "optimise/settings/settings_comparison.h"
#include "optimise/targets/frame_layer_image.h"
#include "optimise/targets/indexed_target.h"
#include "optimise/targets/matted_source.h"
#include "optimise/targets/output_profile.h"
#include "optimise/targets/source_buffer_cache.h"
#include "optimise/targets/target_regions.h"
#include "optimise/targets/target_result_cache.h"
#include "optimise/targets/zone_channel.h"
#include "webdoc/image_doc_data.h"

using Tamarind::Channel;
using Tamarind::ImageTileArray;

namespace {

// Frames with loss are made one after the other, everything else in any order.
int32_t GetTurn(const TargetRequest& request) { return UsesLossyGIF(request.settings) ? request.frame : 0; }

// Few enough that a cancel comes through soon, enough for all cores.
template <class Iterator>
Iterator FindEndOfBatch(Iterator first, Iterator end) {
  constexpr ptrdiff_t kPicturesAtOnce = 32;
  const auto limit = end - first > kPicturesAtOnce ? first + kPicturesAtOnce : end;
  return std::find_if(first, limit, [&](const TargetRequest& request) { return GetTurn(request) != GetTurn(*first); });
}

}  // namespace

// What was worked out, from the frames up to the pictures. Each stage asks the one before it.
class CTargetManager::Caches {
 public:
  explicit Caches(CImageDocData& document)
      : document_(document),
        source_(document),
        zones_(document),
        histograms_(document, source_, zones_),
        pinned_colors_(histograms_),
        tables_(histograms_, pinned_colors_) {}

  CSrcBufferCache& GetSource() { return source_; }
  TargetResultCache& GetResults() { return results_; }
  GRegion GetRegion(SliceGroupID group);  // empty when there is no such group
  const CImage& GetImage() const { return document_.GetImage(); }
  int32_t GetCurrentFrame(FrameSetID frame_set) const { return document_.GetAnimation().GetCurrentFrame(frame_set); }

  TargetRequest MakeRequest(const TargetSettings& settings, const TargetFrame& frame);
  EditedColorTable MakeColorTable(const TargetRequest& request, LProgressScope* progress);
  IndexedTargetSource PrepareIndexedTarget(const TargetRequest& request, LProgressScope* progress);
  Channel GetIndexes(const TargetRequest& request, LProgressScope* progress);
  std::unique_ptr<CFileFormat> MakeFormat(const TargetSettings& settings, const TargetSlice& slice,
                                          const FormatMetadata& metadata, const ImageResources& resources,
                                          const ColorTable& colors);
  void Clear();

  // Requests for indexed pictures that aren't there yet, as many as can be kept, in the order in which to make them.
  std::vector<TargetRequest> FindMissing(const COptimizationSettings& settings, std::span<const TargetFrame> frames);
  void MakeSideBySide(std::span<const TargetRequest> requests, LProgressScope& progress);

 private:
  HistogramKey MakeHistogramKey(const TargetRequest& request);
  std::shared_ptr<const CNearestColorCache> GetSearch(const ColorTable& table, const GRegion& region);
  void MakePalettes(std::span<const TargetRequest> requests);
  std::optional<PreviousFrame> GetPreviousFrame(const TargetRequest& request, const HistogramKey& key);

  CImageDocData& document_;
  std::map<SliceGroupID, GRegion> regions_;  // none until somebody asks
  CSrcBufferCache source_;
  ZoneChannelCache zones_;
  HistogramCache histograms_;
  PinnedColorCache pinned_colors_;
  ColorTableMaker tables_;
  KeyedCache<ColorTable, std::shared_ptr<const CNearestColorCache>> searches_;
  TargetResultCache results_;
};

GRegion CTargetManager::Caches::GetRegion(SliceGroupID group) {
  if (regions_.empty()) regions_ = CollectGroupRegions(document_);
  const auto found = regions_.find(group);
  return found != regions_.end() ? found->second : GRegion();
}

// A frame set that shows what the document's own shows has its results, and so have frames that are all alike.
TargetRequest CTargetManager::Caches::MakeRequest(const TargetSettings& settings, const TargetFrame& frame) {
  GRegion region = GetRegion(frame.group);
  const bool is_own = source_.FrameSetsMatch(frame.frame_set, kDocumentFrameSet, region);
  const FrameSetID frame_set = is_own ? kDocumentFrameSet : frame.frame_set;
  const int32_t last_frame = source_.CountDistinctFrames(frame_set, region) - 1;
  return {ReduceToFormat(settings), frame_set, std::min(frame.frame, last_frame), std::move(region)};
}

HistogramKey CTargetManager::Caches::MakeHistogramKey(const TargetRequest& request) {
  const TargetSettings& settings = request.settings;
  const bool is_animation = GetFormatCapabilities(settings.file_format).animation &&
                            source_.CountDistinctFrames(request.frame_set, request.region) > 1;
  return {.frame_set = settings.rollover_master_palette ? kDocumentFrameSet : request.frame_set,
          .region = request.region,
          .matte = MakeMatteSpec(settings, is_animation),
          .all_frame_sets = settings.rollover_master_palette,
          .weighting = settings.zones[Zone::kHistogramWeight]};
}

EditedColorTable CTargetManager::Caches::MakeColorTable(const TargetRequest& request, LProgressScope* progress) {
  return tables_.MakeColorTable(MakeHistogramKey(request), request.settings, progress);
}

IndexedTargetSource CTargetManager::Caches::PrepareIndexedTarget(const TargetRequest& request,
                                                                 LProgressScope* progress) {
  const HistogramKey key = MakeHistogramKey(request);
  EditedColorTable tables = tables_.MakeColorTable(key, request.settings, progress);
  return {.pixels = source_.GetFrame(request.frame_set, request.frame),
          .region = request.region,
          .settings = request.settings,
          .tables = tables,
          .search = GetSearch(tables.generated, request.region),
          .dither_weights = zones_.Get(Zone::kDither, request.settings.zones[Zone::kDither]),
          .lossy_weights = zones_.Get(Zone::kLossiness, request.settings.zones[Zone::kLossiness]),
          .previous = GetPreviousFrame(request, key)};
}

std::shared_ptr<const CNearestColorCache> CTargetManager::Caches::GetSearch(const ColorTable& table,
                                                                            const GRegion& region) {
  return searches_.GetOrMake(
      table, [&] { return std::make_shared<const CNearestColorCache>(table, region.GetBounds().Area()); });
}

// With loss a frame follows from the one before, and so on back to the first.
std::optional<PreviousFrame> CTargetManager::Caches::GetPreviousFrame(const TargetRequest& request,
                                                                      const HistogramKey& key) {
  if (request.frame == 0 || !UsesLossyGIF(request.settings)) return {};
  TargetRequest before = request;
  --before.frame;
  return PreviousFrame{.pixels = source_.GetFrame(before.frame_set, before.frame),
                       .indexes = GetIndexes(before, nullptr),
                       .shows_through = key.matte.transparency == TransparencyMode::kRedundantPixels};
}

Channel CTargetManager::Caches::GetIndexes(const TargetRequest& request, LProgressScope* progress) {
  if (std::optional<Channel> known = results_.Find(request)) return *known;
  LProgressScope preparing(progress, 0.3);
  const IndexedTargetSource source = PrepareIndexedTarget(request, &preparing);
  LProgressScope quantizing(progress);
  Channel indexes = MakeIndexedTarget(source, &quantizing);
  results_.Store(request, indexes);
  return indexes;
}

std::unique_ptr<CFileFormat> CTargetManager::Caches::MakeFormat(const TargetSettings& settings,
                                                                const TargetSlice& slice,
                                                                const FormatMetadata& metadata,
                                                                const ImageResources& resources,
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

void CTargetManager::Caches::Clear() {
  regions_.clear();
  source_.Clear();
  histograms_.Clear();
  pinned_colors_.Clear();
  tables_.Clear();
  searches_.Clear();
  zones_.Clear();
  results_.Clear();
}

std::vector<TargetRequest> CTargetManager::Caches::FindMissing(const COptimizationSettings& settings,
                                                               std::span<const TargetFrame> frames) {
  std::set<TargetRequest> requests;
  int64_t bytes = 0;
  for (const TargetFrame& frame : frames) {
    const TargetSettings& target = settings.GetTargetSettings(frame.group);
    if (!GetFormatCapabilities(target.file_format).indexed) continue;
    TargetRequest request = MakeRequest(target, frame);
    const int64_t size = request.region.GetBounds().Area();
    if (results_.Contains(request) || !results_.HasRoomFor(bytes + size)) continue;
    if (requests.insert(std::move(request)).second) bytes += size;
  }
  std::vector<TargetRequest> ordered(requests.begin(), requests.end());
  std::ranges::stable_sort(ordered, {}, GetTurn);
  return ordered;
}

// The palettes of small pictures, each on one thread. A large one has work for all of them.
void CTargetManager::Caches::MakePalettes(std::span<const TargetRequest> requests) {
  constexpr int64_t kLargePicture = 1 << 20;
  std::set<TargetRequest> palettes;
  for (TargetRequest request : requests) {
    request.frame = 0;  // all frames share one
    if (request.region.GetBounds().Area() < kLargePicture) palettes.insert(std::move(request));
  }
  const std::vector<TargetRequest> list(palettes.begin(), palettes.end());
  for (const TargetRequest& request : list) histograms_.LoadPixels(MakeHistogramKey(request));
  ParallelFor(int64_t(list.size()), [&](int64_t i) {
    GetSearch(MakeColorTable(list[size_t(i)], nullptr).generated, list[size_t(i)].region);
  });
}

void CTargetManager::Caches::MakeSideBySide(std::span<const TargetRequest> requests, LProgressScope& progress) {
  constexpr size_t kSearchesToKeep = 32;  // each takes megabytes
  if (searches_.GetCount() > kSearchesToKeep) searches_.Clear();
  if (requests.size() > 1) MakePalettes(requests);
  std::vector<IndexedTargetSource> sources;
  for (const TargetRequest& request : requests) {
    LProgressScope step(&progress, double(sources.size() + 1) / double(requests.size() + 1));
    sources.push_back(PrepareIndexedTarget(request, &step));
  }
  std::vector<Channel> pictures(sources.size());
  ParallelFor(int64_t(sources.size()), [&](int64_t i) { pictures[size_t(i)] = MakeIndexedTarget(sources[size_t(i)]); });
  for (size_t i = 0; i < pictures.size(); ++i) results_.Store(requests[i], pictures[i]);
  progress.SetProgress(1);
}

CTargetManager::CTargetManager(CImageDocData& document) : caches_(std::make_unique<Caches>(document)) {
  SetTossable(true);  // but for the length of each request
}
CTargetManager::~CTargetManager() = default;

bool CTargetManager::FrameSetsMatch(FrameSetID a, FrameSetID b, const GRect& rect) {
  return caches_->GetSource().FrameSetsMatch(a, b, rect);
}

int32_t CTargetManager::CountDistinctFrames(FrameSetID frame_set, SliceGroupID group) {
  return caches_->GetSource().CountDistinctFrames(frame_set, caches_->GetRegion(group));
}

void CTargetManager::Prepare(const COptimizationSettings& settings, std::span<const TargetFrame> frames,
                             LProgressScope* progress) {
  const StKeepMemory keep(*this);
  const std::vector<TargetRequest> missing = caches_->FindMissing(settings, frames);
  for (auto next = missing.begin(); next != missing.end();) {
    const auto end = FindEndOfBatch(next, missing.end());
    LProgressScope batch(progress, double(end - missing.begin()) / double(missing.size()));
    caches_->MakeSideBySide(std::span(next, end), batch);
    next = end;
  }
}

Channel CTargetManager::MakeColorIndexChannel(const COptimizationSettings& settings, const TargetFrame& frame,
                                              LProgressScope* progress) {
  const StKeepMemory keep(*this);
  return caches_->GetIndexes(caches_->MakeRequest(settings.GetTargetSettings(frame.group), frame), progress);
}

ImageTileArray CTargetManager::MakeMattedSource(const COptimizationSettings& settings, const TargetFrame& frame,
                                                LProgressScope* progress) {
  const StKeepMemory keep(*this);
  LProgressScope rendering(progress, 0.5);
  const ImageTileArray source = caches_->GetSource().GetFrame(frame.frame_set, frame.frame, &rendering);
  LProgressScope matting(progress);
  return ::MakeMattedSource(source, caches_->GetRegion(frame.group), settings.GetTargetSettings(frame.group), &matting);
}

std::vector<TargetFrame> CTargetManager::ListFrames(const COptimizationSettings& settings, const TargetSlice& slice) {
  const int32_t count = CountDistinctFrames(slice.frame_set, slice.group);
  const bool all = GetFormatCapabilities(settings.GetTargetSettings(slice.group).file_format).animation;
  std::vector<TargetFrame> frames;
  if (all || count == 1) {
    for (int32_t i = 0; i < count; ++i) frames.push_back({slice.group, slice.frame_set, i});
  } else {
    frames.push_back({slice.group, slice.frame_set, caches_->GetCurrentFrame(slice.frame_set)});
  }
  return frames;
}

TargetFile CTargetManager::MakeTargetFile(const COptimizationSettings& settings, const TargetSlice& slice,
                                          const FormatMetadata& metadata, const ImageResources& resources,
                                          LProgressScope* progress) {
  const StKeepMemory keep(*this);
  const TargetSettings target = settings.GetTargetSettings(slice.group);
  const FormatCapabilities& uses = GetFormatCapabilities(target.file_format);
  const ColorTable colors = GetFinalColorTable(target, slice.frame_set, slice.group);
  const std::vector<TargetFrame> list = ListFrames(settings, slice);

  OptimizedLayerStore frames;
  for (size_t i = 0; i < list.size(); ++i) {
    LProgressScope step(progress, double(i + 1) / double(list.size()));
    const auto image = std::make_shared<CImage>(
        uses.indexed ? MakeFrameLayerImage(MakeColorIndexChannel(settings, list[i], &step), colors)
                     : MakeFrameLayerImage(MakeMattedSource(settings, list[i], &step)));
    CropImage(*image, slice.bounds);
    frames.Put(image, kDefaultSliceGroup, int32_t(i));
  }
  return TargetFile(caches_->MakeFormat(target, slice, metadata, resources, colors),
                    GetFormatDescription(target.file_format).byte_order, std::move(frames), caches_->GetImage(),
                    slice.frame_set);
}

ColorTable CTargetManager::GetFinalColorTable(const TargetSettings& settings, FrameSetID frame_set,
                                              SliceGroupID group) {
  if (!GetFormatCapabilities(settings.file_format).indexed) return {};
  const StKeepMemory keep(*this);
  return caches_->MakeColorTable(caches_->MakeRequest(settings, {group, frame_set}), nullptr).final_table;
}

ColorTable CTargetManager::GetGeneratedColorTable(const TargetSettings& settings, FrameSetID frame_set,
                                                  SliceGroupID group) {
  if (!GetFormatCapabilities(settings.file_format).indexed) return {};
  const StKeepMemory keep(*this);
  return caches_->MakeColorTable(caches_->MakeRequest(settings, {group, frame_set}), nullptr).generated;
}

void CTargetManager::ClearCaches() { caches_->Clear(); }

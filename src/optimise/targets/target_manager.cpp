#include "optimise/targets/target_manager.h"

#include <algorithm>
#include <map>
#include <set>
#include <vector>

#include "foundation/exceptions.h"
#include "foundation/parallel.h"
#include "framework/core/progress_scope.h"
#include "imaging/core/image/image.h"
#include "optimise/get_or_make.h"
#include "optimise/palette/color_table_maker.h"
#include "optimise/settings/settings_comparison.h"
#include "optimise/targets/indexed_target.h"
#include "optimise/targets/matted_source.h"
#include "optimise/targets/source_buffer_cache.h"
#include "optimise/targets/target_regions.h"
#include "optimise/targets/target_result_cache.h"
#include "optimise/targets/zone_channel.h"
#include "webdoc/image_doc_data.h"

using Tamarind::Channel;
using Tamarind::ImageTileArray;

// What was worked out, from the frames up to the pictures. Each stage asks the one before it.
class CTargetManager::Caches {
 public:
  explicit Caches(CImageDocData& document)
      : document_(document),
        source_(document),
        histograms_(document, source_),
        pinned_colors_(histograms_),
        tables_(histograms_, pinned_colors_) {}

  CSrcBufferCache& GetSource() { return source_; }
  TargetResultCache& GetResults() { return results_; }
  GRegion GetRegion(SliceGroupID group) const { return GetGroupRegion(document_, group); }

  TargetRequest MakeRequest(const TargetSettings& settings, const TargetFrame& frame);
  EditedColorTable MakeColorTable(const TargetRequest& request, LProgressScope* progress);
  IndexedTargetSource PrepareIndexedTarget(const TargetRequest& request, LProgressScope* progress);
  void Clear();

 private:
  HistogramKey MakeHistogramKey(const TargetRequest& request);
  std::shared_ptr<const CNearestColorCache> GetSearch(const ColorTable& table, int precision);
  std::optional<Channel> GetDitherWeights(const ZonedInfo& zone);

  CImageDocData& document_;
  CSrcBufferCache source_;
  HistogramCache histograms_;
  PinnedColorCache pinned_colors_;
  ColorTableMaker tables_;
  std::map<std::pair<ColorTable, int>, std::shared_ptr<const CNearestColorCache>> searches_;
  std::map<ZonedInfo, std::optional<Channel>> dither_weights_;
  TargetResultCache results_;
};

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
  // The palette is no more precise than the histogram that it was made of.
  const int precision = std::max(1, histograms_.MakeHistogram(key).GetPrecision() / 2);
  return {.pixels = source_.GetFrame(request.frame_set, request.frame),
          .region = request.region,
          .settings = request.settings,
          .tables = tables,
          .search = GetSearch(tables.generated, precision),
          .dither_weights = GetDitherWeights(request.settings.zones[Zone::kDither])};
}

std::shared_ptr<const CNearestColorCache> CTargetManager::Caches::GetSearch(const ColorTable& table, int precision) {
  return GetOrMake(searches_, {table, precision},
                   [&] { return std::make_shared<const CNearestColorCache>(table, precision); });
}

std::optional<Channel> CTargetManager::Caches::GetDitherWeights(const ZonedInfo& zone) {
  return GetOrMake(dither_weights_, zone, [&] {
    ZonedSettings zones;
    zones[Zone::kDither] = zone;
    return MakeZoneChannel(zones, Zone::kDither, document_.GetImage());
  });
}

void CTargetManager::Caches::Clear() {
  source_.Clear();
  histograms_.Clear();
  pinned_colors_.Clear();
  tables_.Clear();
  searches_.clear();
  dither_weights_.clear();
  results_.Clear();
}

CTargetManager::CTargetManager(CImageDocData& document) : caches_(std::make_unique<Caches>(document)) {}
CTargetManager::~CTargetManager() = default;

bool CTargetManager::FrameSetsMatch(FrameSetID a, FrameSetID b, const GRect& rect) {
  return caches_->GetSource().FrameSetsMatch(a, b, rect);
}

int32_t CTargetManager::CountDistinctFrames(FrameSetID frame_set, SliceGroupID group) {
  return caches_->GetSource().CountDistinctFrames(frame_set, caches_->GetRegion(group));
}

void CTargetManager::Prepare(const COptimizationSettings& settings, std::span<const TargetFrame> frames,
                             LProgressScope* progress) {
  // Few enough that a cancel comes through soon, enough for all cores.
  constexpr size_t kPicturesAtOnce = 32;
  TargetResultCache& results = caches_->GetResults();
  std::set<TargetRequest> missing;
  int64_t bytes = 0;
  for (const TargetFrame& frame : frames) {
    const TargetSettings& target = settings.GetTargetSettings(frame.group);
    if (!GetFormatCapabilities(target.file_format).indexed || UsesLossyGIF(target)) continue;
    TargetRequest request = caches_->MakeRequest(target, frame);
    if (results.Contains(request) || !results.HasRoomFor(bytes + request.region.GetBounds().Area())) continue;
    bytes += request.region.GetBounds().Area();
    missing.insert(std::move(request));
  }

  size_t done = 0;
  for (auto next = missing.begin(); next != missing.end();) {
    std::vector<IndexedTargetSource> sources;
    const auto first = next;
    for (; next != missing.end() && sources.size() < kPicturesAtOnce; ++next) {
      LProgressScope step(progress, double(++done) / double(missing.size()));
      sources.push_back(caches_->PrepareIndexedTarget(*next, &step));
    }
    std::vector<Channel> pictures(sources.size());
    ParallelFor(int64_t(sources.size()),
                [&](int64_t i) { pictures[size_t(i)] = MakeIndexedTarget(sources[size_t(i)]); });
    auto request = first;
    for (const Channel& picture : pictures) results.Store(*request++, picture);
  }
}

Channel CTargetManager::MakeColorIndexChannel(const COptimizationSettings& settings, const TargetFrame& frame,
                                              LProgressScope* progress) {
  const StKeepMemory keep(*this);
  const TargetRequest request = caches_->MakeRequest(settings.GetTargetSettings(frame.group), frame);
  if (std::optional<Channel> known = caches_->GetResults().Find(request)) return *known;

  LProgressScope preparing(progress, 0.3);
  const IndexedTargetSource source = caches_->PrepareIndexedTarget(request, &preparing);
  LProgressScope quantizing(progress);
  Channel indexes = MakeIndexedTarget(source, &quantizing);
  caches_->GetResults().Store(request, indexes);
  return indexes;
}

ImageTileArray CTargetManager::MakeMattedSource(const COptimizationSettings& settings, const TargetFrame& frame,
                                                LProgressScope* progress) {
  const StKeepMemory keep(*this);
  LProgressScope rendering(progress, 0.5);
  const ImageTileArray source = caches_->GetSource().GetFrame(frame.frame_set, frame.frame, &rendering);
  LProgressScope matting(progress);
  return ::MakeMattedSource(source, caches_->GetRegion(frame.group), settings.GetTargetSettings(frame.group), &matting);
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

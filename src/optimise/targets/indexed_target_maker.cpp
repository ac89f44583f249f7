#include "optimise/targets/indexed_target_maker.h"

#include <algorithm>
#include <set>

#include "formats/format_helper.h"
#include "foundation/parallel.h"
#include "framework/core/progress_scope.h"
#include "optimise/side_by_side.h"
#include "target_settings/settings_comparison.h"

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

const CHistogram& IndexedTargetMaker::MakeHistogram(const TargetRequest& request) {
  return histograms_.MakeHistogram(MakeHistogramKey(request));
}

EditedColorTable IndexedTargetMaker::MakeColorTable(const TargetRequest& request, LProgressScope* progress) {
  return tables_.MakeColorTable(MakeHistogramKey(request), request.settings, progress);
}

std::optional<EditedColorTable> IndexedTargetMaker::PeekColorTable(const TargetRequest& request) const {
  return tables_.PeekColorTable(PeekHistogramKey(request), request.settings);
}

TargetResultRef IndexedTargetMaker::MakeTarget(const TargetRequest& request, LProgressScope* progress) {
  if (TargetResultRef known = results_.FindCachedResult(request, Age::kFresh)) return known;
  LProgressScope preparing(progress, 0.3);
  const IndexedTargetSource source = PrepareTarget(request, &preparing);
  LProgressScope quantizing(progress);
  return results_.Store(request, {MakeIndexedTarget(source, &quantizing), source.tables.final_table});
}

void IndexedTargetMaker::MakeSideBySide(std::vector<TargetRequest> requests, LProgressScope* progress) {
  DropNeedless(requests);
  std::ranges::stable_sort(requests, {}, GetTurn);
  for (auto next = requests.begin(); next != requests.end();) {
    const auto end = FindEndOfBatch(next, requests.end());
    LProgressScope batch(progress, double(end - requests.begin()) / double(requests.size()));
    MakeBatch(std::span(next, end), batch);
    next = end;
  }
}

void IndexedTargetMaker::Invalidate(const ChangeTest& is_touched) {
  histograms_.Invalidate(is_touched);
  pinned_colors_.Invalidate(is_touched);
  tables_.Invalidate(is_touched);
}

void IndexedTargetMaker::Trim() {
  constexpr size_t kSearchesToKeep = 16;  // each takes megabytes
  histograms_.Trim();
  pinned_colors_.Trim();
  tables_.Trim();
  searches_.Trim(kSearchesToKeep);
}

void IndexedTargetMaker::Clear() {
  histograms_.Clear();
  pinned_colors_.Clear();
  tables_.Clear();
  searches_.Clear();
}

HistogramKey IndexedTargetMaker::MakeHistogramKey(const TargetRequest& request) {
  source_.CountDistinctFrames(request.frame_set, request.region);
  return PeekHistogramKey(request);
}

HistogramKey IndexedTargetMaker::PeekHistogramKey(const TargetRequest& request) const {
  const TargetSettings& settings = request.settings;
  const bool is_animation = HoldsAllFrames(settings.file_format) &&
                            source_.PeekDistinctFrames(request.frame_set, request.region, Age::kFresh) > 1;
  return {.frame_set = settings.rollover_master_palette ? kDocumentFrameSet : request.frame_set,
          .region = request.region,
          .matte = MakeMatteSpec(settings, is_animation),
          .all_frame_sets = settings.rollover_master_palette,
          .weighting = settings.zones[Zone::kHistogramWeight]};
}

std::shared_ptr<const CNearestColorCache> IndexedTargetMaker::GetSearch(const ColorTable& table,
                                                                        const GRegion& region) {
  return searches_.GetOrMake(
      table, [&] { return std::make_shared<const CNearestColorCache>(table, region.GetBounds().Area()); });
}

// With loss a frame follows from the one before, and so on back to the first.
std::optional<PreviousFrame> IndexedTargetMaker::GetPreviousFrame(const TargetRequest& request,
                                                                  const HistogramKey& key) {
  if (request.frame == 0 || !UsesLossyGIF(request.settings)) return {};
  TargetRequest before = request;
  --before.frame;
  return PreviousFrame{.pixels = source_.GetFrame(before.frame_set, before.frame),
                       .indexes = MakeTarget(before, nullptr)->indexes,
                       .shows_through = key.matte.transparency == TransparencyMode::kRedundantPixels};
}

IndexedTargetSource IndexedTargetMaker::PrepareTarget(const TargetRequest& request, LProgressScope* progress) {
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

// Takes out what is there already, what is asked for twice, and what wouldn't stay until somebody comes for it.
void IndexedTargetMaker::DropNeedless(std::vector<TargetRequest>& requests) const {
  std::set<TargetRequest> seen;
  int64_t bytes = 0;
  std::erase_if(requests, [&](const TargetRequest& request) {
    const int64_t size = TargetResultCache::CountBytes(request.region, true);
    if (results_.IsCached(request) || !results_.HasRoomFor(bytes + size) || !seen.insert(request).second) return true;
    bytes += size;
    return false;
  });
}

// The palettes of small pictures, each on one thread. A large one has work for all of them.
void IndexedTargetMaker::MakePalettes(std::span<const TargetRequest> requests) {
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

void IndexedTargetMaker::MakeBatch(std::span<const TargetRequest> requests, LProgressScope& progress) {
  Trim();
  if (requests.size() > 1) MakePalettes(requests);
  std::vector<IndexedTargetSource> sources;
  for (const TargetRequest& request : requests) {
    LProgressScope step(&progress, 0.3 * double(sources.size() + 1) / double(requests.size()));
    sources.push_back(PrepareTarget(request, &step));
    step.SetProgress(1);
  }
  std::vector<TargetResult> pictures(sources.size());
  const auto quantize = [&](int64_t i, LProgressScope& step) {
    const IndexedTargetSource& source = sources[size_t(i)];
    pictures[size_t(i)] = {MakeIndexedTarget(source, &step), source.tables.final_table};
  };
  LProgressScope quantizing(&progress);
  RunSideBySide(int64_t(sources.size()), quantize, &quantizing);
  for (size_t i = 0; i < pictures.size(); ++i) results_.Store(requests[i], std::move(pictures[i]));
  progress.SetProgress(1);
}

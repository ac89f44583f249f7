#include "optimise/targets/indexed_target_maker.h"

#include <algorithm>
#include <set>

#include "foundation/parallel.h"
#include "framework/core/progress_scope.h"
#include "target_settings/settings_comparison.h"

using Tamarind::Channel;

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

EditedColorTable IndexedTargetMaker::MakeColorTable(const TargetRequest& request, LProgressScope* progress) {
  return tables_.MakeColorTable(MakeHistogramKey(request), request.settings, progress);
}

Channel IndexedTargetMaker::MakeIndexes(const TargetRequest& request, LProgressScope* progress) {
  if (std::optional<Channel> known = results_.Find(request)) return *known;
  LProgressScope preparing(progress, 0.3);
  const IndexedTargetSource source = PrepareTarget(request, &preparing);
  LProgressScope quantizing(progress);
  Channel indexes = MakeIndexedTarget(source, &quantizing);
  results_.Store(request, indexes);
  return indexes;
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

void IndexedTargetMaker::Clear() {
  histograms_.Clear();
  pinned_colors_.Clear();
  tables_.Clear();
  searches_.Clear();
  results_.Clear();
}

HistogramKey IndexedTargetMaker::MakeHistogramKey(const TargetRequest& request) {
  const TargetSettings& settings = request.settings;
  const bool is_animation = GetFormatCapabilities(settings.file_format).animation &&
                            source_.CountDistinctFrames(request.frame_set, request.region) > 1;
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
                       .indexes = MakeIndexes(before, nullptr),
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
    const int64_t size = request.region.GetBounds().Area();
    if (results_.Contains(request) || !results_.HasRoomFor(bytes + size) || !seen.insert(request).second) return true;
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
  constexpr size_t kSearchesToKeep = 32;  // each takes megabytes
  if (searches_.GetCount() > kSearchesToKeep) searches_.Clear();
  if (requests.size() > 1) MakePalettes(requests);
  std::vector<IndexedTargetSource> sources;
  for (const TargetRequest& request : requests) {
    LProgressScope step(&progress, double(sources.size() + 1) / double(requests.size() + 1));
    sources.push_back(PrepareTarget(request, &step));
  }
  std::vector<Channel> pictures(sources.size());
  ParallelFor(int64_t(sources.size()), [&](int64_t i) { pictures[size_t(i)] = MakeIndexedTarget(sources[size_t(i)]); });
  for (size_t i = 0; i < pictures.size(); ++i) results_.Store(requests[i], pictures[i]);
  progress.SetProgress(1);
}

#include "optimise/targets/indexed_target_maker.h"

#include <algorithm>
#include <set>

#include "formats/format_helper.h"
#include "formats/gif/gif_format.h"
#include "foundation/parallel.h"
#include "framework/core/progress_scope.h"
#include "optimise/side_by_side.h"
#include "optimise/targets/lossy/lossy_target.h"
#include "target_settings/settings_comparison.h"

namespace {

// Frames with loss are made one after the other, everything else in any order.
int32_t GetTurn(const TargetRequest& request) { return UsesLossyGIF(request.settings) ? request.frame : 0; }

bool DiffusesFast(const TargetRequest& request) {
  return request.settings.dither_algorithm == DitherAlgorithm::kFastDiffusion;
}

TargetResult Quantize(const IndexedTargetSource& source, LProgressScope* progress) {
  return UsesLossyGIF(source.settings) ? MakeLossyGIFTarget(source, progress) : MakeIndexedTarget(source, progress);
}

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
  LProgressScope catching_up(progress, double(GetTurn(request)) / (GetTurn(request) + 1));
  TargetResultRef previous = MakePreviousFrame(request, &catching_up);
  LProgressScope making(progress);
  return MakePicture(request, std::move(previous), &making);
}

TargetResultRef IndexedTargetMaker::MakePicture(const TargetRequest& request, TargetResultRef previous,
                                                LProgressScope* progress) {
  LProgressScope preparing(progress, 0.3);
  const IndexedTargetSource source = PrepareTarget(request, std::move(previous), &preparing);
  LProgressScope quantizing(progress);
  return results_.Store(request, Quantize(source, &quantizing));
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
  inverse_maps_.Trim(kSearchesToKeep);
}

void IndexedTargetMaker::Clear() {
  histograms_.Clear();
  pinned_colors_.Clear();
  tables_.Clear();
  searches_.Clear();
  inverse_maps_.Clear();
}

HistogramKey IndexedTargetMaker::MakeHistogramKey(const TargetRequest& request) {
  source_.CountDistinctFrames(request.frame_set, request.region);
  return PeekHistogramKey(request);
}

HistogramKey IndexedTargetMaker::PeekHistogramKey(const TargetRequest& request) const {
  const TargetSettings& settings = request.settings;
  const bool is_animation = HoldsAllFrames(settings.file_format) &&
                            source_.PeekDistinctFrames(request.frame_set, request.region, Age::kFresh) > 1;
  return {.frame_sets = request.palette_sets.empty() ? std::vector{request.frame_set} : request.palette_sets,
          .region = request.region,
          .matte = MakeMatteSpec(settings, is_animation),
          .weighting = settings.zones[Zone::kHistogramWeight]};
}

std::shared_ptr<const CNearestColorCache> IndexedTargetMaker::GetSearch(const ColorTable& table,
                                                                        const GRegion& region) {
  return searches_.GetOrMake(
      table, [&] { return std::make_shared<const CNearestColorCache>(table, region.GetBounds().Area()); });
}

std::shared_ptr<const CInverseColorMap> IndexedTargetMaker::GetSharedInverseColorMap(const ColorTable& table) {
  return inverse_maps_.GetOrMake(table, [&] { return std::make_shared<const CInverseColorMap>(table); });
}

// With loss a frame follows from the one before, and so on back to the last that is known. Null when it follows none.
TargetResultRef IndexedTargetMaker::MakePreviousFrame(const TargetRequest& request, LProgressScope* progress) {
  TargetRequest earlier = request;
  TargetResultRef result;
  for (earlier.frame = GetTurn(request) - 1; earlier.frame >= 0; --earlier.frame) {
    result = results_.FindCachedResult(earlier, Age::kFresh);
    if (result) break;
  }
  const int32_t known = earlier.frame, missing = GetTurn(request) - 1 - known;
  for (int32_t made = 1; made <= missing; ++made) {
    LProgressScope step(progress, double(made) / missing);
    earlier.frame = known + made;
    result = MakePicture(earlier, std::move(result), &step);
  }
  return result;
}

AnimationContext IndexedTargetMaker::MakeAnimationContext(const TargetRequest& request, const HistogramKey& key,
                                                          TargetResultRef previous) {
  if (request.disposals.empty()) return {};
  const size_t frame = size_t(request.frame);
  AnimationContext context{.disposal = request.disposals[frame],
                           .crop_to_changes = CropsFramesToChanges(),
                           .shows_through = key.matte.transparency == TransparencyMode::kRedundantPixels};
  if (previous) context.previous = {source_.GetFrame(request.frame_set, request.frame - 1), std::move(previous)};
  if (frame + 1 < request.disposals.size()) context.next = source_.GetFrame(request.frame_set, request.frame + 1);
  return context;
}

IndexedTargetSource IndexedTargetMaker::PrepareTarget(const TargetRequest& request, TargetResultRef previous,
                                                      LProgressScope* progress) {
  const HistogramKey key = MakeHistogramKey(request);
  EditedColorTable tables = tables_.MakeColorTable(key, request.settings, progress);
  const bool is_fast = DiffusesFast(request);
  return {.pixels = source_.GetFrame(request.frame_set, request.frame),
          .region = request.region,
          .cells = request.GetCells(),
          .settings = request.settings,
          .tables = tables,
          .search = is_fast ? nullptr : GetSearch(tables.generated, request.region),
          .inverse_map = is_fast ? GetSharedInverseColorMap(tables.generated) : nullptr,
          .dither_weights = zones_.Get(Zone::kDither, request.settings.zones[Zone::kDither]),
          .lossy_weights = zones_.Get(Zone::kLossiness, request.settings.zones[Zone::kLossiness]),
          .animation = MakeAnimationContext(request, key, std::move(previous))};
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
    const TargetRequest& request = list[size_t(i)];
    const ColorTable table = MakeColorTable(request, nullptr).generated;
    if (DiffusesFast(request)) {
      GetSharedInverseColorMap(table);
    } else {
      GetSearch(table, request.region);
    }
  });
}

void IndexedTargetMaker::MakeBatch(std::span<const TargetRequest> requests, LProgressScope& progress) {
  Trim();
  if (requests.size() > 1) MakePalettes(requests);
  std::vector<IndexedTargetSource> sources;
  for (const TargetRequest& request : requests) {
    LProgressScope step(&progress, 0.3 * double(sources.size() + 1) / double(requests.size()));
    sources.push_back(PrepareTarget(request, MakePreviousFrame(request, &step), &step));
    step.SetProgress(1);
  }
  std::vector<TargetResult> pictures(sources.size());
  const auto quantize = [&](int64_t i, LProgressScope& step) {
    pictures[size_t(i)] = Quantize(sources[size_t(i)], &step);
  };
  LProgressScope quantizing(&progress);
  RunSideBySide(int64_t(sources.size()), quantize, &quantizing);
  for (size_t i = 0; i < pictures.size(); ++i) results_.Store(requests[i], std::move(pictures[i]));
  progress.SetProgress(1);
}

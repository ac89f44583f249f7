#include "optimise/targets/indexed_target_maker.h"

#include <algorithm>
#include <map>
#include <set>
#include <utility>

#include "formats/format_helper.h"
#include "formats/gif/gif_format.h"
#include "foundation/parallel.h"
#include "framework/core/progress_scope.h"
#include "optimise/side_by_side.h"
#include "optimise/targets/frames/still_pixels.h"
#include "optimise/targets/lossy/lossy_target.h"
#include "target_settings/settings_comparison.h"

namespace {

// Whether a frame needs the one before it.
bool FollowsFrameBefore(const TargetRequest& request) {
  return request.frame > 0 && (UsesLossyGIF(request.settings) || CanFlicker(request.settings));
}

// Frames with loss are made one after the other, everything else in any order.
int32_t GetTurn(const TargetRequest& request) { return UsesLossyGIF(request.settings) ? request.frame : 0; }

bool DiffusesFast(const TargetRequest& request) {
  return request.settings.dither_algorithm == DitherAlgorithm::kFastDiffusion;
}

TargetResult Quantize(const IndexedTargetSource& source, LProgressScope* progress) {
  return UsesLossyGIF(source.settings) ? MakeLossyGIFTarget(source, progress) : MakeIndexedTarget(source, progress);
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
  const std::vector<Order> orders = ListOrders({&request, 1});
  MakeInTurn(orders, progress);
  return *orders.back().newest;
}

void IndexedTargetMaker::MakeSideBySide(std::span<const TargetRequest> requests, LProgressScope* progress) {
  std::vector<Order> orders = ListOrders(requests);
  DropWhatWontStay(orders);
  MakeInTurn(orders, progress);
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

AnimationContext IndexedTargetMaker::MakeAnimationContext(const TargetRequest& request, const HistogramKey& key,
                                                          const EditedColorTable& tables, TargetResultRef previous) {
  if (request.disposals.empty()) return {};
  const size_t frame = size_t(request.frame);
  AnimationContext context{.disposal = request.disposals[frame],
                           .crop_to_changes = CropsFramesToChanges(),
                           .shows_through = key.matte.transparency == TransparencyMode::kRedundantPixels};
  if (previous)
    context.previous =
        TakeAwayRestored({source_.GetFrame(request.frame_set, request.frame - 1), std::move(previous)}, tables);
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
          .flat_colors = UsesLossyGIF(request.settings) ? GetPinnedColors(pinned_colors_.MakePinned(key))
                                                        : std::vector<NativeQuad>(),
          .animation = MakeAnimationContext(request, key, tables, std::move(previous))};
}

// Each once, with the frames that it needs, and in the order in which they can be made.
std::vector<IndexedTargetMaker::Order> IndexedTargetMaker::ListOrders(std::span<const TargetRequest> requests) const {
  std::vector<Order> orders;
  std::map<TargetRequest, std::shared_ptr<TargetResultRef>> listed;
  for (TargetRequest request : requests) {
    auto newest = std::make_shared<TargetResultRef>();
    const size_t first = orders.size();
    for (;; --request.frame) {  // back to one that is known or listed
      if (TargetResultRef known = results_.FindCachedResult(request, Age::kFresh)) {
        *newest = std::move(known);
        break;
      }
      if (const auto found = listed.find(request); found != listed.end()) {
        newest = found->second;
        break;
      }
      orders.push_back({request, nullptr});
      if (!FollowsFrameBefore(request)) break;
    }
    for (Order& order : std::span(orders).subspan(first)) listed[order.request] = order.newest = newest;
  }
  std::ranges::stable_sort(orders, {},
                           [](const Order& order) { return std::pair(GetTurn(order.request), order.request.frame); });
  return orders;
}

// What nobody would find when he comes for it. Frames go from the last one on.
void IndexedTargetMaker::DropWhatWontStay(std::vector<Order>& orders) const {
  int64_t bytes = 0;
  std::erase_if(orders, [&](const Order& order) {
    const int64_t size = TargetResultCache::EstimateBytes(order.request.region, 1);
    if (!results_.HasRoomFor(bytes + size)) return true;
    bytes += size;
    return false;
  });
}

void IndexedTargetMaker::MakeInTurn(std::span<const Order> orders, LProgressScope* progress) {
  constexpr size_t kPicturesAtOnce = 32;  // few enough that a cancel comes through soon, enough for all cores
  for (size_t first = 0, end = 0; first < orders.size(); first = end) {
    const int32_t turn = GetTurn(orders[first].request);
    while (end < std::min(first + kPicturesAtOnce, orders.size()) && GetTurn(orders[end].request) == turn) ++end;
    LProgressScope batch(progress, double(end) / double(orders.size()));
    MakeBatch(orders.subspan(first, end - first), batch);
  }
}

// The palettes of small pictures, each on one thread. A large one has work for all of them.
void IndexedTargetMaker::MakePalettes(std::span<const Order> orders) {
  constexpr int64_t kLargePicture = 1 << 20;
  std::set<TargetRequest> palettes;
  for (const Order& order : orders) {
    TargetRequest request = order.request;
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

void IndexedTargetMaker::MakeBatch(std::span<const Order> orders, LProgressScope& progress) {
  Trim();
  if (orders.size() > 1) MakePalettes(orders);
  std::vector<IndexedTargetSource> sources;
  for (const Order& order : orders) {
    LProgressScope step(&progress, 0.3 * double(sources.size() + 1) / double(orders.size()));
    sources.push_back(PrepareTarget(order.request, *order.newest, &step));
    step.SetProgress(1);
  }
  std::vector<TargetResult> pictures(sources.size());
  const auto quantize = [&](int64_t i, LProgressScope& step) {
    pictures[size_t(i)] = Quantize(sources[size_t(i)], &step);
  };
  LProgressScope quantizing(&progress);
  RunSideBySide(int64_t(sources.size()), quantize, &quantizing);
  for (size_t i = 0; i < orders.size(); ++i) {
    const auto& [request, newest] = orders[i];
    if (request.frame > 0 && CanFlicker(request.settings))
      KeepStillPixels({source_.GetFrame(request.frame_set, request.frame - 1), *newest}, sources[i].pixels,
                      pictures[i].indexes);
    *newest = results_.Store(request, std::move(pictures[i]));
  }
  progress.SetProgress(1);
}

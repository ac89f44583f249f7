#include "document/optimize_to_size.h"

#include <algorithm>
#include <map>
#include <set>
#include <vector>

#include "document/image_document.h"
#include "document/optimization_manager.h"
#include "framework/core/progress_scope.h"
#include "imaging/core/image/image.h"
#include "optimise/size_search.h"
#include "webdoc/slices/slice_iterator.h"

namespace {

std::vector<SliceID> ListSlices(const CImageDocument& document, SliceGroupID group) {
  std::set<SliceID> slices;
  for (const Vireo::Slice& cell : document.GetSliceLists().GetAllCells())
    if (cell.GetGroupID() == group) slices.insert(cell.GetSliceID());
  return {slices.begin(), slices.end()};
}

std::map<SliceGroupID, int64_t> MakeBudgets(const CImageDocument& document, const SizeWish& wish) {
  if (wish.slice_mode == SliceMode::kCurrentSlice) return {{document.GetCurrentTargetKey(), wish.bytes}};
  std::map<SliceGroupID, int64_t> areas, budgets;
  for (const Vireo::Slice& cell : document.GetSliceLists().GetAllCells())
    areas[cell.GetGroupID()] += cell.GetBounds().Area();
  const int64_t page = std::max<int64_t>(1, document.GetDocData().GetImage().GetBounds().Area());
  for (const auto& [group, area] : areas)
    budgets[group] = wish.slice_mode == SliceMode::kTotal ? area * wish.bytes / page : wish.bytes;
  return budgets;
}

NanoTrellis::StringKey DescribeAttempt(const TargetSettings& settings) {
  const bool is_jpeg = settings.file_format == FileFormat::kJPEG;
  NanoTrellis::StringKey message(is_jpeg ? "$$$/Optimize2FileSize/TryingJPEGQualityOf=Trying JPEG quality setting of ^1"
                                         : "$$$/Optimize2FileSize/TryingNumColors=Trying ^1 colors");
  message.SetParam(1, int64_t{is_jpeg ? settings.quality : settings.num_colors});
  return message;
}

}  // namespace

void OptimizeToSizeEngine::Run(const SizeWish& wish, LProgressScope& progress) {
  const std::map<SliceGroupID, int64_t> budgets = MakeBudgets(document_, wish);
  std::optional<CPhotoAnalyzer::Result> picture;
  LProgressScope analyzing(&progress, 0.05);
  if (wish.auto_select) picture = CPhotoAnalyzer::Analyze(document_.GetDocData().GetImage(), &analyzing);

  LProgressScope searching(&progress);
  size_t begun = 0;
  for (const auto& budget : budgets) {
    const SliceGroupID group = budget.first;
    LProgressScope target(&searching, double(++begun) / double(budgets.size()));
    int attempts = 0;
    const auto measure = [&](const TargetSettings& tried) {
      progress.SetMessage(DescribeAttempt(tried));
      LProgressScope attempt(&target, double(++attempts) / kMostSizeMeasures);
      attempt.SetProgress(0);
      COptimizationSettings settings = document_.GetOptimizationSettings();
      settings.SetTargetSettings(tried, group);
      return Measure(settings, group, wish.slice_mode, attempt);
    };
    document_.SetTargetSettings(SearchFileSize(document_.GetTargetSettings(group), picture, budget.second, measure),
                                group);
    target.SetProgress(1);
  }
  progress.SetProgress(1);
}

bool OptimizeToSizeEngine::HasCurrentSlice() const {
  const Vireo::SliceList& slices = document_.GetSliceLists();
  if (slices.CountSlices(SliceDepth::kSets) == 1) return true;
  const std::vector<SliceID>& selected = document_.GetSelectedSlices();
  const Vireo::Slice* slice = selected.size() == 1 ? slices.FindSlice(selected.front()) : nullptr;
  return slice && slice->GetOrigin() != ESliceOrigin::kAutomatic && slice->GetType() != ESliceType::kNoImage;
}

SliceID OptimizeToSizeEngine::GetCurrentSliceID() const {
  const std::vector<SliceID>& selected = document_.GetSelectedSlices();
  if (selected.size() == 1) return selected.front();
  SliceIterator slices(document_.GetSliceLists(), SliceDepth::kAll, SliceMask::kNotSets);
  NanoTrellis::Require(selected.empty() && document_.GetSliceLists().CountSlices(SliceDepth::kSets) == 1 &&
                       slices.Next());
  return slices.Current().GetSliceID();
}

int64_t OptimizeToSizeEngine::Measure(const COptimizationSettings& settings, SliceGroupID group, SliceMode mode,
                                      LProgressScope& progress) {
  if (mode == SliceMode::kTotal) return GetTotalSliceSize(settings, group, progress);
  if (mode == SliceMode::kEachSlice) return GetLargestSliceSize(settings, group, progress);
  return document_.GetOptimizationManager().MakeFileSize(settings, GetCurrentSliceID(), progress);
}

int64_t OptimizeToSizeEngine::GetTotalSliceSize(const COptimizationSettings& settings, SliceGroupID group,
                                                LProgressScope& progress) {
  return document_.GetOptimizationManager().MakeFileSize(settings, ListSlices(document_, group), progress);
}

int64_t OptimizeToSizeEngine::GetLargestSliceSize(const COptimizationSettings& settings, SliceGroupID group,
                                                  LProgressScope& progress) {
  GetTotalSliceSize(settings, group, progress);  // has the files written side by side
  int64_t largest = 0;
  for (SliceID slice : ListSlices(document_, group))
    largest = std::max(largest, document_.GetOptimizationManager().MakeFileSize(settings, slice, progress));
  return largest;
}

#include "document/optimize_to_size.h"

#include <algorithm>
#include <map>
#include <set>
#include <span>
#include <vector>

#include "document/image_document.h"
#include "document/optimization_manager.h"
#include "framework/core/progress_scope.h"
#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"
#include "optimise/palette/color_histogram.h"
#include "optimise/size_search.h"
#include "webdoc/slices/slice_iterator.h"

namespace {

std::vector<SliceID> ListSlices(const CImageDocument& document, SliceGroupID group) {
  std::set<SliceID> slices;
  for (const Vireo::Slice& cell : document.GetSliceLists().GetAllCells())
    if (cell.GetGroupID() == group) slices.insert(cell.GetSliceID());
  return {slices.begin(), slices.end()};
}

int64_t MeasureTotal(CImageDocument& document, const COptimizationSettings& settings,
                     const std::vector<SliceID>& slices, LProgressScope& progress) {
  return document.GetOptimizationManager().MakeFileSize(settings, slices, progress);
}

int64_t MeasureLargest(CImageDocument& document, const COptimizationSettings& settings,
                       const std::vector<SliceID>& slices, LProgressScope& progress) {
  MeasureTotal(document, settings, slices, progress);  // has the files written side by side
  int64_t largest = 0;
  for (SliceID slice : slices)
    largest = std::max(largest, document.GetOptimizationManager().MakeFileSize(settings, slice, progress));
  return largest;
}

bool HasManyColors(const CImage& image) {
  constexpr size_t kPaletteColors = 256;
  CHistogram histogram{MatteSpec()};
  histogram.AddImage(image.GetCompositeArea(image.GetBounds()), image.GetBounds());
  return histogram.GetColors().size() > kPaletteColors;
}

NanoTrellis::StringKey DescribeAttempt(const TargetSettings& settings) {
  const bool is_jpeg = settings.file_format == FileFormat::kJPEG;
  NanoTrellis::StringKey message(is_jpeg ? "$$$/Optimize2FileSize/TryingJPEGQualityOf=Trying JPEG quality setting of ^1"
                                         : "$$$/Optimize2FileSize/TryingNumColors=Trying ^1 colors");
  message.SetParam(1, int64_t{is_jpeg ? settings.quality : settings.num_colors});
  return message;
}

// What one search works on: the slices that share their settings, or the current one alone.
struct Target {
  SliceGroupID group;
  std::vector<SliceID> slices = {};
  int64_t area = 0;
  int64_t budget = 0;
  std::optional<CPhotoAnalyzer::Result> picture = {};  // when the format follows it
  int64_t smallest = 0;
};

class Search {
 public:
  Search(CImageDocument& document, const SizeWish& wish, LProgressScope& progress)
      : document_(document), wish_(wish), progress_(progress), tried_(document.GetOptimizationSettings()) {}

  std::optional<int64_t> Run(std::vector<Target> targets) {
    if (IsTotal()) ShareBudget(targets, wish_.bytes);
    if (wish_.auto_select) LookAtPicture(targets);
    if (IsTotal()) SortByNeed(targets);
    const int64_t size = FindSettings(targets);
    progress_.SetProgress(1);
    return size > wish_.bytes ? std::optional(size) : std::nullopt;
  }

 private:
  bool IsTotal() const { return wish_.slice_mode == SliceMode::kTotal; }

  int64_t Measure(const Target& target, const TargetSettings& settings, LProgressScope& progress) {
    progress_.SetMessage(DescribeAttempt(settings));
    tried_.SetTargetSettings(settings, target.group);
    const auto measure = wish_.slice_mode == SliceMode::kEachSlice ? MeasureLargest : MeasureTotal;
    return measure(document_, tried_, target.slices, progress);
  }

  // Smooth photographs look like graphics to the analyzer. What would lose nearly all of its colours is taken for one.
  void LookAtPicture(std::vector<Target>& targets) {
    constexpr int32_t kFewestColors = 16;
    LProgressScope looking(&progress_, 0.1);
    const CImage& image = document_.GetDocData().GetImage();
    const bool is_animation = document_.GetAnimation().GetFrameCount() > 1;  // which only GIF keeps
    CPhotoAnalyzer::Result picture = CPhotoAnalyzer::Analyze(image);
    picture.is_photo &= !is_animation;
    const bool may_be_smooth = !picture.is_photo && !picture.has_transparency && !is_animation && HasManyColors(image);
    for (size_t i = 0; i < targets.size(); ++i) {
      targets[i].picture = picture;
      if (!may_be_smooth) continue;
      LProgressScope step(&looking, double(i + 1) / double(targets.size()));
      TargetSettings few = GetSmallestSettings(document_.GetTargetSettings(targets[i].group), picture);
      few.num_colors = kFewestColors;
      targets[i].picture->is_photo = Measure(targets[i], few, step) > targets[i].budget;
    }
  }

  // Targets that can't be as small as their share take from the others, so they come first.
  void SortByNeed(std::vector<Target>& targets) {
    LProgressScope measuring(&progress_, 0.2);
    for (size_t i = 0; i < targets.size(); ++i) {
      LProgressScope step(&measuring, double(i + 1) / double(targets.size()));
      Target& target = targets[i];
      const TargetSettings settings = GetSmallestSettings(document_.GetTargetSettings(target.group), target.picture);
      target.smallest = Measure(target, settings, step);
    }
    const auto need = [](const Target& target) { return double(target.smallest) / double(target.area); };
    std::ranges::sort(targets, std::greater(), need);
  }

  static void ShareBudget(std::span<Target> targets, int64_t bytes) {
    int64_t area = 0;
    for (const Target& target : targets) area += target.area;
    for (Target& target : targets) target.budget = bytes * target.area / area;
  }

  // Answers what they take together, or the largest of them. The document hears of all groups at once, also when the
  // search ends early.
  int64_t FindSettings(std::vector<Target>& targets) {
    LProgressScope finding(&progress_);
    TargetSettingsMap found;
    int64_t all = 0, left = wish_.bytes;
    try {
      for (Target& target : targets) {
        if (IsTotal()) ShareBudget({&target, &targets.back() + 1}, left);
        LProgressScope searching(&finding, double(found.size() + 1) / double(targets.size()));
        int attempts = 0;
        const auto measure = [&](const TargetSettings& settings) {
          LProgressScope attempt(&searching, double(++attempts) / kMostSizeMeasures);
          attempt.SetProgress(0);
          return Measure(target, settings, attempt);
        };
        found[target.group] =
            SearchFileSize(document_.GetTargetSettings(target.group), target.picture, target.budget, measure);
        const int64_t size = Measure(target, found[target.group], searching);
        all = IsTotal() ? all + size : std::max(all, size);
        left = std::max<int64_t>(0, left - std::max(size, target.budget));
        searching.SetProgress(1);
      }
    } catch (...) {
      document_.SetTargetSettingsMap(found);
      throw;
    }
    document_.SetTargetSettingsMap(found);
    return all;
  }

  CImageDocument& document_;
  const SizeWish& wish_;
  LProgressScope& progress_;
  COptimizationSettings tried_;
};

std::vector<Target> ListGroups(const CImageDocument& document, int64_t budget) {
  std::map<SliceGroupID, Target> groups;
  std::set<SliceID> listed;
  for (const Vireo::Slice& cell : document.GetSliceLists().GetAllCells()) {
    if (cell.GetType() == ESliceType::kNoImage) continue;  // text has no file
    const SliceGroupID group = cell.GetGroupID();
    Target& target = groups.try_emplace(group, Target{.group = group, .budget = budget}).first->second;
    target.area += std::max<int64_t>(1, cell.GetBounds().Area());
    if (listed.insert(cell.GetSliceID()).second) target.slices.push_back(cell.GetSliceID());
  }
  std::vector<Target> targets;
  for (auto& [group, target] : groups) targets.push_back(std::move(target));
  return targets;
}

}  // namespace

std::optional<int64_t> OptimizeToSizeEngine::Run(const SizeWish& wish, LProgressScope& progress) {
  Search search(document_, wish, progress);
  if (wish.slice_mode != SliceMode::kCurrentSlice) return search.Run(ListGroups(document_, wish.bytes));
  return search.Run({{document_.GetCurrentTargetKey(), {GetCurrentSliceID()}, 1, wish.bytes}});
}

bool OptimizeToSizeEngine::CanSearch(SliceMode mode) const {
  if (mode == SliceMode::kCurrentSlice) return CanSearchFileSize(document_.GetCurrentTargetSettings());
  return std::ranges::any_of(ListGroups(document_, 0), [&](const Target& target) {
    return CanSearchFileSize(document_.GetTargetSettings(target.group));
  });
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

int64_t OptimizeToSizeEngine::GetTotalSliceSize(const COptimizationSettings& settings, SliceGroupID group,
                                                LProgressScope& progress) {
  return MeasureTotal(document_, settings, ListSlices(document_, group), progress);
}

int64_t OptimizeToSizeEngine::GetLargestSliceSize(const COptimizationSettings& settings, SliceGroupID group,
                                                  LProgressScope& progress) {
  return MeasureLargest(document_, settings, ListSlices(document_, group), progress);
}

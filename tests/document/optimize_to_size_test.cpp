/*
 * Checks the search for the highest JPEG quality whose output still fits a budget in bytes. A test
 * prepares the document, runs the engine, and then measures with the settings that the engine left
 * in the document. Two of the tests also raise the found quality by one and expect the result to
 * be too big, so a search that stops too early fails as well.
 */
#include "document/optimize_to_size.h"

#include "document/image_document.h"
#include "document/optimization_manager.h"
#include "document/target_saver.h"
#include "framework/core/progress_scope.h"
#include "tests/document/fake_source.h"
#include "tests/foundation/files/test_folder.h"

namespace {

class OptimizeToSize : public TestFolder {
 protected:
  static void SetUpTestSuite() { RegisterImages(); }

  OptimizeToSize() {
    document_.ReloadFromHost(progress_, true);
    document_.SetTargetSettings(MakeDefaultSettings(FileFormat::kJPEG), kDefaultSliceGroup);
  }

  // The order of these members matters: the document is built from the source and the engine from
  // the document.
  FakeSource source_;
  CImageDocument document_{source_};
  OptimizeToSizeEngine engine_{document_};
  LProgressScope progress_;
};

TEST_F(OptimizeToSize, TheSavedFileFitsAndOneStepHigherWouldNot) {
  constexpr size_t kBudget = 4000;
  const auto save = [&] {
    SaveTargets(document_, FilePath(folder_, "a.jpg"), progress_);
    return Read(FilePath(folder_, "a.jpg")).size();
  };
  ASSERT_TRUE(engine_.HasCurrentSlice());
  engine_.Run({kBudget, false, SliceMode::kCurrentSlice}, progress_);
  EXPECT_LE(save(), kBudget);
  TargetSettings higher = document_.GetCurrentTargetSettings();
  ++higher.quality;
  document_.SetCurrentTargetSettings(higher);
  EXPECT_GT(save(), kBudget);
}

TEST_F(OptimizeToSize, EachSliceGetsTheWholeBudgetOrItsShare) {
  Vireo::SliceList slices = document_.GetSliceLists();
  slices.AddSlice(MakeSlice(1, 1, {0, 0, 60, 100}));
  slices.AddSlice(MakeSlice(2, 2, {60, 0, 80, 100}));
  Vireo::Slice text = MakeSlice(3, 3, {80, 0, 100, 100});  // which needs no share
  text.SetType(ESliceType::kNoImage);
  slices.AddSlice(text);
  document_.SetSliceLists(slices);
  EXPECT_FALSE(engine_.HasCurrentSlice());

  for (SliceMode mode : {SliceMode::kTotal, SliceMode::kEachSlice}) {
    engine_.Run({4000, false, mode}, progress_);
    // The two slices with images cover 6000 and 2000 pixels, so a total of 4000 splits into 3000
    // and 1000.
    for (const auto& [id, share] : {std::pair(1, 3000), std::pair(2, 1000)}) {
      const int64_t budget = mode == SliceMode::kTotal ? share : 4000;
      // This is a copy, so the raised quality is measured without changing the document.
      COptimizationSettings settings = document_.GetOptimizationSettings();
      EXPECT_LE(engine_.GetTotalSliceSize(settings, SliceGroupID{id}, progress_), budget);
      TargetSettings higher = settings.GetTargetSettings(SliceGroupID{id});
      if (++higher.quality > 100) continue;
      settings.SetTargetSettings(higher, SliceGroupID{id});
      EXPECT_GT(engine_.GetTotalSliceSize(settings, SliceGroupID{id}, progress_), budget);
    }
  }
  for (int id : {1, 2}) document_.SetTargetSettings(MakeDefaultSettings(FileFormat::kPNG24), SliceGroupID{id});
  EXPECT_FALSE(engine_.CanSearch(SliceMode::kTotal));
}

TEST_F(OptimizeToSize, WhatOneSliceTakesBeyondItsShareTheOthersSave) {
  Vireo::SliceList slices = document_.GetSliceLists();
  slices.AddSlice(MakeSlice(1, 1, {0, 0, 75, 100}));
  slices.AddSlice(MakeSlice(2, 2, {75, 0, 100, 100}));
  document_.SetSliceLists(slices);
  document_.SetTargetSettings(MakeDefaultSettings(FileFormat::kPNG24), SliceGroupID{2});
  const auto measure = [&](int id) {
    return engine_.GetTotalSliceSize(document_.GetOptimizationSettings(), SliceGroupID{id}, progress_);
  };
  // PNG24 has no quality to lower, so slice 1 must fit into the remaining 2000 bytes. If slice 2
  // took 3000, its quarter of the 5000 would be 1250, and slice 1 would have to save the other
  // 1750.
  const int64_t budget = measure(2) + 2000;
  EXPECT_EQ(engine_.Run({budget, false, SliceMode::kTotal}, progress_), std::nullopt);
  EXPECT_LE(measure(1) + measure(2), budget);
  // Nothing is left for slice 1 here, so Run returns the size it reached. An empty optional
  // compares less than any number and would fail.
  EXPECT_GT(engine_.Run({measure(2), false, SliceMode::kTotal}, progress_), measure(2));
}

}  // namespace

#include "document/optimization_manager.h"

#include <gmock/gmock.h>

#include "document/image_document.h"
#include "framework/core/progress_scope.h"
#include "framework/core/property_scope.h"
#include "imaging/core/image/image.h"
#include "tests/document/fake_source.h"

using Tamarind::ImageTileArray;

namespace {

class OptimizationManager : public testing::Test, public SListener {
 protected:
  static void SetUpTestSuite() { RegisterImages(); }

  OptimizationManager() : document_(source_), manager_(document_) {
    document_.ReloadFromHost(progress_, true);
    Vireo::SliceList slices = document_.GetSliceLists();
    slices.AddSlice(MakeSlice(1, 1, kLeftHalf));
    slices.AddSlice(MakeSlice(2, 2, kRightHalf));
    document_.SetSliceLists(slices);
    manager_.AddListener(this);
  }

  void ListenToMessage(MessageId message, void*) override {
    new_pictures_ += message == COptimizationManager::kOptimizedImageValidatedMessage;
  }

  COptimizationSettings MakeSettings(FileFormat left, FileFormat right) const {
    COptimizationSettings settings(MakeDefaultSettings(left));
    settings.SetTargetSettings(MakeDefaultSettings(right), SliceGroupID{2});
    return settings;
  }

  FakeSource source_;
  CImageDocument document_;
  COptimizationManager manager_;
  LProgressScope progress_;
  int new_pictures_ = 0;
};

TEST_F(OptimizationManager, ShowsWhatFilesHold) {
  const ImageTileArray source = document_.GetDocData().GetImage().GetComposite();
  const COptimizationSettings exact = MakeSettings(FileFormat::kPNG24, FileFormat::kPNG24);
  const COptimizationSettings mixed = MakeSettings(FileFormat::kPNG24, FileFormat::kWBMP);
  EXPECT_FALSE(manager_.IsOptimized(exact));
  EXPECT_TRUE(manager_.MakeOptimizedImage(exact, progress_) == source);
  EXPECT_TRUE(manager_.IsOptimized(exact));
  const ImageTileArray picture = manager_.MakeOptimizedImage(mixed, progress_);
  EXPECT_TRUE(picture.Equals(source, kLeftHalf));
  EXPECT_FALSE(picture.Equals(source, kRightHalf));
  EXPECT_EQ(new_pictures_, 2);
  manager_.MakeOptimizedImage(exact, progress_);
  EXPECT_EQ(new_pictures_, 2) << "all is known";
}

TEST_F(OptimizationManager, MakesOnlyWhatWasAskedFor) {
  const COptimizationSettings settings = MakeSettings(FileFormat::kWBMP, FileFormat::kWBMP);
  GetGlobalProperties().SetInteger("AutoOptimize", 0);
  EXPECT_TRUE(manager_.GetOptimizedImage(settings, progress_).IsTransparent({0, 0, 100, 100}));
  EXPECT_FALSE(manager_.IsOptimized(settings));
  GetGlobalProperties().SetInteger("AutoOptimize", 1);
  manager_.GetOptimizedImage(settings, progress_);
  EXPECT_TRUE(manager_.IsOptimized(settings));
}

TEST_F(OptimizationManager, ForgetsWhatNoLongerHolds) {
  const COptimizationSettings settings = MakeSettings(FileFormat::kPNG8, FileFormat::kGIF);
  manager_.MakeOptimizedImage(settings, progress_);
  const int64_t size = manager_.GetFileSize(settings, SliceID{2}, progress_);
  EXPECT_GT(size, 100);
  Vireo::SliceList slices = document_.GetSliceLists();
  slices.UpdateSlice(MakeSlice(2, 2, {50, 0, 100, 50}));
  document_.SetSliceLists(slices);
  EXPECT_FALSE(manager_.IsOptimized(settings));
  EXPECT_LT(manager_.GetFileSize(settings, SliceID{2}, progress_), size);

  manager_.MakeOptimizedImage(settings, progress_);
  GetGlobalProperties().SetInteger("UseBoundingBoxOptimization", 0);
  EXPECT_FALSE(manager_.IsOptimized(settings));
}

}  // namespace

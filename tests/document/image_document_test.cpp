#include "document/image_document.h"

#include <gmock/gmock.h>

#include "tests/document/fake_source.h"

#include "document/document_slices.h"
#include "framework/core/progress_scope.h"
#include "target_settings/last_used_settings.h"

using testing::ElementsAre;
using testing::UnorderedElementsAre;
using Vireo::Slice;
using Vireo::SliceList;

namespace {

class ImageDocument : public testing::Test {
 protected:
  static void SetUpTestSuite() { RegisterImages(); }

  static TargetSettings MakeJPEG(int32_t quality) {
    TargetSettings settings = MakeDefaultSettings(FileFormat::kJPEG);
    settings.quality = quality;
    return settings;
  }

  // Has the source hold two slices that are optimised alike.
  void StoreTwoLinkedSlices() {
    CImageDocument document(source_);
    SliceList slices = document.GetSliceLists();
    slices.AddSlice(MakeSlice(1, 5, kLeftHalf));
    slices.AddSlice(MakeSlice(2, 5, kRightHalf));
    document.SetSliceLists(slices);
    document.SetTargetSettings(MakeJPEG(33), SliceGroupID{5});
    document.WriteBackResources();
    source_.written.clear();
  }

  FakeSource source_;
};

TEST_F(ImageDocument, StartsWithTheSettingsUsedLast) {
  StoreLastUsedTargetSettings(MakeJPEG(44));
  CImageDocument document(source_);
  EXPECT_EQ(CImageDocument::GetCurrent(), &document);
  EXPECT_EQ(document.GetCurrentTargetSettings().quality, 44);
  EXPECT_EQ(document.GetDefaultOutputName(), "my.poster.jpg");
  EXPECT_THAT(document.GetSelectedSlices(), ElementsAre(kNullSlice));
  document.WriteBackResources();
  EXPECT_THAT(source_.written, UnorderedElementsAre(DocumentRecord::kSlices, DocumentRecord::kOptimization,
                                                    DocumentRecord::kOutput, DocumentRecord::kInterpolation));
}

TEST_F(ImageDocument, ComesBackFromItsRecords) {
  StoreTwoLinkedSlices();
  CImageDocument document(source_);
  LProgressScope progress;
  document.ReloadFromHost(progress, true);
  EXPECT_EQ(document.GetSliceLists().FindSliceOrFail(SliceID{2}).GetBounds(), kRightHalf);
  EXPECT_EQ(document.GetTargetSettings(SliceGroupID{5}).quality, 33);
  document.SetSelectedSlices({SliceID{1}, SliceID{2}});
  EXPECT_EQ(document.GetCurrentTargetKey(), SliceGroupID{5});
  document.WriteBackResources();
  EXPECT_THAT(source_.written, ElementsAre());  // nothing changed
}

TEST_F(ImageDocument, FollowsPlacesInTheEditorAndKeepsItsOwnTexts) {
  StoreTwoLinkedSlices();
  CImageDocument document(source_);
  SliceList slices = document.GetSliceLists();
  Slice slice = slices.FindSliceOrFail(SliceID{1});
  slice.SetAltTag(u"left");
  slice.SetBounds({0, 0, 10, 10});
  slices.UpdateSlice(slice);
  document.SetSliceLists(slices);
  LProgressScope progress;
  document.ReloadFromHost(progress, false);
  EXPECT_EQ(document.GetSliceLists().FindSliceOrFail(SliceID{1}).GetBounds(), kLeftHalf);
  EXPECT_EQ(document.GetSliceLists().FindSliceOrFail(SliceID{1}).GetAltTag(), u"left");
}

TEST_F(ImageDocument, AShiftRemovesOneSliceAndTrimsAnother) {
  StoreTwoLinkedSlices();
  CImageDocument document(source_);
  LProgressScope progress;
  document.ReloadFromHost(progress, true);
  OffsetDocumentSlices(document, {-60, 0}, true);
  EXPECT_FALSE(document.GetSliceLists().FindSlice(SliceID{1}));
  EXPECT_EQ(document.GetSliceLists().FindSliceOrFail(SliceID{2}).GetBounds(), (GRect{0, 0, 40, 100}));
}

TEST_F(ImageDocument, IgnoresSettingsOfAnotherVersion) {
  StoreTwoLinkedSlices();
  source_.records[DocumentRecord::kOptimization][3] = 2;
  StoreLastUsedTargetSettings(MakeJPEG(55));
  EXPECT_EQ(CImageDocument(source_).GetTargetSettings(SliceGroupID{5}).quality, 55);
}

TEST_F(ImageDocument, IndexedDocumentKeepsItsPalette) {
  source_.colors = ColorTable{{1, 2, 3, 255}, {4, 5, 6, 255}};
  StoreLastUsedTargetSettings(MakeDefaultSettings(FileFormat::kGIF));
  const CImageDocument document(source_);
  EXPECT_EQ(document.GetCurrentTargetSettings().reduction_algorithm, ReductionAlgorithm::kCustom);
  EXPECT_EQ(document.GetCurrentTargetSettings().color_table, source_.colors);
}

TEST_F(ImageDocument, ScaledExportStoresSlicesInTheDocumentsSize) {
  StoreTwoLinkedSlices();
  source_.SetScaledSize({33, 50});
  CImageDocument document(source_);
  LProgressScope progress;
  document.ReloadFromHost(progress, true);
  EXPECT_EQ(document.GetSliceLists().FindSliceOrFail(SliceID{2}).GetBounds(), (GRect{17, 0, 33, 50}));

  SliceList slices = document.GetSliceLists();
  slices.AddSlice(MakeSlice(3, 3, {0, 0, 11, 10}));
  document.SetSliceLists(slices);
  document.WriteBackResources();
  const std::optional<SliceList> stored = ImageDocumentRecords::Read(source_).slices;
  ASSERT_TRUE(stored);
  EXPECT_EQ(stored->FindSliceOrFail(SliceID{1}).GetBounds(), kLeftHalf);
  EXPECT_EQ(stored->FindSliceOrFail(SliceID{2}).GetBounds(), kRightHalf);
  EXPECT_EQ(stored->FindSliceOrFail(SliceID{3}).GetBounds(), (GRect{0, 0, 33, 20}));
}

TEST_F(ImageDocument, FailedConstructionLeavesNoCurrentDocument) {
  source_.records[DocumentRecord::kSlices] = {0, 0, 0, 99};
  EXPECT_ANY_THROW(CImageDocument document(source_));
  EXPECT_EQ(CImageDocument::GetCurrent(), nullptr);
}

}  // namespace

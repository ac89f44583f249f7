#include "document/image_document.h"

#include <gmock/gmock.h>

#include "tests/document/fake_source.h"

#include "api/property_procedures.h"
#include "document/document_slices.h"
#include "document/target_saver.h"
#include "framework/core/progress_scope.h"
#include "framework/core/properties/property_scope.h"
#include "imaging/colors/srgb_choice.h"
#include "platform/desktop.h"

using testing::ElementsAre;
using testing::UnorderedElementsAre;
using Vireo::Slice;
using Vireo::SliceList;

namespace {

class Hearer : public SListener {
 public:
  void ListenToMessage(MessageId message, void*) override {
    messages.push_back(message);
    if (react) react();
  }

  std::vector<MessageId> messages;
  std::function<void()> react;
};

void AddSlice(CImageDocument& document, const Slice& slice) {
  SliceList slices = document.GetSliceLists();
  slices.AddSlice(slice);
  document.SetSliceLists(slices);
}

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

TEST_F(ImageDocument, StaysAsItWasWhenAReloadIsCancelledAtItsVeryEnd) {
  CImageDocument document(source_);
  const auto expect_size_after_cancel = [&](ImageSize size) {
    LProgressScope progress;
    Hearer user;
    user.react = [&] {
      if (progress.GetProgress() == 1) throw CancelException();
    };
    progress.AddListener(&user);
    EXPECT_THROW(document.ReloadFromHost(progress, false), CancelException);
    user.react = {};
    EXPECT_EQ(document.GetDocData().GetImage().GetBounds(), GRect::FromSize(size.width, size.height));
    EXPECT_EQ(source_.GetScaledSize(), size);
  };
  source_.SetScaledSize({10, 10});
  expect_size_after_cancel({100, 100});
  source_.SetScaledSize({10, 10});
  LProgressScope progress;
  document.ReloadFromHost(progress, false);
  expect_size_after_cancel({10, 10});
}

TEST_F(ImageDocument, StartsWithTheSettingsThatItIsGiven) {
  CImageDocument document(source_, {.target = MakeJPEG(44)});
  EXPECT_EQ(CImageDocument::GetCurrent(), &document);
  EXPECT_EQ(document.GetCurrentTargetSettings().quality, 44);
  EXPECT_EQ(document.GetDefaultOutputName(), "my.poster.jpg");
  EXPECT_THAT(document.GetSelectedSlices(), ElementsAre(kNullSlice));
  document.WriteBackResources();
  EXPECT_THAT(source_.written, UnorderedElementsAre(DocumentRecord::kSlices, DocumentRecord::kOptimization,
                                                    DocumentRecord::kOutput, DocumentRecord::kInterpolation));
  const std::pair<const char16_t*, const char*> names[] = {{u"", "Untitled.jpg"},  // whose files would be hidden
                                                           {u".tif", "Untitled.jpg"},
                                                           {u"Version 1.0", "Version 1.0.jpg"},
                                                           {u"St. Gallen", "St. Gallen.jpg"}};
  for (const auto& [name, file] : names) {
    source_.name = name;
    EXPECT_EQ(document.GetDefaultOutputName(), file);
  }
}

// The editor goes before the user, and both go before what is usual.
TEST_F(ImageDocument, UsuallyConvertsColorsThatLoseTheirProfile) {
  CImageDocument document(source_);
  const auto list_answers = [&](std::optional<intptr_t> editor) {
    DecideConvertToSRGB(editor);
    std::vector<bool> answers;
    for (const bool embeds : {false, true}) {
      TargetSettings settings = MakeJPEG(44);
      settings.embed_icc_profile = embeds;
      document.SetCurrentTargetSettings(settings);
      answers.push_back(IsConvertToSRGBOn());
    }
    return answers;
  };
  const auto prefer = [](bool on) {
    ChooseConvertToSRGB(on);
    KeepConvertToSRGB();
  };
  EXPECT_THAT(list_answers({}), ElementsAre(true, false));
  prefer(true);
  EXPECT_THAT(list_answers({}), ElementsAre(true, true));
  EXPECT_THAT(list_answers(0), ElementsAre(false, false));
  EXPECT_THAT(list_answers(kVDConvertUnlessEmbedded), ElementsAre(true, false));
  prefer(false);  // as usual again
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

TEST_F(ImageDocument, AnAutomaticSliceThatWasGivenALinkFollowsTheSize) {
  for (const bool has_stored_slices : {false, true}) {
    source_.records.clear();
    source_.SetScaledSize(source_.GetSize());
    if (has_stored_slices) {
      CImageDocument earlier(source_);
      AddSlice(earlier, MakeSlice(1, 5, {0, 0, 37, 100}));
      earlier.WriteBackResources();
    }
    CImageDocument document(source_);
    SliceList slices = document.GetSliceLists();
    Slice slice = slices.GetAllCells().back();
    slice.SetURL(u"there.html");
    const SliceID id = slices.UpdateSlice(slice).GetSliceID();
    document.SetSliceLists(slices);
    for (const auto& [side, left] : {std::pair(10, 4), {200, 74}, {100, 37}}) {
      SCOPED_TRACE(side);
      LProgressScope progress;
      source_.SetScaledSize({side, side});
      document.ReloadFromHost(progress, false);
      const Slice& moved = document.GetSliceLists().FindSliceOrFail(id);
      EXPECT_EQ(moved.GetBounds(), (GRect{has_stored_slices ? left : 0, 0, side, side}));
      EXPECT_EQ(moved.GetURL(), u"there.html");
    }
  }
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
  EXPECT_EQ(CImageDocument(source_, {.target = MakeJPEG(55)}).GetTargetSettings(SliceGroupID{5}).quality, 55);
}

TEST_F(ImageDocument, IndexedDocumentKeepsItsPalette) {
  source_.colors = ColorTable{{1, 2, 3, 255}, {4, 5, 6, 255}};
  const CImageDocument document(source_);
  EXPECT_EQ(document.GetCurrentTargetSettings().reduction_algorithm, ReductionAlgorithm::kCustom);
  EXPECT_EQ(document.GetCurrentTargetSettings().color_table, source_.colors);
  const TargetSettings for_others = document.GetCurrentTargetSettings().WithoutPaletteEdits();
  EXPECT_EQ(for_others.GetPaletteChoice(), MakeDefaultSettings(FileFormat::kGIF).GetPaletteChoice());
}

TEST_F(ImageDocument, IndexedDocumentKeepsTheReductionThatWasChosenForIt) {
  source_.colors = ColorTable{{1, 2, 3, 255}, {4, 5, 6, 255}};
  const auto reopen = [&](ReductionAlgorithm chosen) {
    CImageDocument document(source_);
    TargetSettings settings = document.GetCurrentTargetSettings();
    settings.reduction_algorithm = chosen;
    document.SetTargetSettings(settings, kDefaultSliceGroup);
    document.WriteBackResources();
    source_.colors.SetColor(0, {7, 8, 9, 255});
    return CImageDocument(source_).GetCurrentTargetSettings();
  };
  EXPECT_EQ(reopen(ReductionAlgorithm::kCustom).color_table, source_.colors);
  EXPECT_EQ(reopen(ReductionAlgorithm::kWeb).reduction_algorithm, ReductionAlgorithm::kWeb);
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

TEST_F(ImageDocument, TellsWhatAChangeDid) {
  const MessageId settings = CImageDocument::kTargetSettingsChangedMessage;
  const MessageId slices = CImageDocument::kSliceListChangedMessage;
  const MessageId selection = CImageDocument::kSliceSelectionChangedMessage;
  const TargetSettingsMap two_groups{{kDefaultSliceGroup, MakeJPEG(1)}, {SliceGroupID{5}, MakeJPEG(2)}};
  LProgressScope progress;
  const struct {
    const char* name;
    std::function<void(CImageDocument&)> change;
    std::vector<MessageId> messages;
  } cases[] = {
      {"the same slices", [](auto& document) { document.SetSliceLists(document.GetSliceLists()); }, {}},
      {"a slice of a known group",
       [](auto& document) {
         AddSlice(document, MakeSlice(3, 5, {0, 0, 9, 9}));
       },
       {slices}},
      {"a new group",
       [](auto& document) {
         AddSlice(document, MakeSlice(3, 6, {0, 0, 9, 9}));
       },
       {slices, settings}},
      {"no slices", [](auto& document) { document.SetSliceLists({}); }, {slices, selection, settings}},
      {"selection", [](auto& document) { document.SelectAllSlices(true); }, {selection}},
      {"two groups", [&](auto& document) { document.SetTargetSettingsMap(two_groups); }, {settings}},
      {"the same settings",
       [](auto& document) { document.SetTargetSettingsMap(document.GetSelectionTargetSettings()); },
       {}},
      {"data", [](auto& document) { document.AssignDocData(CImageDocData(document.GetDocData())); }, {settings}},
      {"refresh", [](auto& document) { document.RefreshTargets(); }, {settings}},
      {"results",
       [&](auto& document) { document.OptimizeTiles(document.GetOptimizationSettings(), progress); },
       {CImageDocument::kOptimizedImageValidatedMessage}},
      {"another size",
       [&](auto& document) {
         source_.SetScaledSize({50, 50});
         document.ReloadFromHost(progress, false);
       },
       {slices}},
  };
  StoreTwoLinkedSlices();
  for (const auto& [name, change, messages] : cases) {
    CImageDocument document(source_);
    document.ReloadFromHost(progress, true);
    Hearer hearer;
    document.AddListener(&hearer);
    change(document);
    EXPECT_EQ(hearer.messages, messages) << name;
  }
}

TEST_F(ImageDocument, FirstListenerGetsNoStaleResult) {
  StoreTwoLinkedSlices();
  CImageDocument document(source_);
  LProgressScope progress;
  document.ReloadFromHost(progress, true);
  Hearer panel;
  document.AddListener(&panel);
  const COptimizationSettings settings(MakeDefaultSettings(FileFormat::kGIF));
  document.OptimizeTiles(settings, progress);
  ASSERT_FALSE(document.NeedsOptimization(settings));

  std::vector<bool> answers;
  panel.react = [&] { answers.push_back(document.NeedsOptimization(settings)); };
  SliceList slices = document.GetSliceLists();
  slices.RemoveSlice(document.GetSelectedSlices().at(0));
  document.SetSliceLists(slices);
  EXPECT_THAT(answers, ElementsAre(true, true));  // slices and selection
  document.RemoveListener(&panel);
}

TEST_F(ImageDocument, AnswersForPalettesAndBrowsersOnTheirOwn) {
  CImageDocument document(source_);
  LProgressScope progress;
  document.ReloadFromHost(progress, true);
  const COptimizationSettings settings(MakeDefaultSettings(FileFormat::kGIF));
  EXPECT_TRUE(document.IsTargetUnavailable(settings, kDefaultSliceGroup));
  EXPECT_FALSE(document.GetColorTable(settings, kDefaultSliceGroup).IsEmpty());
  EXPECT_FALSE(document.IsTargetUnavailable(settings, kDefaultSliceGroup));
  EXPECT_TRUE(document.NeedsOptimization(settings));

  GetGlobalProperties().SetInteger("AutoOptimize", 1);
  EXPECT_FALSE(document.GetOptimizedDisplayTiles(settings, progress) == document.GetOptimizedTiles(settings, progress));
  GetGlobalProperties().RemoveValue("AutoOptimize");
}

TEST_F(ImageDocument, EachLayerSetHasItsOwnSlicesAndSettings) {
  StoreTwoLinkedSlices();
  CImageDocument document(source_);
  document.SetActiveCSSLayerSet({1, 2});
  EXPECT_FALSE(document.HasSeveralSlices());
  EXPECT_EQ(document.GetDefaultFileName(), u"my.poster.gif");
  EXPECT_THAT(document.GetSelectedSlices(), ElementsAre(kNullSlice));
  document.SetActiveCSSLayerSet({});
  EXPECT_EQ(document.GetCurrentTargetSettings().quality, 33);
  EXPECT_EQ(document.GetDefaultFileName(), u"my.poster.html");
}

TEST_F(ImageDocument, KeepsWhatIsChosenForEachLayerOfAPage) {
  CImageDocument document(source_);
  document.GetCSSLayersSettings() = {false, {{0, "sky", true}, {1, "sea", true}}};
  document.SetCSSLayersEnabled(true);
  document.SetCSSLayerInfo(1, {1, "sea", false});
  EXPECT_TRUE(document.GetCSSLayersSettings().enabled && document.GetCSSLayerInfo(0).exported);
  EXPECT_FALSE(document.GetCSSLayerInfo(1).exported);
  EXPECT_THROW(document.GetCSSLayerInfo(2), NanoTrellis::AssertionFailedException);
}

TEST_F(ImageDocument, AsksTheEditorWhetherItCanBeOptimised) {
  struct : FakeSource {
    bool CanOptimize(NanoTrellis::UnicodeString& reason) const override {
      reason = u"busy";
      return is_on;
    }
    bool TurnSourceOptionOn() override { return is_on = may_turn_on; }
    void TurnSourceOptionOff() override { is_on = false; }
    bool IsSourceOptionOn() const override { return is_on; }
    bool is_on = false, may_turn_on = false;
  } source;
  CImageDocument document(source);
  NanoTrellis::UnicodeString reason;
  bool was_on = true;
  EXPECT_FALSE(document.CheckSourceState(reason) || document.SetSourceOption(true, &was_on) || was_on);
  EXPECT_EQ(reason, u"busy");
  source.may_turn_on = true;
  EXPECT_TRUE(document.SetSourceOption(true) && document.CheckSourceState(reason));
  EXPECT_TRUE(document.SetSourceOption(false, &was_on) && was_on && !source.is_on);
}

TEST_F(ImageDocument, KeepsItsInterpolation) {
  source_.records[DocumentRecord::kInterpolation] = {0, 0, 0, 1};
  CImageDocument document(source_);
  EXPECT_EQ(document.GetInterpolationMethod(), ResampleMethod::kBilinear);
  document.SetInterpolationMethod(ResampleMethod::kBicubic);
  document.WriteBackResources();
  EXPECT_THAT(source_.records[DocumentRecord::kInterpolation], ElementsAre(0, 0, 0, 2));
}

TEST_F(ImageDocument, WritesWhatDiffersFromTheLastWriting) {
  StoreTwoLinkedSlices();
  CImageDocument document(source_);
  for (int32_t quality : {70, 33}) {
    document.SetCurrentTargetSettings(MakeJPEG(quality));
    source_.refuses_writing = true;
    EXPECT_THROW(document.WriteBackResourcesOrFail(), NanoTrellis::OperationFailedException);
    source_.refuses_writing = false;
    EXPECT_TRUE(document.WriteBackResources());
    EXPECT_EQ(document.ReadStoredOptimizationSettings().GetTargetSettings(SliceGroupID{5}).quality, quality);
  }
}

TEST_F(ImageDocument, TakesOverRollovers) {
  StoreTwoLinkedSlices();
  source_.slice_rollovers[SliceID{2}].AddState({FrameSetID{4}, {}, {}, EWhichState::kOver});
  EXPECT_EQ(CImageDocument(source_).GetDocData().FindHotSpotOfFrameSet(FrameSetID{4}), HotSpotID(SliceID{2}));
}

TEST_F(ImageDocument, DialogIsToldOfAFailedSave) {
  CImageDocument document(source_);
  document.SetSaveChoices({.slices = WhichSlices::kUser});
  std::string shown;
  auto before = platform::SetMessageHandler([&](auto, const std::string&, const std::string& text) { shown = text; });
  LProgressScope progress;
  EXPECT_FALSE(SaveTargetsOrReport(document, MakeAbsoluteFilePath("/nowhere/a.gif"), progress));
  platform::SetMessageHandler(before);
  EXPECT_THAT(shown, testing::HasSubstr("There are no user slices."));
  EXPECT_EQ(progress.GetProgress(), 1);
}

}  // namespace

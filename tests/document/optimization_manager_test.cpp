#include "document/optimization_manager.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <functional>

#include "document/image_document.h"
#include "document/slice_preview_indicator.h"
#include "document/target_saver.h"
#include "framework/core/progress_scope.h"
#include "framework/core/properties/property_scope.h"
#include "imaging/colors/srgb_choice.h"
#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"
#include "tests/document/fake_source.h"
#include "tests/formats/decoded_picture.h"
#include "tests/foundation/files/test_folder.h"
#include "tests/imaging/sample_layers.h"

using Tamarind::ImageTileArray;

namespace {

class OptimizationManager : public TestFolder, public SListener {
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

  Tamarind::Animation& GetAnimation() { return document_.GetDocData().GetAnimation(); }

  void EditSlices(const std::function<void(Vireo::SliceList&)>& edit) {
    Vireo::SliceList slices = document_.GetSliceLists();
    edit(slices);
    document_.SetSliceLists(slices);
  }

  // Three frames in which a red square moves down the left half, over a picture with a hole.
  void Animate() {
    CImage& image = document_.GetDocData().GetImage();
    ImageTileArray pixels = image.GetComposite();
    pixels.FillRect({0, 20, 30, 45}, 255, 0);
    image.ReplaceLayer(image.GetLayer(0).GetLayerID(), std::make_unique<Tamarind::PixelLayer>(pixels), false);
    square_ = &image.AddLayer(MakeLayer({5, 5, 25, 25}, kRed));
    for (int frame = 1; frame < 3; ++frame) {
      GetAnimation().InsertNewFrame();
      square_->SetOrigin({0, 30 * frame});
    }
  }

  CLayer* square_ = nullptr;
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
  ChooseConvertToSRGB(!IsConvertToSRGBOn());
  EXPECT_FALSE(manager_.IsOptimized(settings));
  for (const char* choice : {"UseBoundingBoxOptimization", "UseRedundantPixelRemovalOptimization"}) {
    manager_.MakeOptimizedImage(settings, progress_);
    GetTransientProperties().SetInteger(choice, 0);
    EXPECT_FALSE(manager_.IsOptimized(settings)) << choice;
    GetTransientProperties().RemoveValue(choice);
  }
}

TEST_F(OptimizationManager, AnEditInvalidatesOnlyWhatItTouches) {
  struct Case {
    const char* name;
    std::function<void(Vireo::SliceList&)> edit;
    bool left_stays, right_stays;
  };
  const Case cases[] = {
      {"moved",
       [](auto& slices) {
         slices.UpdateSlice(MakeSlice(2, 2, {50, 10, 100, 60}));
       },
       true, false},
      {"added among automatic slices",
       [](auto& slices) {
         slices.AddSlice(MakeSlice(3, 3, {50, 70, 100, 100}));
       },
       true, true},
      {"added over another",
       [](auto& slices) {
         slices.AddSlice(MakeSlice(4, 4, {0, 0, 10, 10}));
       },
       false, true},
      {"deleted", [](auto& slices) { slices.RemoveSlice(SliceID{3}); }, true, true},
  };
  const COptimizationSettings settings = MakeSettings(FileFormat::kGIF, FileFormat::kJPEG);
  for (const Case& row : cases) {
    manager_.MakeOptimizedImage(settings, progress_);
    EditSlices(row.edit);
    EXPECT_FALSE(manager_.IsOptimized(settings)) << row.name;
    EXPECT_EQ(manager_.IsOptimized(settings, SliceID{1}), row.left_stays) << row.name;
    EXPECT_EQ(manager_.IsOptimized(settings, SliceID{2}), row.right_stays) << row.name;
  }

  manager_.MakeOptimizedImage(settings, progress_);
  document_.GetDocData().GetImage().Invalidate({.rect = {0, 50, 5, 55}, .pixels_changed = true});
  EXPECT_FALSE(manager_.IsOptimized(settings, SliceID{1}));
  EXPECT_TRUE(manager_.IsOptimized(settings, SliceID{2}));
}

TEST_F(OptimizationManager, ShowsTheCurrentFrameSet) {
  Animate();
  const COptimizationSettings settings = MakeSettings(FileFormat::kPNG24, FileFormat::kPNG24);
  const ImageTileArray normal = manager_.MakeOptimizedImage(settings, progress_);
  const FrameSetID over = GetAnimation().DuplicateFrameSet();
  Vireo::Rollover rollover;
  rollover.AddState({over, {}, {}, EWhichState::kOver});
  document_.GetDocData().SetRollover(SliceID{1}, rollover);
  GetAnimation().SetCurrentFrameSet(over);
  square_->SetOrigin({35, 0});  // over both halves, of which only the left one has the state

  const ImageTileArray source = document_.GetDocData().GetImage().GetComposite();
  const ImageTileArray picture = manager_.MakeOptimizedImage(settings, progress_);
  EXPECT_TRUE(picture.Equals(source, kLeftHalf));
  EXPECT_TRUE(picture.Equals(normal, kRightHalf));
  GetAnimation().SetCurrentFrameSet(kDocumentFrameSet);
  EXPECT_TRUE(manager_.MakeOptimizedImage(settings, progress_) == normal);
}

TEST_F(OptimizationManager, ASecondPassOfAnAnimationComputesNothing) {
  Animate();
  for (FileFormat format : {FileFormat::kGIF, FileFormat::kJPEG}) {
    const COptimizationSettings settings = MakeSettings(format, format);
    for (int32_t step = 0; step < 6; ++step) {
      GetAnimation().SetCurrentFrame(step % 3);
      EXPECT_TRUE(step < 3 || manager_.IsOptimized(settings)) << int(format) << " " << step;
      manager_.MakeOptimizedImage(settings, progress_);
    }
  }
}

TEST_F(OptimizationManager, SizesFollowTheLoopCountAndTheTexts) {
  Animate();
  const COptimizationSettings settings = MakeSettings(FileFormat::kGIF, FileFormat::kGIF);
  const int64_t looping = manager_.MakeFileSize(settings, SliceID{1}, progress_);
  EXPECT_EQ(manager_.PeekFileSize(settings, SliceID{1}), looping);
  GetAnimation().SetLoopCount(1);
  EXPECT_EQ(manager_.PeekFileSize(settings, SliceID{1}), std::nullopt);
  EXPECT_EQ(manager_.MakeFileSize(settings, SliceID{1}, progress_), looping - 19);
  document_.GetDocData().SetText(DocText::kCopyright, u"mine");
  EXPECT_GT(manager_.MakeFileSize(settings, SliceID{1}, progress_), looping - 19);
  EXPECT_EQ(manager_.MakeFileSize(settings, SliceID{77}, progress_), 0);
}

TEST_F(OptimizationManager, SettingsWithoutAFormatShowNothing) {
  const COptimizationSettings settings = MakeSettings(FileFormat::kPNG24, FileFormat::kNone);
  EXPECT_TRUE(manager_.MakeOptimizedImage(settings, progress_).IsTransparent(kRightHalf));
  EXPECT_EQ(manager_.MakeFileSize(settings, SliceID{2}, progress_), 0);
  EXPECT_TRUE(manager_.GetFinalColorTable(settings, SliceGroupID{2}).IsEmpty());
}

// Cancels at the report of this number.
class Canceller : public LProgressScope, private SListener {
 public:
  explicit Canceller(int reports) : reports_left_(reports) {
    SetLongestSilence(std::chrono::milliseconds(-1));
    AddListener(this);
  }

 private:
  void ListenToMessage(MessageId message, void*) override {
    if (message == kProgressMessage && GetProgress() < 1 && reports_left_-- == 0) throw CancelException();
  }

  int reports_left_;
};

TEST_F(OptimizationManager, ACancelBroadcastsNothingAndLeavesTheCachesSound) {
  Animate();
  COptimizationSettings settings = MakeSettings(FileFormat::kGIF, FileFormat::kJPEG);
  TargetSettings lossy = MakeDefaultSettings(FileFormat::kGIF);
  lossy.lossy = 30;
  settings.SetTargetSettings(lossy, SliceGroupID{1});
  const ImageTileArray picture = manager_.MakeOptimizedImage(settings, progress_);
  const std::optional<int64_t> size = manager_.PeekFileSize(settings, SliceID{1});

  int cancels = 0;
  for (int reports = 0;; reports += 3, ++cancels) {
    manager_.FlushCaches();
    new_pictures_ = 0;
    try {
      Canceller canceller(reports);
      manager_.MakeOptimizedImage(settings, canceller);
      break;
    } catch (const CancelException&) {
      EXPECT_EQ(new_pictures_, 0) << reports;
    }
    EXPECT_TRUE(manager_.MakeOptimizedImage(settings, progress_) == picture) << reports;
    EXPECT_EQ(manager_.PeekFileSize(settings, SliceID{1}), size) << reports;
  }
  EXPECT_GT(cancels, 5);

  manager_.FlushCaches();
  Canceller at_once(0);
  EXPECT_EQ(manager_.GetFileSize(settings, SliceID{1}, at_once), -1);
}

// What the manager promises, against the files of a real save as independent decoders read them.
class SavedFiles : public OptimizationManager {
 protected:
  SavedFiles() {
    EditSlices([](Vireo::SliceList& slices) {
      for (Vireo::Slice slice :
           {MakeSlice(1, 1, kLeftHalf), MakeSlice(2, 1, {50, 0, 100, 9}), MakeSlice(3, 3, {50, 9, 100, 100})}) {
        slice.SetName(NanoTrellis::UnicodeString(std::u16string(1, char16_t(u'0' + slice.GetSliceID().value))));
        slices.RemoveSlice(slice.GetSliceID());
        slices.AddSlice(slice);
      }
    });
    OutputSettings output = document_.GetOutputSettings();
    output.metadata.add_exif = output.metadata.add_xmp = true;
    document_.SetOutputSettings(output);
    document_.GetDocData().SetText(DocText::kCopyright, u"ours");
  }

  static std::vector<uint8_t> ReadSlice(const std::filesystem::path& folder, SliceID slice) {
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
      if (entry.path().stem() != std::to_string(slice.value)) continue;
      std::ifstream file(entry.path(), std::ios::binary);
      return {std::istreambuf_iterator<char>(file), {}};
    }
    throw std::runtime_error("no file for the slice");
  }

  static DecodedPicture Decode(std::span<const uint8_t> file, FileFormat format, size_t frame) {
    if (format == FileFormat::kJPEG) return DecodeJpeg(file);
    if (format == FileFormat::kWBMP) return DecodeSmallWbmp(file);
    if (format != FileFormat::kGIF) return DecodePng(file);
    const std::vector<DecodedPicture> frames = DecodeGif(file).frames;
    return frames.at(frames.size() == 1 ? 0 : frame);
  }

  static int FindLargestDifference(const ImageTileArray& page, const GRect& rect, const DecodedPicture& saved) {
    std::vector<NativeQuad> shown(size_t(rect.Area()));
    page.ReadInterleaved(rect, shown.data(), rect.Width() * 4);
    int largest = 0;
    for (size_t i = 0; i < shown.size(); ++i) {
      const NativeQuad a = shown[i], b = saved.pixels.at(i);
      if (a.alpha == 0 && b.alpha == 0) continue;
      for (auto channel : {&NativeQuad::red, &NativeQuad::green, &NativeQuad::blue, &NativeQuad::alpha})
        largest = std::max(largest, std::abs(a.*channel - b.*channel));
    }
    return largest;
  }

  void ExpectPreviewIsFile(const TargetSettings& target) {
    const COptimizationSettings settings(target);
    document_.SetOptimizationSettings(settings);
    const int64_t before_the_picture = manager_.MakeFileSize(settings, SliceID{2}, progress_);
    const ImageTileArray page = manager_.MakeOptimizedImage(settings, progress_);
    std::filesystem::remove_all(folder_.GetText() + "images");
    ASSERT_TRUE(SaveTargets(document_, FilePath(folder_, "page.gif"), progress_));

    for (const Vireo::Slice& cell : document_.GetSliceLists().GetAllCells()) {
      const std::vector<uint8_t> file = ReadSlice(folder_.GetText(), cell.GetSliceID());
      EXPECT_EQ(manager_.PeekFileSize(settings, cell.GetSliceID()), int64_t(file.size()));
      const DecodedPicture saved = Decode(file, target.file_format, size_t(GetAnimation().GetCurrentFrame()));
      EXPECT_LE(FindLargestDifference(page, cell.GetBounds(), saved), target.file_format == FileFormat::kJPEG ? 2 : 0);
    }
    EXPECT_EQ(manager_.PeekFileSize(settings, SliceID{2}), before_the_picture);
  }

  void ExpectPreviewsAreFiles() {
    for (FileFormat format :
         {FileFormat::kGIF, FileFormat::kJPEG, FileFormat::kPNG8, FileFormat::kPNG24, FileFormat::kWBMP})
      for (bool is_varied : {false, true}) {
        SCOPED_TRACE(testing::Message() << "format " << int(format) << (is_varied ? ", varied" : ""));
        TargetSettings settings = MakeDefaultSettings(format);
        if (is_varied) {
          settings.lossy = settings.quality = settings.num_colors = 40;
          settings.progressive = settings.embed_icc_profile = true;
          settings.transparency = format == FileFormat::kGIF;
        }
        ExpectPreviewIsFile(settings);
      }
  }
};

TEST_F(SavedFiles, AreWhatASlicedPageShows) { ExpectPreviewsAreFiles(); }

TEST_F(SavedFiles, AreShownWithTheTrailOfFramesThatStay) {
  Animate();
  GetAnimation().InsertNewFrame();
  square_->SetOrigin({3, 15});
  const auto set_disposal = [&](int32_t frame, FrameDisposal disposal) {
    CFrameInfo info = GetAnimation().GetFrame(frame);
    info.SetDisposal(disposal);
    GetAnimation().InsertFrame(info, frame);
    GetAnimation().DeleteFrame(frame + 1);
  };
  set_disposal(1, FrameDisposal::kLeave);
  TargetSettings settings = MakeDefaultSettings(FileFormat::kGIF);
  settings.SetTransparency(true);
  for (FrameDisposal first : {FrameDisposal::kLeave, FrameDisposal::kAutomatic})
    for (int32_t step = 0; step < 8; ++step) {
      SCOPED_TRACE(testing::Message() << "disposal " << int(first) << ", step " << step);
      set_disposal(0, first);
      GetAnimation().SetCurrentFrame(step % 4);
      settings.lossy = step / 4 * 30;
      ExpectPreviewIsFile(settings);
    }
}

TEST_F(SavedFiles, AreWhatEachFrameShows) {
  Animate();
  for (int32_t frame = 0; frame < 3; ++frame) {
    SCOPED_TRACE(frame);
    GetAnimation().SetCurrentFrame(frame);
    ExpectPreviewsAreFiles();
  }
}

TEST_F(OptimizationManager, TheIndicatorWarnsOfSlicesWithoutAnImage) {
  EditSlices([](Vireo::SliceList& slices) {
    Vireo::Slice slice = MakeSlice(2, 2, kRightHalf);
    slice.SetType(ESliceType::kNoImage);
    slices.UpdateSlice(slice);
  });
  const SlicePreviewStateIndicator indicator(document_);
  document_.SetSelectedSlices({SliceID{1}});
  EXPECT_TRUE(GetGlobalProperties().GetBoolean("SlicePreviewIndicator", false));
  document_.SetSelectedSlices({SliceID{1}, SliceID{2}});
  EXPECT_FALSE(GetGlobalProperties().GetBoolean("SlicePreviewIndicator", true));
}

}  // namespace

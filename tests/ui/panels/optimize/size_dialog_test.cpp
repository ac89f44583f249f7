#include "ui/panels/optimize/size_dialog.h"

#include <gmock/gmock.h>

#include "document/image_document.h"
#include "document/optimization_manager.h"
#include "framework/core/editor/plugin_framework_host.h"
#include "framework/core/progress_scope.h"
#include "framework/core/properties/property_scope.h"
#include "framework/dialogs/kvx_suites.h"
#include "tests/document/fake_source.h"
#include "tests/window/driver/dialog_check.h"
#include "tests/window/driver/driver.h"
#include "ui/context/dialog_context.h"
#include "ui/context/templates.h"

namespace {

TEST(SizeOptions, SomethingCanAlwaysBeChosen) {
  using enum SliceMode;
  struct Case {
    bool has_current, has_several;
    SliceMode stored, shown;
  };
  const Case cases[] = {{true, true, kTotal, kTotal},
                        {true, false, kTotal, kCurrentSlice},
                        {false, true, kCurrentSlice, kEachSlice},
                        {false, false, kCurrentSlice, kEachSlice},
                        {true, true, SliceMode{77}, kCurrentSlice}};
  for (const Case& row : cases)
    EXPECT_EQ(SizeOptions::Find(row.has_current, row.has_several).Allow(row.stored), row.shown);
}

class SizeDialog : public testing::Test {
 protected:
  static void SetUpTestSuite() { RegisterImages(); }

  SizeDialog() {
    main_dialog_.Create({});
    document_.ReloadFromHost(progress_, true);
    GetGlobalProperties().RemoveValue("DefaultOptimizeToSizeValue");
  }

  void Ask(const std::function<void(Driver&)>& steps) {
    const auto ask_and_search = [&] {
      OptimizeToSizeDialog(context_).Run(false);
      if (context_.next_step) std::exchange(context_.next_step, {})();
    };
    Drive(ask_and_search, steps);
  }

  TMWTrellisHost host_{nullptr, &StartWindowModule()};
  StKVXSuites suites_;
  FakeSource source_;
  CImageDocument document_{source_};
  TemplateDialog main_dialog_{kMainDialogTemplate};  // for its status line
  DialogContext context_{main_dialog_, document_};
  LProgressScope progress_;
};

TEST_F(SizeDialog, SearchesAfterOKAndRemembersTheSize) {
  document_.SetCurrentTargetSettings(MakeDefaultSettings(FileFormat::kPNG24));
  Ask([](Driver& user) {
    if (const char* picture = getenv("TRIMWELL_SCREENSHOT")) user.Screenshot(picture);
    EXPECT_THAT(CheckDialog(user), testing::IsEmpty());
    EXPECT_EQ(user.Read(11).text, "32");
    EXPECT_FALSE(user.Read("Current Settings").enabled || user.Read("Each Slice").enabled);
    EXPECT_EQ(user.Read("Auto Select GIF/JPEG").value, 1);
    EXPECT_EQ(user.Read("Current Slice").value, 1);
    user.Type("2.5");
    user.Click("OK");
  });
  EXPECT_EQ(GetGlobalProperties().GetInteger("DefaultOptimizeToSizeValue", 0), 2560);
  const COptimizationSettings found = document_.GetOptimizationSettings();
  EXPECT_NE(found.GetTargetSettings(kDefaultSliceGroup).file_format, FileFormat::kPNG24);
  EXPECT_LE(OptimizeToSizeEngine(document_).GetTotalSliceSize(found, kDefaultSliceGroup, progress_), 2560);

  Ask([](Driver& user) {
    EXPECT_EQ(user.Read(11).text, "2.5");
    EXPECT_EQ(user.Read("Current Settings").value, 1);
    user.Enter(11, "900");
    user.Click("Cancel");
  });
  EXPECT_EQ(GetGlobalProperties().GetInteger("DefaultOptimizeToSizeValue", 0), 2560);
  EXPECT_EQ(document_.GetOptimizationSettings(), found);
}

TEST_F(SizeDialog, OffersTheCurrentSettingsWhereTheyCanBeSearched) {
  Vireo::SliceList slices = document_.GetSliceLists();
  slices.AddSlice(MakeSlice(1, 1, kLeftHalf));
  slices.AddSlice(MakeSlice(2, 2, kRightHalf));
  document_.SetSliceLists(slices);
  document_.SetTargetSettings(MakeDefaultSettings(FileFormat::kPNG24), SliceGroupID{1});
  document_.SetSelectedSlices({SliceID{1}});
  Ask([](Driver& user) {
    user.Click("Each Slice");
    EXPECT_TRUE(user.Read("Current Settings").enabled);
    user.Click("Current Settings");
    user.Click("Current Slice");
    EXPECT_FALSE(user.Read("Current Settings").enabled);
    EXPECT_EQ(user.Read("Auto Select GIF/JPEG").value, 1);
    user.Click("Cancel");
  });
}

}  // namespace

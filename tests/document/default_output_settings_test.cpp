#include "document/settings/default_output_settings.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "tests/document/fake_services.h"
#include "webdoc/output/output_settings_io.h"

namespace {

namespace fs = std::filesystem;

class DefaultOutputSettings : public testing::Test, private FakeServices {
 protected:
  DefaultOutputSettings() {
    fs::create_directories(folder_);
    EndRun();
  }
  ~DefaultOutputSettings() override {
    EndRun();
    fs::remove_all(folder_);
  }

  DirectoryPath GetSettingsFolder(bool) const override { return MakeDirectoryPath(folder_.string()); }
  static void EndRun() {
    SaveDefaultOutputSettings();
    MakeDefaultOutputSettingsInitializer().terminate();
  }

  const fs::path folder_ = fs::temp_directory_path() / ("trimwell-defaults-" + std::to_string(getpid()));
  const fs::path file_ = folder_ / "Default Settings.cpos";
};

TEST_F(DefaultOutputSettings, AreSavedInTheEditorsFolderWhenTheyChange) {
  OutputSettings settings = GetDefaultOutputSettings();
  SetDefaultOutputSettings(settings);
  EndRun();
  EXPECT_FALSE(fs::exists(file_));

  settings.html.use_css = true;
  SetDefaultOutputSettings(settings);
  EndRun();
  EXPECT_TRUE(GetDefaultOutputSettings().html.use_css);

  fs::remove(file_);
  EndRun();
  EXPECT_FALSE(fs::exists(file_));
  EXPECT_FALSE(GetDefaultOutputSettings().html.use_css);
}

TEST_F(DefaultOutputSettings, OfTwoRunsEachKeepsWhatItHasChanged) {
  OutputSettings first = GetDefaultOutputSettings(), second = first;
  first.html.use_css = true;
  first.background.color = RGBColor::FromPacked(0x102030);
  second.html.output_xhtml = true;
  WriteOutputSettingsFile(second, MakeAbsoluteFilePath(file_.string()));
  SetDefaultOutputSettings(first);
  EndRun();
  first.html.output_xhtml = true;
  EXPECT_EQ(GetDefaultOutputSettings(), first);
}

TEST_F(DefaultOutputSettings, DamagedFileLeavesTheBuiltInOnesAndIsNotOverwritten) {
  std::ofstream(file_) << "damaged";
  OutputSettings settings = GetDefaultOutputSettings();
  EXPECT_EQ(settings, OutputSettings());
  settings.html.use_css = true;
  SetDefaultOutputSettings(settings);
  EndRun();
  EXPECT_TRUE(GetDefaultOutputSettings().html.use_css);
  EXPECT_TRUE(fs::exists(file_.string() + " (damaged)"));
}

}  // namespace

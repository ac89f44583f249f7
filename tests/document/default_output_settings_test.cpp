#include "document/default_output_settings.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "framework/core/settings_folder.h"

namespace {

namespace fs = std::filesystem;

// The defaults are read once in a process, so each case runs in a process of its own.
class DefaultOutputSettings : public testing::Test {
 protected:
  DefaultOutputSettings() : folder_(fs::temp_directory_path() / ("trimwell-defaults-" + std::to_string(getpid()))) {
    fs::create_directories(folder_);
    setenv("XDG_CONFIG_HOME", folder_.c_str(), 1);
  }
  ~DefaultOutputSettings() override { fs::remove_all(folder_); }

  static fs::path GetFile() { return fs::path(GetSettingsFolder(true).GetText()) / "Default Settings.cpos"; }
  static void EndRun() { MakeDefaultOutputSettingsInitializer().terminate(); }
  static void EndProcess(bool good) { std::_Exit(good ? 0 : 1); }

  fs::path folder_;
};

void ChangeAndSave() {
  OutputSettings settings = GetDefaultOutputSettings();
  settings.html.use_css = true;
  SetDefaultOutputSettings(settings);
}

TEST_F(DefaultOutputSettings, AreSavedWhenTheyChange) {
  const auto without_change = [] {
    SetDefaultOutputSettings(GetDefaultOutputSettings());
    EndRun();
    EndProcess(!fs::exists(GetFile()));
  };
  const auto with_change = [] {
    ChangeAndSave();
    EndRun();
    fs::rename(GetFile(), GetFile().string() + "2");
    EndRun();  // saved already
    EndProcess(!fs::exists(GetFile()));
  };
  const auto in_the_next_process = [] {
    fs::rename(GetFile().string() + "2", GetFile());
    EndProcess(GetDefaultOutputSettings().html.use_css);
  };
  EXPECT_EXIT(without_change(), testing::ExitedWithCode(0), "");
  EXPECT_EXIT(with_change(), testing::ExitedWithCode(0), "");
  EXPECT_EXIT(in_the_next_process(), testing::ExitedWithCode(0), "");
}

TEST_F(DefaultOutputSettings, DamagedFileLeavesTheBuiltInOnes) {
  const auto read = [] {
    std::ofstream(GetFile()) << "damaged";
    EndProcess(GetDefaultOutputSettings() == OutputSettings());
  };
  EXPECT_EXIT(read(), testing::ExitedWithCode(0), "");
}

}  // namespace

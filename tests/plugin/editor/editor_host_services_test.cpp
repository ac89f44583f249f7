#include "plugin/editor/editor_host_services.h"

#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "document/settings/color_table_provider.h"
#include "foundation/exceptions.h"

namespace fs = std::filesystem;

namespace {

class ServicesInFolder : public EditorHostServices {
 public:
  ServicesInFolder(const VDExportRecord& record, fs::path folder)
      : EditorHostServices(record), folder_(std::move(folder)) {}
  FilePath GetHostExecutablePath() const override { return MakeAbsoluteFilePath((folder_ / "editor").string()); }

 private:
  fs::path folder_;
};

TEST(EditorHostServices, SearchesForTheSettingsFolder) {
  const std::string of_user = "config/Orvane/Orvane Vandel QV3 XJ/Orvane Vandel QV3 XJ Settings/";
  const std::string of_editor = "program/Orvane Vandel QV3 XJ Settings/", plain = "program/Settings/";
  const struct {
    std::vector<std::string> entries;  // folders end with "/"
    bool create;
    std::string answer;
  } cases[] = {
      {{of_user, of_editor, plain}, false, of_user},
      {{of_editor, plain}, true, of_editor},
      {{plain}, true, plain},
      {{}, false, ""},
      {{}, true, of_user},
      {{"config", "program/"}, true, "fails"},
  };
  const fs::path root = fs::path(testing::TempDir()) / ("services-" + std::to_string(getpid()));
  setenv("XDG_CONFIG_HOME", (root / "config").c_str(), 1);
  const VDExportRecord record{};
  const ServicesInFolder services(record, root / "program");
  for (const auto& [entries, create, answer] : cases) {
    fs::create_directories(root);
    for (const std::string& entry : entries)
      entry.ends_with('/') ? void(fs::create_directories(root / entry)) : void(std::ofstream(root / entry));
    if (answer == "fails")
      EXPECT_THROW(services.GetSettingsFolder(create), NanoTrellis::BaseException);
    else
      EXPECT_EQ(services.GetSettingsFolder(create).GetText(), answer.empty() ? "" : (root / answer).string());
    fs::remove_all(root);
  }
}

TEST(EditorHostServices, KeepsTheUsersPresetsWhateverLiesAmongThoseOfTheEditor) {
  const fs::path root = fs::path(testing::TempDir()) / ("presets-" + std::to_string(getpid()));
  const fs::path of_editor = root / "program/Presets/Optimized Colors/";
  const fs::path of_user = root / "config/Orvane/Orvane Vandel QV3 XJ/Optimized Colors/";
  setenv("XDG_CONFIG_HOME", (root / "config").c_str(), 1);
  const VDExportRecord record{};
  const ServicesInFolder services(record, root / "program");
  for (const fs::path& folder : {of_editor, of_user}) {
    fs::create_directories(folder);
    mkfifo((folder / "pipe.act").c_str(), 0600);
    std::ofstream(folder / (folder == of_user ? "mine.act" : "shipped.act")) << std::string(768, 'x');
  }
  fs::create_symlink("nowhere", of_editor / "lost.act");
  EXPECT_EQ(services.GetOptimizedColorsFolder(false).GetText(), of_user);
  EXPECT_EQ(CCLUTJuggler(FindColorTableFolders()).GetEntries().size(), 2u);

  fs::create_symlink("/proc/self/mem", of_editor / "unreadable.act");
  EXPECT_EQ(services.GetOptimizedColorsFolder(true).GetText(), of_user);
  fs::remove_all(root);
}

// Another editor may ask its user here; this one lets everything pass.
TEST(EditorHostServices, StandsInNobodysWay) {
  const VDExportRecord record{};
  const EditorHostServices services(record);
  EXPECT_TRUE(services.CanEditSlices() && services.Confirm(u"Go on?") && services.Confirm(u"Title", u"Go on?"));
  EXPECT_TRUE(!services.HasOwnPreview() && services.GetSupportFolder().IsEmpty());
}

TEST(EditorHostServices, LendsAlignedMemoryOfTheEditor) {
  static VDBuffer lent;
  const VDBufferProcs buffers{
      .size = sizeof buffers,
      .version = 1,
      .Allocate = [](int64_t bytes, VDBuffer* buffer) -> VDError {
        if (bytes > 1000) return kVDErrorMemoryFull;
        *buffer = lent = static_cast<VDBuffer>(std::malloc(size_t(bytes)));
        return kVDNoError;
      },
      .Lock = [](VDBuffer buffer) -> void* { return buffer; },
      .Unlock = [](VDBuffer) {},
      .Free = [](VDBuffer buffer) { std::free(buffer == lent ? std::exchange(lent, nullptr) : nullptr); },
  };
  VDExportRecord record{};
  record.buffers = &buffers;
  const EditorHostServices services(record);
  void* memory = services.AllocateMemory(3);
  EXPECT_EQ(reinterpret_cast<uintptr_t>(memory) % alignof(std::max_align_t), 0u);
  services.FreeMemory(memory);
  EXPECT_EQ(lent, nullptr);
  for (size_t bytes : {size_t{1000}, SIZE_MAX}) EXPECT_THROW(services.AllocateMemory(bytes), std::bad_alloc);
  record.buffers = nullptr;
  services.FreeMemory(services.AllocateMemory(1000));
}

}  // namespace

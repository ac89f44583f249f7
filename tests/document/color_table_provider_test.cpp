#include "document/color_table_provider.h"

#include "formats/color_table_file.h"
#include "foundation/files/file_system.h"
#include "tests/foundation/files/test_folder.h"

namespace {

using NanoTrellis::UnicodeString;

class ColorTableProvider : public TestFolder, public SListener {
 protected:
  void ListenToMessage(MessageId message, void*) override { changes_ += message == CCLUTJuggler::kListChangedMessage; }

  static ColorTable Gray(uint8_t level) { return ColorTable{{0, 0, 0, 255}, {level, level, level, 255}}; }
  static void Save(const DirectoryPath& folder, const char* name, uint8_t level) {
    SaveColorTableFile(FilePath(folder, name), Gray(level));
  }
  static std::string ListNames(const CCLUTJuggler& palettes) {
    std::string names;
    for (const CCLUTEntry& entry : palettes.GetEntries()) names += entry.name.UTF8() + ", ";
    return names;
  }

  const DirectoryPath of_application_ = CreateFolder(folder_, "application");
  const DirectoryPath of_user_ = CreateFolder(folder_, "user");
  const CSettingsSource source_{of_application_, of_user_};
  int changes_ = 0;
};

TEST_F(ColorTableProvider, FindsPalettesByName) {
  Save(of_application_, "Sunset.act", 1);
  Save(of_application_, "a.1.x.act", 2);
  Save(of_application_, "a.2.x.act", 3);  // the same name otherwise
  Save(of_user_, "Sunset.aco", 4);
  Save(of_user_, "You & I.act", 5);
  std::ofstream(of_user_.GetText() + "notes.txt") << "no palette";
  std::ofstream(of_user_.GetText() + "broken.act") << "no palette either";
  const CCLUTJuggler palettes(source_);
  EXPECT_EQ(ListNames(palettes), "Sunset, a, Presets/a, Preferences/Sunset, You && I, ");
  const int32_t first = palettes.GetEntries().front().id;
  EXPECT_GE(first, 19000);
  EXPECT_EQ(palettes.FindById(first + 4), &palettes.GetEntries().back());

  TargetSettings settings = MakeDefaultSettings(FileFormat::kGIF);
  settings.reduction_algorithm = ReductionAlgorithm::kFileBased;
  for (const auto& [name, level] : {std::pair("Sunset", 1), {"Preferences/Sunset", 4}, {"Elsewhere/Sunset", 1}}) {
    settings.named_palette = UnicodeString(name);
    EXPECT_EQ(settings.GetFixedColorTable(), Gray(uint8_t(level))) << name;
  }
  EXPECT_FALSE(IsKnownPalette(UnicodeString("Sunrise")));
}

TEST_F(ColorTableProvider, FollowsChanges) {
  Save(of_application_, "Sunset.act", 1);
  Save(of_user_, "Sunset.act", 2);
  CCLUTJuggler palettes(source_);
  palettes.AddListener(this);
  palettes.Rescan();
  EXPECT_EQ(changes_, 0);
  Save(of_user_, "Sunset.act", 3);
  palettes.AddSavedFile(FilePath(of_user_, "Sunset.act"));
  EXPECT_EQ(changes_, 0);
  EXPECT_EQ(palettes.GetPalette(UnicodeString("Preferences/Sunset")), Gray(3));
  Save(of_user_, "Dawn.act", 4);
  palettes.AddSavedFile(FilePath(of_user_, "Dawn.act"));
  EXPECT_EQ(changes_, 1);
  EXPECT_EQ(ListNames(palettes), "Sunset, Preferences/Sunset, Dawn, ");
}

}  // namespace

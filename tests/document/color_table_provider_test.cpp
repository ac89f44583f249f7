#include "document/settings/color_table_provider.h"

#include "document/settings/presets_scanner.h"
#include "formats/color_table_file.h"
#include "foundation/files/file_system.h"
#include "framework/core/texts/string_dictionary.h"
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
  Save(of_application_, "a.2.x.act", 3);
  Save(of_user_, "Sunset.aco", 4);
  Save(of_user_, "You & I.act", 5);
  std::ofstream(of_user_.GetText() + "notes.txt") << "no palette";
  std::ofstream(of_user_.GetText() + "broken.act") << "no palette either";
  const CCLUTJuggler palettes(source_);
  EXPECT_EQ(ListNames(palettes), "Sunset, a.1.x, a.2.x, Preferences/Sunset, You && I, ");
  const int32_t first = palettes.GetEntries().front().id;
  EXPECT_GE(first, 19000);
  EXPECT_EQ(palettes.FindById(first + 4), &palettes.GetEntries().back());

  TargetSettings settings = MakeDefaultSettings(FileFormat::kGIF);
  settings.reduction_algorithm = ReductionAlgorithm::kFileBased;
  for (const auto& [name, level] : {std::pair("Sunset", 1),
                                    {"Preferences/Sunset", 4},
                                    {"Elsewhere/Sunset", 1},
                                    {"a.2.x", 3},
                                    {"a", 2},
                                    {"You && I", 5},
                                    {"Elsewhere/You & I", 5}}) {
    settings.named_palette = UnicodeString(name);
    EXPECT_EQ(settings.GetFixedColorTable(), Gray(uint8_t(level))) << name;
  }
  EXPECT_FALSE(IsKnownPalette(UnicodeString("Sunrise")));
}

TEST_F(ColorTableProvider, FollowsSaves) {
  Save(of_application_, "Sunset.act", 1);
  CCLUTJuggler palettes(source_);
  EXPECT_EQ(CCLUTJuggler::Instance(), &palettes);
  palettes.AddListener(this);
  const struct {
    DirectoryPath folder;
    const char* file;
    uint8_t saved;  // 0 for a damaged file
    const char* entry;
    uint8_t listed;
    int messages;
  } saves[] = {
      {of_user_, "Sunset.act", 2, "Preferences/Sunset", 2, 1},
      {of_user_, "Sunset.act", 3, "Preferences/Sunset", 3, 0},
      {of_user_, "Sunset.act", 0, "Preferences/Sunset", 3, 0},
      {folder_, "Sunset.act", 4, "Sunset", 1, 0},
      {folder_, "Dawn.act", 5, "Dawn", 5, 1},
  };
  for (const auto& [folder, file, saved, entry, listed, messages] : saves) {
    saved ? Save(folder, file, saved) : void(std::ofstream(folder.GetText() + file) << "?");
    palettes.AddSavedFile(FilePath(folder, file));
    EXPECT_EQ(palettes.GetPalette(UnicodeString(entry)), Gray(listed)) << int{saved};
    EXPECT_EQ(std::exchange(changes_, 0), messages) << int{saved};
  }
  EXPECT_EQ(ListNames(palettes), "Sunset, Preferences/Sunset, Dawn, ");
}

TEST_F(ColorTableProvider, TellsOnlyOfNewFiles) {
  Save(of_user_, "Sunset.act", 1);
  CCLUTJuggler palettes(source_);
  palettes.AddListener(this);
  palettes.ListenToMessage(CCLUTJuggler::kFileModifiedMessage, nullptr);
  EXPECT_EQ(changes_, 0);
  Save(of_user_, "Dawn.act", 2);
  palettes.ListenToMessage(CCLUTJuggler::kFileModifiedMessage, nullptr);
  EXPECT_EQ(changes_, 1);
}

TEST_F(ColorTableProvider, NamesAreTranslatedForArabicAndHebrew) {
  const std::string line = "$$$/Names/Sun_set_2=שקיעה\n";
  GetStringDictionary().AddFile(std::vector<uint8_t>(line.begin(), line.end()));
  const FilePath file(folder_, "(Sun - set_2).act");
  EXPECT_EQ(MakePresetDisplayName(file, "$$$/Names/", kHebrew), u"שקיעה");
  EXPECT_EQ(MakePresetDisplayName(file, "$$$/Names/", kEnglishUS), u"(Sun - set_2)");
  for (const char* name : {"אחד", "שתיים"})  // which have the same key
    EXPECT_EQ(MakePresetDisplayName(FilePath(folder_, name), "$$$/Names/", kHebrew).UTF8(), name);
  GetStringDictionary().Clear();
}

TEST_F(ColorTableProvider, PresetsScannerPassesOverWhatIsNotOurs) {
  const std::pair<std::string, bool> files[] = {
      {"a.ACT", true},
      {"a.txt", false},
      {"~a.act", false},
      {"¬a.act", false},
      {"more/a.act", true},
      {"~old/a.act", false},
      {"Theirs Only/a.act", false},
      {"Trimwell Only/a.act", true},
  };
  for (const auto& [name, taken] : files) {
    std::filesystem::create_directories(std::filesystem::path(of_user_.GetText() + name).parent_path());
    std::ofstream(of_user_.GetText() + name);
  }
  PresetsFolderScanner scanner({FileTypeFilter({}, FourCC("7QCT"), u"act")});
  scanner.Scan(of_user_);
  for (const auto& [name, taken] : files)
    EXPECT_EQ(scanner.GetFiles().contains(MakeAbsoluteFilePath(of_user_.GetText() + name)), taken) << name;
}

}  // namespace

/*
 * Runs saved target settings through real files in a temporary folder. Named settings come from an
 * application and a user folder, and the manager lists, overwrites and deletes them and tells its
 * listeners. The last used settings live in state shared by the process, which a
 * PersistLastUsedSettings object loads from a file and saves back. Because that state outlives a
 * test, the tests of it call Load before they store anything, and quality or colour count serves
 * as the mark by which a result is traced to its origin.
 */
#include "document/settings/settings_manager.h"

#include <gmock/gmock.h>

#include "document/image_document.h"
#include "document/settings/recently_used_settings.h"
#include "document/settings/settings_file.h"
#include "formats/format_helper.h"
#include "foundation/files/file_system.h"
#include "framework/core/properties/property_file.h"
#include "platform/desktop.h"
#include "target_settings/last_used_settings.h"
#include "target_settings/settings_comparison.h"
#include "tests/document/fake_source.h"
#include "tests/foundation/files/test_folder.h"

namespace {

TargetSettings MakeJPEG(int32_t quality) {
  TargetSettings settings = MakeDefaultSettings(FileFormat::kJPEG);
  settings.quality = quality;
  return settings;
}

class NamedSettings : public TestFolder, public SListener {
 protected:
  // The last argument replaces a value that the environment may have already, so that deleted
  // files end up under the test folder.
  NamedSettings() { setenv("XDG_DATA_HOME", folder_.GetText().c_str(), 1); }  // for the trash

  void ListenToMessage(MessageId message, void*) override {
    // The comparison adds 1 for a change of the list and 0 for other messages.
    changes_ += message == CSettingsManager::kListChangedMessage;
  }

  static std::string List(const CSettingsManager& manager) {
    // Puts the quality beside the name, so that two files of the same name can be told apart in
    // the result.
    std::string list;
    for (const ZString& name : manager.ListNames())
      list += name.ToNativeString() + "=" + std::to_string(manager.GetSettings(name).quality) + " ";
    return list;
  }

  const DirectoryPath of_application_ = CreateFolder(folder_, "application");
  const DirectoryPath of_user_ = CreateFolder(folder_, "user");
  const CSettingsSource source_{of_application_, of_user_};
  int changes_ = 0;
};

TEST_F(NamedSettings, ListsWhatCanBeRead) {
  // Both folders get a "Web", with the extension in different case. The user's copy is then listed
  // with a "Preferences/" prefix, and the application's under its bare name.
  SaveSettingsFile(FilePath(of_application_, "Web.cps"), MakeJPEG(1));
  SaveSettingsFile(FilePath(of_user_, "Web.CPS"), MakeJPEG(2));
  SaveSettingsFile(FilePath(of_user_, "Other.txt"), MakeJPEG(3));
  const std::string whole = Read(FilePath(of_user_, "Other.txt"));
  // The folder's text ends in a slash, so the name can follow directly. The stream is a temporary
  // that closes with the statement, so the bytes are on disk before the manager reads the folder.
  std::ofstream(of_user_.GetText() + "Cut.cps") << whole.substr(0, 100);
  // A single changed byte, the fourth, is enough for the file to be left out of the list.
  std::ofstream(of_user_.GetText() + "Old.cps") << std::string(whole).replace(3, 1, "\1");
  const CSettingsManager manager(source_);
  EXPECT_EQ(List(manager), "Preferences/Web=2 Web=1 ");
  EXPECT_EQ(manager.PathOf(ZString(u"Preferences/Web")), FilePath(of_user_, "Web.CPS"));
  // An unlisted name gives settings without a format, and no exception.
  EXPECT_EQ(manager.GetSettings(ZString(u"Old")).file_format, FileFormat::kNone);
  // With one folder in both roles, its file is listed once and without the prefix.
  EXPECT_EQ(List(CSettingsManager({of_user_, of_user_})), "Web=2 ");
}

TEST_F(NamedSettings, SavesListsAndDeletes) {
  CSettingsManager manager(source_);
  manager.AddListener(this);
  // A file outside both folders can be written through the manager, but the list stays as it was
  // and no message is sent.
  manager.SaveSettings(FilePath(folder_, "Elsewhere.cps"), MakeJPEG(1));
  EXPECT_EQ(changes_, 0);
  const FilePath file(of_user_, "A&B.cps");
  // The second save overwrites the first: one entry with quality 3 remains, yet both saves are
  // announced. In the list the ampersand is doubled, and DeleteSettings expects that form too.
  for (int32_t quality : {2, 3}) manager.SaveSettings(file, MakeJPEG(quality));
  EXPECT_EQ(List(manager), "A&&B=3 ");
  // A new manager has nothing but the disk to read from, so this shows that the files were
  // written.
  EXPECT_EQ(List(CSettingsManager(source_)), "A&&B=3 ");

  std::string shown;
  // The handler refers to a local variable, so the former one is put back as soon as the message
  // has been caught.
  auto before = platform::SetMessageHandler([&](auto, const std::string&, const std::string& text) { shown = text; });
  // Without write permission the file counts as locked: deleting shows a message and leaves file
  // and list alone.
  std::filesystem::permissions(file.GetText(), std::filesystem::perms::owner_read);
  manager.DeleteSettings(ZString(u"A&&B"));
  platform::SetMessageHandler(before);
  EXPECT_THAT(shown, testing::ContainsRegex("A&B.* is locked"));

  std::filesystem::permissions(file.GetText(), std::filesystem::perms::owner_all);
  manager.DeleteSettings(ZString(u"A&&B"));
  EXPECT_FALSE(Exists(file));
  EXPECT_EQ(List(manager), "");
  // Two saves and one deletion; the refused deletion isn't announced.
  EXPECT_EQ(changes_, 3);
}

TEST_F(NamedSettings, ProposesANameByTheFormat) {
  RegisterImages();
  EXPECT_EQ(DefaultSettingsName().ToNativeString(), "Settings");
  FakeSource source;
  // From here on there is a document whose current format can give the name.
  CImageDocument document(source);
  document.SetCurrentTargetSettings(MakeDefaultSettings(FileFormat::kPNG24));
  EXPECT_EQ(DefaultSettingsName().ToNativeString(), "PNG-24 Settings");
}

class RecentlyUsedSettings : public TestFolder {
 protected:
  const FilePath file_{folder_, "recent.cps"};
  PersistLastUsedSettings kept_;
};

TEST_F(RecentlyUsedSettings, DamagedBlockLeavesTheOtherFormats) {
  // The file doesn't exist yet. That is no error, and loading doesn't count as a change.
  kept_.Load(file_);
  EXPECT_FALSE(kept_.HasChanged());
  TargetSettings gif = MakeDefaultSettings(FileFormat::kGIF);
  gif.num_colors = 12;
  StoreLastUsedTargetSettings(gif);
  StoreLastUsedTargetSettings(MakeJPEG(7));
  ASSERT_TRUE(kept_.HasChanged());
  kept_.Save(file_);
  // An empty path resets the shared settings to the defaults, so that what is found after the next
  // Load must come from the file.
  kept_.Load({});
  EXPECT_EQ(GetLastUsedTargetSettings(), MakeDefaultSettings(FileFormat::kGIF));
  kept_.Load(file_);
  EXPECT_EQ(GetLastUsedTargetSettings(), MakeJPEG(7));

  PropertyScope properties("damaging");
  ReadPropertiesFromFile(properties, file_, 0);
  // Puts a plain number where the JPEG settings were. JPEG is still the last format but falls back
  // to its defaults, while GIF keeps its 12 colours.
  properties.SetInteger("TargetSettings/JPEG", 5);
  WritePropertiesToFile(properties, file_, 0);
  kept_.Load(file_);
  EXPECT_EQ(GetLastUsedTargetSettings(), MakeDefaultSettings(FileFormat::kJPEG));
  EXPECT_EQ(GetLastUsedTargetSettings(FileFormat::kGIF), gif);
}

// Here, because a folder is in its place.
TEST_F(RecentlyUsedSettings, StayWhenTheFileCantBeReachedNow) {
  kept_.Load(file_);
  StoreLastUsedTargetSettings(MakeJPEG(7));
  kept_.Save(file_);
  const std::string file = file_.GetText(), elsewhere = file + " elsewhere";
  std::filesystem::rename(file, elsewhere);
  std::filesystem::create_directory(file);
  kept_.Load(file_);
  // The removal succeeds just when the folder is there and empty, so Load has neither replaced it
  // nor put anything into it.
  EXPECT_TRUE(std::filesystem::remove(file));
  std::filesystem::rename(elsewhere, file);
  TargetSettings gif = MakeDefaultSettings(FileFormat::kGIF);
  gif.num_colors = 12;
  StoreLastUsedTargetSettings(gif);
  // This save has new GIF settings to write, and must not drop the JPEG ones that the failed Load
  // couldn't see.
  kept_.Save(file_);
  kept_.Load(file_);
  EXPECT_EQ(GetLastUsedTargetSettings(), gif);
  EXPECT_EQ(GetLastUsedTargetSettings(FileFormat::kJPEG), MakeJPEG(7));
}

TEST_F(RecentlyUsedSettings, OfTwoRunsEachKeepsWhatItHasChanged) {
  PersistLastUsedSettings other;
  // Both objects load before either saves, like two programs that run at the same time. The second
  // therefore knows nothing of the JPEG settings when it saves.
  other.Load(file_);
  kept_.Load(file_);
  StoreLastUsedTargetSettings(MakeJPEG(7));
  kept_.Save(file_);
  // The two share one process here, so the first one's settings have to be cleared from memory
  // before the second stores its own.
  ForgetLastUsedSettings();
  TargetSettings gif = MakeDefaultSettings(FileFormat::kGIF);
  gif.num_colors = 12;
  StoreLastUsedTargetSettings(gif);
  SetLastFileFormat({});  // it was tuned, but not chosen
  other.Save(file_);
  kept_.Load(file_);
  EXPECT_EQ(GetLastUsedTargetSettings(), MakeJPEG(7));
  EXPECT_EQ(GetLastUsedTargetSettings(FileFormat::kGIF), gif);
}

TEST_F(RecentlyUsedSettings, AreKeptForAFormatOnceItIsRegistered) {
  TargetSettings vector = MakeJPEG(7);
  vector.file_format = FileFormat::kSVG;
  EXPECT_TRUE(TargetSettingsEqualForFormat(vector, vector));

  // Borrows description and capabilities from JPEG. The writer may be null, as no picture is
  // written here.
  CFileFormatHelper helper{.description = GetFormatDescription(FileFormat::kJPEG),
                           .create_writer = [](auto&&...) { return std::unique_ptr<CFileFormat>(); }};
  helper.settings.capabilities = GetFormatCapabilities(FileFormat::kJPEG);
  RegisterFormatHelper(vector.file_format, helper);
  kept_.Load(file_);
  StoreLastUsedTargetSettings(vector);
  kept_.Save(file_);
  kept_.Load(file_);
  EXPECT_TRUE(TargetSettingsEqualForFormat(GetLastUsedTargetSettings(), vector));
  // Clears the shared state, so that later tests don't start with this format as the last one.
  kept_.Load({});
}

TEST_F(RecentlyUsedSettings, DamagedFileIsSetAside) {
  // In the second round a file set aside by the first is there already, and the newer one takes
  // its place.
  for (const std::string content : {"porp cut", "something else"}) {
    Make("recent.cps", content);
    kept_.Load(file_);
    kept_.Save(file_);
    EXPECT_EQ(Read(FilePath(folder_, "recent.cps (damaged)")), content);
  }
}

}  // namespace

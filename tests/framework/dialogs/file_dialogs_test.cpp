#include "framework/dialogs/files/file_dialogs.h"

#include <fstream>

#include "foundation/files/file_system.h"
#include "tests/framework/dialogs/layout_fixture.h"

namespace {

using NanoTrellis::UnicodeString;

const std::vector<FileTypeFilter> kTypes = [] {
  std::vector<FileTypeFilter> types = {{"$$$/Test/Page=Page", 0, UnicodeString(u"html")},
                                       {"$$$/Test/Picture=Picture", 0, UnicodeString(u"gif")},
                                       {"$$$/Test/Any=Any", 0, UnicodeString()}};
  types[0].extensions.push_back(u"png");
  return types;
}();

std::string Repeated(const std::string& text, int count) { return count == 0 ? "" : text + Repeated(text, count - 1); }

TEST(FileDialogRules, NamesGetTheirExtensions) {
  const struct {
    std::string name;
    int32_t type;
    std::string proposed, completed;
  } cases[] = {
      {"a", 0, "a.html", "a.html"},
      {"a.b.png", 1, "a.b.gif", "a.b.gif"},
      {"a.PNG", 0, "a.html", "a.PNG"},
      {"a.png", 2, "a.png", "a.png"},
      {"a 1.2", 1, "a 1.2.gif", "a 1.2.gif"},
      {"a. b", 1, "a. b.gif", "a. b.gif"},
      {"jan.meier", 1, "jan.meier.gif", "jan.meier.gif"},
      {"", 1, "untitled.gif", ""},
      {Repeated("é", 127), 1, Repeated("é", 125) + ".gif", Repeated("é", 125) + ".gif"},
      {Repeated("a", 255), 1, Repeated("a", 251) + ".gif", Repeated("a", 251) + ".gif"},
  };
  for (const auto& row : cases) {
    EXPECT_EQ(MakeProposedName(row.name, kTypes, row.type), row.proposed);
    EXPECT_EQ(CompleteName(row.name, kTypes, row.type), row.completed);
  }
  for (const char* typed : {"a", "a.", "a.html"}) EXPECT_EQ(CompleteName(typed, kTypes, 0), "a.html");
  EXPECT_EQ(FindTypeIndexForName(kTypes, "A.GIF"), 1);
  EXPECT_FALSE(IsPathTooLong(MakeDirectoryPath(Repeated("/folder", 100)), "a.gif"));
  EXPECT_TRUE(IsPathTooLong(MakeDirectoryPath(Repeated("/folder", 585)), "a.gif"));
}

TEST(FileDialogRules, OpeningOffersAllFormats) {
  EXPECT_EQ(BuildFilters(std::span(kTypes).first(2), true),
            (std::vector<FileDialogFilter>{{"Page (*.html;*.png)", "*.html;*.png"},
                                           {"Picture (*.gif)", "*.gif"},
                                           {"All Readable Formats", "*.html;*.png;*.gif"},
                                           {"All Files (*.*)", "*.*"}}));
  EXPECT_EQ(BuildFilters(std::span(kTypes).last(1), true), (std::vector<FileDialogFilter>{{"Any (*.*)", "*.*"}}));
}

class FileDialogs : public LayoutTest {
 protected:
  FileDialogs() { std::ofstream(folder.GetText() + "a.html") << "old"; }
  ~FileDialogs() override {
    ForgetChosenFileTypes();
    GetGlobalProperties().ResetValues();  // the remembered folders
    std::filesystem::remove_all(folder.GetText());
  }

  const DirectoryPath folder = CreateFolder(GetTemporaryFolder(), "file-dialogs-" + std::to_string(getpid()));
};

TEST_F(FileDialogs, TheQuestionIsAboutTheFileThatWillBeWritten) {
  StPutFileDialog dialog(kTypes, UnicodeString(u"photo.gif"), FourCC("test"));
  dialog.SetInitialFolder(folder);
  Drive([&] { EXPECT_TRUE(dialog.DoDialog()); },
        [](Driver& user) {
          EXPECT_EQ(user.Read("Files of type").text, "Picture (*.gif)");
          user.Choose("Files of type", "Page (*.html)");
          EXPECT_EQ(user.Read("File name").text, "photo.html");
          user.ChooseFile("a");
          user.WaitForDialog("“a.html” already exists. Do you want to replace it?");
          user.Click("Replace");
        });
  EXPECT_EQ(dialog.GetFileSpec(), FilePath(folder, "a.html"));
  EXPECT_EQ(dialog.GetTypeIndex(), 0);
  EXPECT_EQ(GetGlobalProperties().GetStringOrEmpty("SaveDir/tset"), folder.GetText());
}

TEST_F(FileDialogs, TheChosenTypeIsRememberedUnderItsKey) {
  const auto opening_type = [](uint32_t key) { return StPutFileDialog(kTypes, {}, key).GetTypeIndex(); };
  const int32_t by_name = opening_type(FourCC("test"));
  for (uint32_t key : {FourCC("test"), 0u}) StPutFileDialog(kTypes, {}, key).SetTypeIndex(2);
  EXPECT_EQ(opening_type(FourCC("test")), 2);
  EXPECT_EQ(opening_type(FourCC("else")), by_name);
  EXPECT_EQ(opening_type(0), by_name);
}

TEST_F(FileDialogs, SavingWithoutTypesTakesTheNameAsItIs) {
  FilePath file;
  Drive([&] { EXPECT_TRUE(ChooseFileToSave(file, UnicodeString(u"photo.gif"), 0, "Save", folder)); },
        [](Driver& user) { user.ChooseFile("b"); });
  EXPECT_EQ(file, FilePath(folder, "b"));
}

TEST_F(FileDialogs, AFailureOfAnExtraItemIsShownWithoutAnyTimer) {
  struct Failing : SCustomFileItemHandler {
    std::vector<Item> GetItems() const override {
      return {{7, kKVXTextCheckBoxType, ZString::FromKey("$$$/T/X=Extra")}};
    }
    void ItemCommand(KVXDialogRef, int32_t) override { NanoTrellis::ThrowOperationFailedText("$$$/T/No=No."); }
  };
  StPutFileDialog dialog(kTypes, UnicodeString(u"photo.gif"), 0);
  dialog.SetInitialFolder(folder);
  dialog.SetCustomizer(std::make_unique<Failing>());
  Drive([&] { EXPECT_FALSE(dialog.DoDialog()); },
        [](Driver& user) {
          user.Click("Extra");
          EXPECT_TRUE(user.Find("Could not complete this operation. No."));
          user.Click("OK");
          EXPECT_TRUE(user.IsFileDialogOpen());
        });
}

TEST_F(FileDialogs, OpeningStartsInTheRememberedFolderWhileItExists) {
  RememberFolder(FourCC("open"), folder);
  FilePath file;
  Drive([&] { EXPECT_FALSE(ChooseFileToOpen(file, kTypes, FourCC("open"), "Open")); },
        [](Driver& user) { user.Key("Esc"); });
  EXPECT_TRUE(file.IsEmpty());
  Drive([&] { EXPECT_TRUE(ChooseFileToOpen(file, kTypes, FourCC("open"), "Open")); },
        [](Driver& user) { user.ChooseFile("a.html"); });
  EXPECT_EQ(file, FilePath(folder, "a.html"));

  RememberFolder(FourCC("open"), DirectoryPath(folder, "gone"));
  EXPECT_EQ(GetRememberedFolder(FourCC("open")), GetStandardFolder(StandardFolder::kDocuments));
}

}  // namespace

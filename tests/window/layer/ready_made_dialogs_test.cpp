#include <gtest/gtest.h>

#include <QAbstractItemView>
#include <QApplication>
#include <QColorDialog>
#include <QIcon>
#include <QImage>
#include <QInputMethod>
#include <QInputMethodEvent>
#include <QTemporaryDir>
#include <cstring>
#include <fstream>

#include "host/window/dialog.h"
#include "host/window/programs.h"
#include "tests/window/layer/stage.h"

namespace {

const KVXBasicSuite& basic = window::kBasicSuite;

// Refuses the name "bad", and adds ".gif" to the others. An ending follows the type.
bool Listen(KVXFileEvent* event, void* log) {
  static_cast<std::vector<std::string>*>(log)->push_back(
      std::to_string(event->kind) + ' ' + std::to_string(event->filter_index) + ' ' + std::to_string(event->extra_id));
  if (event->kind == kKVXFileReady) {
    const KVXListHandle list = window::kItemSuite.GetList(window::kDialogSuite.FindItem(event->extras, 7));
    for (const char* text : {"All", "Some"}) window::kListSuite.SetText(window::kListSuite.Insert(list, -1), text);
  }
  if (char* ending = std::strrchr(event->name, '.'); ending && event->kind == kKVXFileTypeChanged)
    std::strcpy(ending, event->filter_index == 0 ? ".html" : ".gif");
  if (event->kind != kKVXFileAccept || std::strcmp(event->name, "bad") == 0) return false;
  if (std::strchr(event->name, '.') == nullptr) std::strcat(event->name, ".gif");
  return true;
}

// A dialog that saves, with an item of the plug-in.
class FileDialogWithExtras : public testing::Test {
 protected:
  FileDialogWithExtras() { StartWindowModule(); }

  void Run(const std::function<void(Driver&)>& steps) {
    const KVXFileFilter filters[] = {{"Pages (*.html)", "*.html"}, {"Pictures", "*.gif;*.png"}};
    const KVXFileExtra extra = {7, kKVXPopupListType, "Slices:"};
    const KVXFileRequest request = {true, false, true,   "Save", folder_.c_str(), "x.html", filters,
                                    2,    0,     &extra, 1,      Listen,          &log_};
    Drive([&] { chosen_ = basic.ChooseFile(&request, &choice_); }, steps);
  }

  const QTemporaryDir temporary_;
  const std::string folder_ = temporary_.path().toStdString();
  std::vector<std::string> log_;
  bool chosen_ = false;
  KVXFileChoice choice_ = {};
};

TEST_F(FileDialogWithExtras, TellsOfChangesAndAsksBeforeReplacing) {
  std::ofstream(folder_ + "/a.gif") << "old";
  Run([](Driver& user) {
    user.Choose("Slices", "Some");
    user.Choose("Files of type", "Pictures");
    user.ChooseFile("bad");
    user.ChooseFile("a");
    user.WaitForDialog("“a.gif” already exists. Do you want to replace it?");
    user.Click("Cancel");
    user.ChooseFile("b");
  });
  ASSERT_TRUE(chosen_);
  EXPECT_EQ(choice_.paths[0], folder_ + "/b.gif");
  EXPECT_EQ(choice_.filter_index, 1);
  EXPECT_EQ(log_, (std::vector<std::string>{"0 0 0", "2 0 7", "1 1 0", "3 1 0", "3 1 0", "3 1 0"}));

  Run([](Driver& user) { user.Key("Esc"); });
  EXPECT_FALSE(chosen_);
}

TEST_F(FileDialogWithExtras, TakesWhatIsTypedForTheNameWhereverAClickHasLed) {
  ASSERT_TRUE(QDir(temporary_.path()).mkdir("pictures"));
  Run([](Driver& user) {
    const auto type = [&](const char* text) {
      user.Type(text);
      return user.Read("File name").text;
    };
    user.Turn("Files of type", -1);
    EXPECT_EQ(user.Read("Files of type").text, "Pages (*.html)");
    user.Choose("Slices", "Some");
    EXPECT_EQ(type("all"), "all.html");
    EXPECT_EQ(user.Read("Slices").text, "Some");
    user.Click("Files of type");
    user.Click("Files of type", KVXPoint{40, 64});  // the second entry
    EXPECT_TRUE(user.Read("File name").focused);
    EXPECT_EQ(type("page"), "page.gif");
    EXPECT_EQ(user.Read("Files of type").text, "Pictures");
    user.DoubleClick("pictures");
    user.OnWindowThread([] {
      ASSERT_TRUE(QInputMethod::queryFocusObject(Qt::ImEnabled, {}).toBool());
      QInputMethodEvent accent;  // what a dead key and a letter give
      accent.setCommitString("é");
      QCoreApplication::sendEvent(QGuiApplication::focusObject(), &accent);
    });
    EXPECT_EQ(type("té"), "été.gif");
    user.Click("Parent Directory");
    EXPECT_FALSE(user.IsMenuOpen());  // with names that begin alike, over the buttons
    user.Click("pictures");
    user.Key("Backspace");
    EXPECT_EQ(type("été"), "été.gif");
    user.Click("pictures");
    user.Click("Open");
    user.Key("Return");
  });
  ASSERT_TRUE(chosen_);
  EXPECT_EQ(choice_.paths[0], folder_ + "/pictures/été.gif");
}

TEST_F(FileDialogWithExtras, AFolderThatIsOpenedTakesThePlaceOfATypedOne) {
  Run([](Driver& user) {
    user.Type("pictures/page");
    user.Click("Parent Directory");
    EXPECT_EQ(user.Read("File name").text, "page.html");
  });
}

TEST_F(FileDialogWithExtras, OpensATypedFolderAndProposesTheNameAgain) {
  ASSERT_TRUE(QDir(temporary_.path()).mkdir("pictures"));
  Run([&](Driver& user) {
    for (const std::string& typed : {std::string("pictures/ "), std::string(".."), std::string("~/"), folder_ + "/"}) {
      user.Type(typed);
      user.Key("Return");
      EXPECT_EQ(user.Read("File name").text, "x.html") << typed;
    }
    user.Key("Backspace");
    user.Key("Return");
    EXPECT_EQ(user.Read("File name").text, "x.html");
    user.ChooseFile("missing/");
    user.Click("OK");
    user.ChooseFile(" pictures/ Poster \"x\" ");
  });
  ASSERT_TRUE(chosen_);
  EXPECT_EQ(choice_.paths[0], folder_ + "/pictures/Poster \"x\".gif");
}

TEST_F(FileDialogWithExtras, MovesNoFileThatIsDraggedOntoAFolder) {
  Run([](Driver& user) {
    user.OnWindowThread([] {
      for (const char* files : {"listView", "treeView"})
        EXPECT_FALSE(window::TopWindow()->findChild<QAbstractItemView*>(files)->viewport()->acceptDrops()) << files;
    });
  });
}

TEST_F(FileDialogWithExtras, AFileThatIsRenamedKeepsItsExtension) {
  std::ofstream(folder_ + "/a.html") << "page";
  Run([](Driver& user) {
    user.Click("a.html");
    user.Key("F2");
    user.Type("b");
    user.Key("Return");
  });
  EXPECT_TRUE(QDir(temporary_.path()).exists("b.html"));
}

TEST_F(FileDialogWithExtras, TheNameOfANewFolderStandsOnAFieldOfItsOwn) {
  std::ofstream(folder_ + "/a.html") << "page";
  Run([](Driver& user) {
    user.Click("a.html");  // a list that was read before would take the new folder away again
    user.Click("Create New Folder");
    user.Type("x");
    user.OnWindowThread([] {
      QWidget* top = window::TopWindow();
      const QWidget* name = top->focusWidget();
      const QPoint beside_text = name->mapTo(top, name->rect().center());
      EXPECT_EQ(top->grab().toImage().pixelColor(beside_text * top->devicePixelRatio()),
                name->palette().color(QPalette::Base));
    });
    user.Key("Return");
  });
  EXPECT_TRUE(QDir(temporary_.path()).exists("x"));
}

TEST(FileDialog, OpensWhereTheLastOfItsKindWasClosedOverTheWindow) {
  const Stage below;
  window::kDialogSuite.SetBounds(below.dialog, {100, 100, 500, 500});
  window::kDialogSuite.Show(below.dialog, true);
  const auto open = [](bool save, std::optional<QPoint> then_move_to = {}) {
    KVXFileRequest request = {};
    request.save = save;
    KVXFileChoice choice = {};
    QPoint opened_at;
    Drive([&] { basic.ChooseFile(&request, &choice); },
          [&](Driver& user) {
            user.WaitForDialog();
            user.OnWindowThread([&] {
              opened_at = window::TopWindow()->pos();
              window::TopWindow()->move(then_move_to.value_or(opened_at));
            });
          });
    return opened_at;
  };
  open(false, QPoint(300, 200));
  open(true, QPoint(350, 250));
  EXPECT_EQ(open(true), QPoint(350, 250));
  window::kDialogSuite.SetBounds(below.dialog, {200, 50, 800, 650});  // its centre moves by 200, 50
  EXPECT_EQ(open(true), QPoint(550, 300));
  EXPECT_EQ(open(false), QPoint(500, 250));
}

TEST(ReadyMadeDialogs, EveryTabStopShowsTheFocus) {
  const QTemporaryDir folder;
  const std::string path = folder.path().toStdString();
  KVXFileRequest request = {};
  request.folder = path.c_str();
  KVXFileChoice choice = {};
  KVXColor color = {};
  const std::function<void()> dialogs[] = {[&] { basic.ChooseFile(&request, &choice); },
                                           [&] { basic.ChooseColor("Matte", &color, nullptr); }};
  for (const auto& dialog : dialogs) {
    Drive(dialog, [](Driver& user) {
      for (int stop = 0; stop < 14; ++stop) {
        user.Key("Tab");
        user.OnWindowThread([] {
          QWidget* control = window::TopWindow()->focusWidget();
          const QImage focused = control->grab().toImage();
          control->clearFocus();
          EXPECT_TRUE(control->grab().toImage() != focused) << control->metaObject()->className();
          control->setFocus(Qt::TabFocusReason);
        });
      }
    });
  }
}

TEST(ColorDialog, CustomColorsComeBackOnlyWhenConfirmed) {
  for (const bool confirm : {false, true}) {
    KVXColor color = {1, 2, 3};
    KVXColor custom[kKVXCustomColorCount] = {{9, 8, 7}};
    bool chosen = false;
    Drive([&] { chosen = basic.ChooseColor("Matte", &color, custom); },
          [&](Driver& user) {
            user.Enter("Red", "200");
            user.OnWindowThread([] { QColorDialog::setCustomColor(15, Qt::blue); });
            user.Click(confirm ? "OK" : "Cancel");
          });
    EXPECT_EQ(chosen, confirm);
    EXPECT_EQ((std::vector<int>{color.red, color.blue, custom[0].red, custom[15].blue}),
              (std::vector{confirm ? 200 : 1, 3, 9, confirm ? 255 : 0}));
  }
}

TEST(ColorDialog, TakesAValueInEveryWayThatPeopleWriteIt) {
  for (const char* value : {"#3366CC", "3366cc", " 3366CC ", "#36c", "36c"}) {
    KVXColor color = {};
    Drive([&] { basic.ChooseColor("Matte:", &color, nullptr); },
          [&](Driver& user) {
            EXPECT_EQ(user.GetTitle(), "Matte");
            user.Enter("HTML", value);
            user.Click("OK");
          });
    EXPECT_EQ((std::vector<int>{color.red, color.green, color.blue}), (std::vector{0x33, 0x66, 0xCC})) << value;
  }
}

TEST(ColorDialog, WhatIsTypedReplacesANumberThatWasClicked) {
  KVXColor color = {51, 102, 153};
  Drive([&] { basic.ChooseColor("Matte", &color, nullptr); },
        [](Driver& user) {
          user.Click("Red", KVXPoint{8, 8});
          user.Type("20");
          user.Key("Return");
        });
  EXPECT_EQ(color.red, 20);
}

TEST(OpenURL, AnswersWhetherTheProgramStarted) {
  StartWindowModule();
  EXPECT_TRUE(window::StartProgram("file:///a.html", "/bin/true"));
  EXPECT_FALSE(window::StartProgram("file:///a.html", "/no/such/browser"));
  EXPECT_FALSE(basic.OpenURL("--option", "/bin/true"));
}

TEST(OpenURL, TellsOfAProgramThatFailsSoonAfterItsStart) {
  StartWindowModule();
  Drive(
      [] {
        EXPECT_TRUE(window::StartProgram("file:///a.html", "/bin/false"));
        basic.Alert(kKVXAlertNote, "Meanwhile");
      },
      [](Driver& user) {
        user.WaitForDialog("“false” could not open the page: it ended at once with code 1.");
        user.Click("OK");
      });
}

TEST(ProgramIcon, IsFoundByTheNameOfTheProgramOrOfWhatItsLinkLeadsTo) {
  StartWindowModule();
  const QTemporaryDir folder;
  QDir(folder.path()).mkpath("hicolor/apps");
  std::ofstream(folder.filePath("hicolor/index.theme").toStdString())
      << "[Icon Theme]\nDirectories=apps\n[apps]\nSize=48\n";
  QImage picture(48, 48, QImage::Format_ARGB32);
  picture.fill(Qt::red);
  picture.save(folder.filePath("hicolor/apps/surfer.png"));
  QFile(folder.filePath("surfer")).open(QFile::WriteOnly);
  QFile::link(folder.filePath("surfer"), folder.filePath("browser"));
  QIcon::setThemeSearchPaths({folder.path()});

  for (const auto& [name, size] : {std::pair{"surfer", 16}, {"browser", 16}, {"unknown", 0}}) {
    const KVXIconHandle icon = window::kImageSuite.MakeProgramIcon(qUtf8Printable(folder.filePath(name)), 16);
    EXPECT_EQ(window::kImageSuite.GetIconSize(icon).x, size) << name;
    window::kImageSuite.DestroyIcon(icon);
  }
}

}  // namespace

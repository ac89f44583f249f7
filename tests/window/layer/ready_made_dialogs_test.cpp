#include <gtest/gtest.h>

#include <QColorDialog>
#include <QIcon>
#include <QImage>
#include <QTemporaryDir>
#include <cstring>
#include <fstream>

#include "host/window/dialog.h"
#include "host/window/programs.h"
#include "tests/window/layer/stage.h"

namespace {

const KVXBasicSuite& basic = window::kBasicSuite;

// Refuses the name "bad", and adds ".gif" to the others.
bool Listen(KVXFileEvent* event, void* log) {
  static_cast<std::vector<std::string>*>(log)->push_back(
      std::to_string(event->kind) + ' ' + std::to_string(event->filter_index) + ' ' + std::to_string(event->extra_id));
  if (event->kind == kKVXFileReady) {
    const KVXListHandle list = window::kItemSuite.GetList(window::kDialogSuite.FindItem(event->extras, 7));
    for (const char* text : {"All", "Some"}) window::kListSuite.SetText(window::kListSuite.Insert(list, -1), text);
  }
  if (event->kind != kKVXFileAccept || std::strcmp(event->name, "bad") == 0) return false;
  if (std::strchr(event->name, '.') == nullptr) std::strcat(event->name, ".gif");
  return true;
}

TEST(FileDialog, SavingWithExtras) {
  StartWindowModule();
  const QTemporaryDir temporary;
  const std::string folder = temporary.path().toStdString();
  std::ofstream(folder + "/a.gif") << "old";
  const KVXFileFilter filters[] = {{"Pages (*.html)", "*.html"}, {"Pictures", "*.gif;*.png"}};
  const KVXFileExtra extra = {7, kKVXPopupListType, "Slices:"};
  std::vector<std::string> log;
  const KVXFileRequest request = {true, false, true,   "Save", folder.c_str(), "x.html", filters,
                                  2,    0,     &extra, 1,      Listen,         &log};
  KVXFileChoice choice = {};
  bool chosen = false;

  Drive([&] { chosen = basic.ChooseFile(&request, &choice); },
        [](Driver& user) {
          user.Choose("Slices", "Some");
          user.Choose("Files of type", "Pictures");
          user.ChooseFile("bad");
          user.ChooseFile("a");
          user.WaitForDialog("“a.gif” already exists. Do you want to replace it?");
          user.Click("Cancel");
          user.ChooseFile("b");
        });
  ASSERT_TRUE(chosen);
  EXPECT_EQ(choice.paths[0], folder + "/b.gif");
  EXPECT_EQ(choice.filter_index, 1);
  EXPECT_EQ(log, (std::vector<std::string>{"0 0 0", "2 0 7", "1 1 0", "3 1 0", "3 1 0", "3 1 0"}));

  Drive([&] { chosen = basic.ChooseFile(&request, &choice); }, [](Driver& user) { user.Key("Esc"); });
  EXPECT_FALSE(chosen);
}

TEST(FileDialog, OpensWhereTheLastOfItsKindWasClosedOverTheWindow) {
  const Stage below;
  window::kDialogSuite.SetBounds(below.dialog, {100, 100, 500, 500});
  window::kDialogSuite.Show(below.dialog, true);
  const auto move_by = [](bool save, QPoint offset) {
    KVXFileRequest request = {};
    request.save = save;
    KVXFileChoice choice = {};
    QPoint opened_at;
    Drive([&] { basic.ChooseFile(&request, &choice); },
          [&](Driver& user) {
            user.WaitForDialog();
            user.OnWindowThread([&] { window::TopWindow()->move((opened_at = window::TopWindow()->pos()) + offset); });
          });
    return opened_at;
  };
  const QPoint opening = move_by(false, {}), saving = move_by(true, {-30, 20});
  EXPECT_EQ(move_by(true, {30, -20}), saving + QPoint(-30, 20));
  window::kDialogSuite.SetBounds(below.dialog, {300, 150, 700, 550});
  EXPECT_EQ(move_by(true, {}), saving + QPoint(200, 50));
  EXPECT_EQ(move_by(false, {}), opening + QPoint(200, 50));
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

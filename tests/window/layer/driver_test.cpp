#include <gmock/gmock.h>

#include <QTemporaryDir>
#include <sstream>

#include "tests/scoped_variable.h"
#include "tests/window/driver/dialog_check.h"
#include "tests/window/driver/monkey.h"
#include "tests/window/driver/steps.h"
#include "tests/window/layer/bare_dialog.h"

using testing::HasSubstr;

namespace {

TEST(Driver, TakesStepsThroughANestedDialogToAScreenshot) {
  BareDialog outer;
  outer.Add(3, kKVXTextPushButtonType, {10, 10, 110, 38}, "&More...");
  const KVXItemHandle answer = outer.Add(4, kKVXTextStaticType, {10, 50, 200, 74});
  outer.changed = [&](int32_t) {
    BareDialog inner("Inner");
    inner.Add(5, kKVXTextStaticType, {10, 10, 60, 34}, "Name:");
    const KVXItemHandle field = inner.Add(6, kKVXTextEditType, {64, 10, 200, 34});
    const KVXItemHandle popup = inner.Add(7, kKVXPopupListType, {64, 40, 200, 64});
    for (const char* text : {"GIF", "PNG"})
      window::kListSuite.SetText(window::kListSuite.Insert(window::kItemSuite.GetList(popup), -1), text);
    inner.Add(1, kKVXTextPushButtonType, {10, 80, 90, 108}, "OK");
    if (inner.Run() != 1) return;
    const std::string name = window::kItemSuite.GetText(field);
    window::kItemSuite.SetText(answer, (name + '.' + window::kItemSuite.GetText(popup)).c_str());
  };
  const QTemporaryDir folder;
  const ScopedVariable temporary("TMPDIR", folder.path().toStdString());  // for the picture of a step that fails
  const std::filesystem::path png = folder.filePath("shot.png").toStdString();
  outer.Drive([&](Driver& user) {
    std::ostringstream out;
    RunSteps(user,
             "click More... # opens it\n"
             "wait Inner; enter Name \"a; b\"; choose 7 PNG; screenshot " +
                 png.string() + "; click OK; read 4",
             out);
    EXPECT_THAT(out.str(), HasSubstr("text \"a; b.PNG\""));
    EXPECT_THROW(RunSteps(user, "expect 4 GIF", out), StepFailure);
    EXPECT_THROW(RunSteps(user, "click OK", out), StepFailure);
  });
  EXPECT_TRUE(std::filesystem::exists(png));
}

TEST(Monkey, WorksEveryKindAndPrintsStepsThatDoTheSameAgain) {
  const auto play = [](const std::function<void(Driver&)>& steps) {
    BareDialog dialog;
    window::kDialogSuite.SetCancelItem(dialog.handle, 3);  // so that Escape leaves it open
    int32_t id = 10;
    for (const char* type : {kKVXUserType, kKVXPopupListType, kKVXPopupMenuType, kKVXPopupControlType,
                             kKVXSpinEditPopupType, kKVXTextCheckBoxType, kKVXTextPushButtonType}) {
      const int32_t top = (id - 10) * 28;
      const KVXListHandle list = window::kItemSuite.GetList(dialog.Add(id++, type, {0, top, 90, top + 24}));
      for (const char* text : {"1", "2"}) window::kListSuite.SetText(window::kListSuite.Insert(list, -1), text);
    }
    window::kItemSuite.SetEnabled(dialog.Add(3, kKVXTextPushButtonType, {100, 0, 190, 28}), false);
    std::vector<int32_t> changes;
    dialog.changed = [&](int32_t changed) {
      changes.push_back(changed);
      KVXFileRequest request = {};
      request.save = true;
      KVXFileChoice choice;
      if (changed == 16) changes.push_back(window::kBasicSuite.ChooseFile(&request, &choice));
    };
    dialog.Drive([&](Driver& user) {
      steps(user);
      user.OnWindowThread([&] { window::kDialogSuite.EndModal(dialog.handle, 0); });
    });
    return changes;
  };
  std::ostringstream log, unread;
  const std::vector<int32_t> changes = play([&](Driver& user) { Monkey(1, 150, log).Play(user); });
  EXPECT_THAT(changes, testing::IsSupersetOf({1, 11, 12, 13, 14, 15, 16}));
  EXPECT_EQ(play([&](Driver& user) { RunSteps(user, log.str(), unread); }), changes);
}

TEST(DialogCheck, FindsCutTextsOverlapsSharedShortcutsAndNamelessControls) {
  BareDialog dialog;
  dialog.Add(3, kKVXFrameType, {0, 0, 300, 200});
  dialog.Add(4, kKVXTextStaticType, {10, 10, 40, 34}, "Far too long");
  dialog.Add(5, kKVXTextPushButtonType, {10, 40, 90, 68}, "Unde&r");
  dialog.Add(6, kKVXTextPushButtonType, {80, 60, 160, 88}, "Ove&r");
  dialog.Add(7, kKVXUserType, {10, 100, 40, 130});
  dialog.Drive([](Driver& user) {
    EXPECT_THAT(CheckDialog(user),
                testing::ElementsAre("item 4 \"Far too long\": its text is cut", "item 6 \"Over\" shares Alt+R",
                                     "item 6 \"Over\" overlaps item 5 \"Under\"", "item 7 has no name"));
  });
}

}  // namespace

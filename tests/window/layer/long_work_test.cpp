#include <gtest/gtest.h>

#include <QtTest/qtestspontaneevent.h>

#include <QApplication>
#include <QKeyEvent>
#include <QTimer>
#include <QWindow>

#include "tests/window/layer/bare_dialog.h"

using window::kDialogSuite;

namespace {

// A dialog whose timer works, when asked to, until it is cancelled. No procedure may run meanwhile.
class LongWork : public testing::Test {
 protected:
  LongWork() {
    dialog_.Add(2, kKVXTextPushButtonType, {10, 10, 90, 38}, "Cancel");
    dialog_.Add(3, kKVXTextPushButtonType, {100, 10, 190, 38}, "Work");
    window::kItemSuite.SetActive(dialog_.Add(4, kKVXTextEditType, {10, 50, 90, 74}), true);
    canvas_ = dialog_.Add(5, kKVXUserType, {100, 50, 190, 74});
    dialog_.draw = [this](KVXDrawerHandle) { EXPECT_FALSE(working_); };
    dialog_.track = [this](int32_t, const KVXTracker&) {
      EXPECT_FALSE(working_);
      return false;
    };
    dialog_.changed = [this](int32_t id) {
      EXPECT_FALSE(working_);
      clicks_ += id == 3;
    };
    kDialogSuite.StartTimer(
        dialog_.handle, 1, [](KVXDialogHandle, void* self) { return static_cast<LongWork*>(self)->Work(); }, this);
  }

  bool Work() {
    EXPECT_FALSE(working_);
    working_ = std::exchange(asked_, false);
    if (working_) window::kItemSuite.Invalidate(canvas_, nullptr);
    while (working_ && !window::kBasicSuite.PollCancel()) {
    }
    return working_ = false;
  }

  void StartWork(Driver& user) {
    user.WaitForDialog();
    user.SetWaiting(false);
    user.OnWindowThread([this] { asked_ = true; });
    user.WaitForWork();
  }

  BareDialog dialog_;
  KVXItemHandle canvas_;
  bool asked_ = false;
  bool working_ = false;
  int clicks_ = 0;
};

TEST_F(LongWork, EscapeEndsItAndOtherInputArrivesAfterwards) {
  dialog_.Drive([&](Driver& user) {
    StartWork(user);
    user.Type("42");
    user.DoubleClick("Work");
    EXPECT_EQ(user.Read(4).text, "");
    user.Key("Esc");
    user.WaitForIdle();
    EXPECT_EQ(user.Read(4).text, "42");
    EXPECT_EQ(clicks_, 2);
  });
}

TEST_F(LongWork, MayEndWithinADoubleClick) {
  uint32_t modifiers = 0;
  dialog_.track = [&](int32_t, const KVXTracker& tracker) {
    if (tracker.action == kKVXActionPress) modifiers = tracker.modifiers;
    return false;
  };
  dialog_.Drive([&](Driver& user) {
    StartWork(user);
    user.Click(5);
    user.OnWindowThread([this] { working_ = false; });
    user.WaitForIdle();
    user.Press();
    user.Release();
    user.WaitForIdle();
    EXPECT_EQ(modifiers, kKVXModifierDoubleClick);
  });
}

TEST_F(LongWork, IsAllThatAnEscapeEndsWhichComesAMomentTooLate) {
  dialog_.Drive([&](Driver& user) {
    StartWork(user);
    user.OnWindowThread([this] { working_ = false; });
    user.Key("Esc");
    user.WaitForIdle();
    EXPECT_FALSE(user.HasProgramEnded());
  });
}

// X11 repeats a key with a release and a press in the same millisecond, and Qt takes most of them for new ones.
TEST_F(LongWork, IsAllThatAKeyEndsHoweverLongItIsHeld) {
  window::kDialogSuite.SetDefaultItem(dialog_.handle, 3);
  const auto send = [](QEvent::Type type, Qt::Key key, quint64 time) {
    QKeyEvent event(type, key, Qt::NoModifier);
    event.setTimestamp(time);
    QSpontaneKeyEvent::setSpontaneous(&event);
    qApp->notify(QGuiApplication::focusWindow(), &event);
  };
  dialog_.Drive([&](Driver& user) {
    StartWork(user);
    user.Key("Esc");
    user.WaitForIdle();
    user.OnWindowThread([&] {
      for (const Qt::Key key : {Qt::Key_Escape, Qt::Key_Return})
        for (const QEvent::Type type : {QEvent::KeyRelease, QEvent::KeyPress}) send(type, key, 1);
    });
    EXPECT_FALSE(user.HasProgramEnded());
    EXPECT_EQ(clicks_, 0);
    user.OnWindowThread([&] {
      send(QEvent::KeyRelease, Qt::Key_5, 2);  // the end of a number that is typed quickly
      send(QEvent::KeyPress, Qt::Key_Return, 2);
    });
    EXPECT_EQ(clicks_, 1);
  });
}

TEST_F(LongWork, ClosingEndsItAndThenTheDialog) {
  int32_t result = 0;
  Drive([&] { result = dialog_.Run(); },
        [&](Driver& user) {
          StartWork(user);
          user.Close();
          user.WaitForIdle();
          EXPECT_TRUE(user.HasProgramEnded());
        });
  EXPECT_EQ(result, 2);
}

TEST_F(LongWork, ThatNoTimerBeganIsDoneBeforeTheDialogCloses) {
  bool cancelled = false;
  const auto save = [&] {
    for (working_ = true; working_ && !cancelled;) cancelled = window::kBasicSuite.PollCancel();
    working_ = false;
  };
  dialog_.Drive([&](Driver& user) {
    user.WaitForDialog();
    user.SetWaiting(false);
    user.OnWindowThread([&] { QTimer::singleShot(0, save); });
    user.WaitForWork();
    user.Close();
    user.OnWindowThread([this] { working_ = false; });
    user.WaitForIdle();
    EXPECT_TRUE(user.HasProgramEnded());
  });
  EXPECT_FALSE(cancelled);
}

TEST_F(LongWork, AnEditorThatQuitsClosesTheDialogAndItself) {
  const auto run_editor = [&] {
    QTimer::singleShot(0, [&] { dialog_.Run(); });
    QApplication::exec();
  };
  Drive(run_editor, [](Driver& user) {
    user.WaitForDialog();
    user.OnWindowThread([] { QCoreApplication::quit(); });
    user.WaitForIdle();
    EXPECT_TRUE(user.HasProgramEnded());
  });
}

// Qt takes a window that is being closed for one that may go.
TEST_F(LongWork, ADialogThatAsksBeforeItClosesStaysWhenItIsClosedAgain) {
  const auto asks = [](KVXDialogHandle, const KVXTracker* tracker) {
    const char* const answer = "Stay";
    return tracker->action == kKVXActionClose && window::kBasicSuite.Ask(kKVXAlertNote, "", "Close?", &answer, 1) == 0;
  };
  kDialogSuite.SetProcs(dialog_.handle, {asks, nullptr, nullptr});
  dialog_.Drive([](Driver& user) {
    user.WaitForDialog();
    QWindow* const window = QGuiApplication::modalWindow();
    user.Close();
    user.OnWindowThread([&] {
      QCloseEvent again;
      QCoreApplication::sendEvent(window, &again);
    });
    user.Click("Stay");
    EXPECT_TRUE(user.Find("Work"));
  });
}

// The second Return must not keep the first from closing it.
TEST_F(LongWork, ReturnPressedTwiceConfirmsADialogAfterwards) {
  KVXColor color = {};
  bool chosen = false;
  Drive([&] { chosen = window::kBasicSuite.ChooseColor("Matte", &color, nullptr); },
        [&](Driver& user) {
          StartWork(user);
          user.Key("Return");
          user.Key("Return");
          user.OnWindowThread([this] { working_ = false; });
          user.WaitForIdle();
          EXPECT_TRUE(user.HasProgramEnded());
        });
  EXPECT_TRUE(chosen);
}

}  // namespace

#include <gtest/gtest.h>

#include <QAccessible>
#include <QApplication>
#include <QKeyEvent>
#include <QScreen>
#include <QTimer>
#include <QWidget>
#include <QWindow>
#include <cstdio>
#include <cstring>

#include "host/window/dialog.h"
#include "host/window/items/item.h"
#include "host/window/items/number_text.h"
#include "tests/window/layer/stage.h"

namespace {

const KVXDialogSuite& dialogs = window::kDialogSuite;
const KVXItemSuite& items = window::kItemSuite;
const KVXListSuite& lists = window::kListSuite;

constexpr int32_t kChanged = kKVXNotifyUserChanged;
constexpr int32_t kChanging = kKVXNotifyIntermediateChanged;

Stage::Heard OfFirst(std::initializer_list<int32_t> kinds) {
  Stage::Heard heard;
  for (const int32_t kind : kinds) heard.emplace_back(1, kind);
  return heard;
}

// As voice control and screen readers reach an item.
QAccessibleInterface* FindAccessible(int32_t id) {
  return QAccessible::queryAccessibleInterface(window::Dialog::Of(window::TopWindow())->FindItem(id)->widget());
}

TEST(StockItems, SettersAreSilentAndTheUsersChangesAreHeard) {
  const auto click = [](Driver& user) { user.Click(1); };
  const auto choose = [](Driver& user) { user.Choose(1, "30"); };
  const auto enter = [](Driver& user) { user.Enter(1, "7"); };
  const auto toggle_by_voice = [](Driver& user) {
    user.WaitForDialog();
    user.OnWindowThread(
        [] { FindAccessible(1)->actionInterface()->doAction(QAccessibleActionInterface::toggleAction()); });
    user.WaitForIdle();
  };
  const auto enter_by_voice = [](Driver& user) {
    user.WaitForDialog();
    user.OnWindowThread([] { FindAccessible(1)->setText(QAccessible::Value, "7"); });
    user.Key("Return");
  };
  const auto slide = [](Driver& user) {
    user.Click(1, KVXPoint{192, 12});
    user.Key("End");
    user.Key("Return");
  };
  const struct {
    const char* type;
    int32_t set;
    std::function<void(Driver&)> act;
    int32_t then;
    Stage::Heard heard;
  } cases[] = {
      {kKVXTextPushButtonType, 5, click, 5, OfFirst({kChanged})},
      {kKVXTextCheckBoxType, 1, click, 0, OfFirst({kChanged})},
      {kKVXTextCheckBoxType, 0, toggle_by_voice, 1, OfFirst({kChanged})},
      {kKVXTextRadioButtonType, 1, click, 1, OfFirst({kChanged})},
      {kKVXPictureCheckBoxType, 0, click, 1, OfFirst({kChanged})},
      {kKVXPopupMenuType, -1, choose, -1, OfFirst({kChanged})},
      {kKVXPopupListType, 20, choose, 30, OfFirst({kChanged})},
      {kKVXListBoxType, 20, choose, 30, OfFirst({kChanged})},
      {kKVXTextEditType, 20, enter, 7, OfFirst({kChanging, kChanged})},
      {kKVXTextEditType, 20, enter_by_voice, 7, {{1, kChanging}, {1, kChanged}, {2, kChanged}}},
      {kKVXSpinEditType, 20,
       [](Driver& user) {
         user.Click(1, KVXPoint{192, 4});
       },
       21, OfFirst({kChanged})},
      {kKVXSpinEditPopupType, 20,
       [](Driver& user) {
         user.Click(1, KVXPoint{192, 12});
         user.Key("Down");  // from the entry that it shows
         user.Key("Return");
       },
       30, OfFirst({kChanged})},
      {kKVXPopupControlType, 20, slide, 100, OfFirst({kChanging, kChanged})},
      {kKVXProgressBarType, 20, click, 20, {}},
  };
  for (const auto& row : cases) {
    SCOPED_TRACE(row.type);
    Stage stage;
    const KVXItemHandle item = stage.Add(row.type, nullptr, std::strstr(row.type, "List Box") ? 100 : 24);
    stage.Add(kKVXTextPushButtonType, "Next");
    dialogs.SetDefaultItem(stage.dialog, 2);
    items.SetKnown(item, false);
    items.SetInt(item, row.set);
    EXPECT_EQ(items.GetInt(item), row.set);
    EXPECT_TRUE(items.GetKnown(item));
    EXPECT_EQ(stage.TakeHeard(), Stage::Heard());
    stage.Run(row.act);
    EXPECT_EQ(items.GetInt(item), row.then);
    EXPECT_EQ(stage.TakeHeard(), row.heard);
  }
  EXPECT_EQ(Stage().Add(kKVXDialType), nullptr);
}

TEST(StockItems, KeysOfOtherScriptsGiveTheLetterInTheirPlace) {
  constexpr struct {
    char16_t letter;
    quint32 place;
  } kKeys[] = {{u'Й', 24}, {u'Α', 38}, {u'ז', 52}, {u'A', 24}};  // the last one is a French A
  Stage stage;
  stage.Run([&](Driver& user) {
    user.WaitForDialog();
    user.OnWindowThread([&] {
      for (const auto& [letter, place] : kKeys) {
        QKeyEvent press(QEvent::KeyPress, letter, Qt::NoModifier, place, 0, 0, QChar(letter));
        QApplication::sendEvent(window::TopWindow()->windowHandle(), &press);
      }
    });
  });
  EXPECT_EQ(stage.keys, "QAZA");
}

TEST(StockItems, RadiosInARowExcludeEachOtherAndGroupsOverruleTheirMembers) {
  Stage stage;
  const KVXItemHandle first = stage.Add(kKVXTextRadioButtonType, "First");
  const KVXItemHandle second = stage.Add(kKVXTextRadioButtonType, "Second");
  const KVXItemHandle mixed = stage.Add(kKVXTextCheckBoxType, "Mixed");
  const KVXItemHandle apart = stage.Add(kKVXTextRadioButtonType, "Apart");
  const KVXItemHandle group = stage.Add(kKVXItemGroupType);
  for (const KVXItemHandle item : {first, mixed, apart}) items.SetInt(item, 1);
  items.SetKnown(mixed, false);
  items.AddToGroup(group, apart);
  items.SetVisible(group, false);
  stage.Run([](Driver& user) {
    user.Click("Second");
    user.Click("Mixed");
    EXPECT_FALSE(user.Find("Apart"));
  });
  EXPECT_EQ((std::vector{items.GetInt(first), items.GetInt(second), items.GetInt(mixed), items.GetInt(apart)}),
            (std::vector{0, 1, 1, 1}));
  EXPECT_TRUE(items.GetVisible(apart));
}

TEST(StockItems, APopupChoosesNothingByItself) {
  Stage stage;
  const KVXItemHandle popup = stage.Add(kKVXPopupListType);
  const KVXListHandle list = items.GetList(popup);
  EXPECT_EQ(lists.GetChosen(list), nullptr);
  lists.SetSelected(lists.At(list, 1), true);
  lists.Remove(list, 0);
  EXPECT_STREQ(items.GetText(popup), "20");
  lists.Remove(list, 0);
  EXPECT_EQ(lists.GetChosen(list), nullptr);
  EXPECT_EQ(stage.TakeHeard(), Stage::Heard());
}

TEST(StockItems, ShortcutsAreUnderlinedWhileAltIsHeld) {
  Stage stage;
  stage.Add(kKVXTextPushButtonType, "Next");
  stage.Add(kKVXTextStaticType, "&Name:");
  stage.Add(kKVXTextEditType);
  stage.Run([](Driver& user) {
    const KVXRect label = user.Read(2).bounds;
    // Not Grab, which would paint it anew.
    const auto look = [&] {
      QImage shown;
      user.OnWindowThread([&] {
        QWidget& top = *window::TopWindow();
        shown = top.screen()->grabWindow(top.winId(), label.left, label.top, 200, 24).toImage();
      });
      return shown;
    };
    const QImage plain = look();
    user.Hold("Alt");
    EXPECT_TRUE(look() != plain);
    user.Key("Alt+N");
    user.Hold("");
    EXPECT_TRUE(user.Read(3).focused);
    EXPECT_TRUE(look() == plain);
  });
}

TEST(StockItems, MixedValuesAreNamedWhereTheyCanBeChanged) {
  for (const char* type : {kKVXTextEditType, kKVXPopupListType}) {
    Stage stage;
    stage.Add(kKVXTextPushButtonType, "Next");  // has the focus
    const KVXItemHandle disabled = stage.Add(type), disabled_mixed = stage.Add(type), mixed = stage.Add(type),
                        enabled_later = stage.Add(type);
    for (const KVXItemHandle item : {disabled, disabled_mixed, enabled_later}) items.SetEnabled(item, false);
    for (const KVXItemHandle item : {disabled_mixed, mixed, enabled_later}) items.SetKnown(item, false);
    items.SetEnabled(enabled_later, true);
    stage.Run([&](Driver& user) {
      const auto look = [&](int32_t id) {
        const KVXRect place = user.Read(id).bounds;
        QImage shown;
        user.OnWindowThread([&] { shown = window::TopWindow()->grab({place.left, place.top, 200, 24}).toImage(); });
        return shown;
      };
      EXPECT_TRUE(look(2) == look(3)) << type;
      EXPECT_TRUE(look(4) == look(5)) << type;
    });
  }
}

TEST(StockItems, AMenuAtAPointNearTheRightEdgeOpensInwards) {
  Stage stage;
  const KVXListHandle list = items.GetList(stage.Add(kKVXPopupListType));
  window::kDialogSuite.Show(stage.dialog, true);
  QRect menu, dialog;
  QTimer::singleShot(0, [&] {
    menu = QApplication::activePopupWidget()->geometry();
    dialog = QApplication::activeModalWidget()->geometry();
    QApplication::activePopupWidget()->close();
  });
  lists.ShowMenu(list, stage.dialog, {390, 20});
  EXPECT_TRUE(dialog.contains(menu));
}

TEST(StockItems, TabGoesOnFromAnItemThatWasDisabledUnderTheFocus) {
  for (const auto& [key, next] : {std::pair{"Tab", 4}, {"Shift+Tab", 2}}) {
    Stage stage;
    for (const char* text : {"One", "Two"}) stage.Add(kKVXTextEditType, text);
    const KVXItemHandle apply = stage.Add(kKVXTextPushButtonType, "Apply");
    for (const char* text : {"Four", "Five"}) stage.Add(kKVXTextEditType, text);
    stage.Run([&](Driver& user) {
      user.Click(2);
      user.Key("Tab");
      user.OnWindowThread([&] { items.SetEnabled(apply, false); });
      EXPECT_FALSE(user.Read(next).focused);
      user.Key(key);
      EXPECT_TRUE(user.Read(next).focused) << key;
    });
  }
}

TEST(Fields, ReturnCommitsBeforeItConfirmsAndOnlyOtherKeysReachTheDialog) {
  Stage stage;
  const KVXItemHandle field = stage.Add(kKVXTextEditType, "old");
  stage.Add(kKVXTextPushButtonType, "Cancel");
  stage.Add(kKVXTextPushButtonType, "OK");
  dialogs.SetCancelItem(stage.dialog, 2);
  dialogs.SetDefaultItem(stage.dialog, 3);
  items.SetMaxTextLength(field, 3);

  EXPECT_EQ(stage.Run([](Driver& user) {
    user.Type("h");
    user.Key("Tab");
    user.Type("aébc");
    user.Key("Return");
    EXPECT_FALSE(user.HasProgramEnded());
    user.Key("Return");
  }),
            3);
  EXPECT_STREQ(items.GetText(field), "aé");
  EXPECT_EQ(stage.keys, "H\t\r");

  stage.TakeHeard();
  EXPECT_EQ(stage.Run([](Driver& user) { user.Key("Esc"); }), 2);
  EXPECT_EQ(stage.Run([](Driver& user) { user.Close(); }), 2);
  EXPECT_EQ(stage.TakeHeard(), (Stage::Heard{{2, kChanged}, {2, kChanged}}));
}

TEST(Fields, ATextAboveTheLimitLosesOnlyWhatTheUserTakesAway) {
  for (const char* type : {kKVXTextEditType, kKVXTextEditMultiLineType}) {
    Stage stage;
    const KVXItemHandle field = stage.Add(type, "a long link");
    items.SetMaxTextLength(field, 3);
    stage.Run([](Driver& user) {
      user.Click(1);
      for (const char* key : {"Ctrl+End", "Backspace", "Backspace"}) user.Key(key);
      user.Type("me or more");
    });
    EXPECT_STREQ(items.GetText(field), "a long lime");
  }
}

TEST(Fields, ANumberIsClampedAndNonsenseIsPutBack) {
  Stage stage;
  const KVXItemHandle field = stage.Add(kKVXPopupControlType);
  stage.Add(kKVXTextPushButtonType, "Next");
  stage.Run([&](Driver& user) {
    for (const char* typed : {"900", "lots"}) {
      user.Enter(1, typed);
      EXPECT_EQ(user.Read(1).text, "100");
      const Stage::Heard heard = stage.TakeHeard();
      EXPECT_EQ(Stage::Heard(heard.end() - 2, heard.end()), OfFirst({kKVXNotifyNumberOutOfBounds, kChanged}));
    }
    // A panel that refreshes its items takes nothing away from under the user's hands.
    user.Click(1);
    user.Key("Ctrl+A");
    user.Type("4");
    user.OnWindowThread([&] { items.SetInt(field, 100); });
    user.Type("2");
    user.Click("Next");
  });
  EXPECT_EQ(items.GetInt(field), 42);
}

TEST(Fields, EscapeBringsBackWhatWasEnteredLast) {
  const struct {
    const char* type;
    std::vector<const char*> keys;
    const char* text;
  } cases[] = {
      {kKVXPopupControlType, {"8", "Return"}, "42"},
      {kKVXPopupControlType, {"8", "Return", "5"}, "8"},
      {kKVXPopupControlType, {"8", "Return", "Up", "Up"}, "8"},
      {kKVXPopupControlType, {"Up", "8", "Up"}, "42"},
      {kKVXTextEditPopupType, {"Alt+Down", "Down", "Return"}, "42"},
  };
  for (const auto& row : cases) {
    Stage stage;
    items.SetText(stage.Add(row.type), "42");
    stage.Run([&](Driver& user) {
      user.Click(1);
      for (const char* key : row.keys) user.Key(key);
      EXPECT_NE(user.Read(1).text, row.text);
      user.Key("Esc");
      EXPECT_EQ(user.Read(1).text, row.text) << row.type << row.keys.size();
    });
  }
}

TEST(Fields, ADoubleClickSelectsAWholeNumber) {
  Stage stage;
  const KVXItemHandle item = stage.Add(kKVXSpinEditType);
  KVXNumberFormat format = items.GetNumberFormat(item);
  format.decimals = 2;
  items.SetNumberFormat(item, format);
  items.SetFloat(item, 12.5);
  stage.Run([](Driver& user) {
    user.DoubleClick(1, KVXPoint{12, 12});
    user.Type("7");
    user.Key("Return");
  });
  EXPECT_EQ(items.GetFloat(item), 7);
}

TEST(Fields, ThePluginMayReadAndWriteTheNumber) {
  Stage stage;
  const KVXItemHandle field = stage.Add(kKVXSpinEditType);
  KVXItemProcs procs = {};
  procs.text_to_number = [](KVXItemHandle item, const char* text, double* number) {
    return text[0] == 'a' ? (*number = 257, true) : items.DefaultTextToNumber(item, text, number);
  };
  procs.number_to_text = [](KVXItemHandle, double number, char* text, int32_t capacity) {
    return number == 257 && std::snprintf(text, size_t(capacity), "Auto") > 0;
  };
  items.SetProcs(field, procs);
  stage.Run([](Driver& user) {
    user.Click(1);
    user.Key("Ctrl+A");
    user.Type("a");
    user.Key("Return");
    EXPECT_EQ(user.Read(1).text, "Auto");
    user.Key("Down");
    EXPECT_EQ(user.Read(1).text, "256");
  });
}

TEST(NumberText, ReadsWhatPeopleType) {
  const struct {
    const char* text;
    int32_t units;
    std::optional<double> number;
    const char* shown;
    int32_t decimals = 2;
  } cases[] = {
      {" 12,50 % ", kKVXPercentUnits, 12.5, "12.5%"},
      {"2*(3+-1)/8", kKVXNoUnits, 0.5, "0.5"},
      {"1 in + 8", kKVXPixelUnits, 80, "80 px"},
      {"#ff00", kKVXBase16Units, 0xff00, "FF00"},
      {"-0.001", kKVXNoUnits, -0.001, "0"},
      {"100", kKVXNoUnits, 100, "100"},
      {"", kKVXNoUnits, {}, ""},
      {"1/0", kKVXNoUnits, {}, ""},
      {"(1", kKVXNoUnits, {}, ""},
      {"5 in", kKVXPercentUnits, {}, ""},
      {"1,250 percent", kKVXPercentUnits, 1.25, "1.25%"},
      {"1,200 Pixels", kKVXPixelUnits, 1200, "1200 px", kKVXIntegerNumeric},
      {"1.200", kKVXNoUnits, 1200, "1200", 0},
      {"1'234'567", kKVXNoUnits, 1234567, "1234567", 0},
      {"1.125 in", kKVXPixelUnits, 81, "81 px", 0},
      {"800 * 1.125", kKVXPixelUnits, 900, "900 px", 0},
      {"1\u202F200,50", kKVXNoUnits, 1200.5, "1200.5"},
      {"１２٫５", kKVXNoUnits, 12.5, "12.5"},
      {"1200 600", kKVXPixelUnits, {}, "", 0},
  };
  for (const auto& row : cases) {
    const KVXNumberFormat format = {0, 8192, 1, 10, row.decimals, row.units, true, true, true};
    EXPECT_EQ(window::ParseNumber(row.text, format), row.number) << row.text;
    EXPECT_EQ(row.number ? window::FormatNumber(*row.number, format).toStdString() : "", row.shown);
  }
}

TEST(Ownership, AnItemOrItsDialogMayBeDestroyedInItsOwnNotification) {
  static int destroyed;
  for (const bool whole_dialog : {false, true}) {
    for (const char* type : {kKVXTextPushButtonType, kKVXPopupListType, kKVXTextEditType, kKVXSpinEditPopupType}) {
      SCOPED_TRACE(type);
      Stage stage;
      KVXItemProcs procs = {};
      procs.destroy = [](KVXItemHandle item) {
        ++destroyed;
        items.Destroy(item);
      };
      procs.notify = whole_dialog
                         ? +[](KVXItemHandle item, const KVXNotifier*) { dialogs.Destroy(items.GetDialog(item)); }
                         : +[](KVXItemHandle item, const KVXNotifier*) { items.Destroy(item); };
      items.SetProcs(stage.Add(type), procs);
      destroyed = 0;
      const int32_t result = stage.Run([&](Driver& user) {
        std::strstr(type, "Popup") ? user.Choose(1, "20") : user.Click(1);
        if (std::strcmp(type, kKVXTextEditType) == 0) user.Type("x");
      });
      EXPECT_EQ(result, kKVXDialogClosed);
      EXPECT_EQ(destroyed, 1);
      EXPECT_EQ(stage.dialog == nullptr, whole_dialog);
      EXPECT_EQ(dialogs.FindItem(stage.dialog, 1), nullptr);
      EXPECT_EQ(stage.TakeHeard(), Stage::Heard());
    }
  }
}

TEST(Alerts, AskAnswersTheButton) {
  const char* const buttons[] = {"Yes", "No", "Cancel"};
  std::vector<int32_t> answers;
  Drive(
      [&] {
        for (int i = 0; i < 3; ++i)
          answers.push_back(window::kBasicSuite.Ask(kKVXAlertWarning, nullptr, "Keep <b>this</b> & that?", buttons, 3));
      },
      [](Driver& user) {
        EXPECT_TRUE(user.Find(100));
        EXPECT_EQ(user.Read(100).text, "Keep <b>this</b> & that?");
        user.Key("Return");
        user.Click("No");
        user.Key("Esc");
      });
  EXPECT_EQ(answers, (std::vector{0, 1, 2}));
}

}  // namespace

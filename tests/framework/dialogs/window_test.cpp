/*
 * Covers where dialogs are placed, how they live and end, and what the program learns of screens,
 * keys and time. `TellingDialog` reports each procedure the window module calls, and a test hooks
 * in there to count, to throw or to delete the dialog. A modal dialog runs through `Drive`, with
 * one function opening it and the other acting as the person in front of it. The last test checks
 * that one colour picker at a time can be open.
 */
#include "framework/dialogs/window.h"

#include "framework/dialogs/building/build_context.h"
#include "framework/dialogs/color_picker.h"
#include "framework/dialogs/desktop.h"
#include "framework/dialogs/input_state.h"
#include "framework/dialogs/modal_state.h"
#include "tests/framework/dialogs/dialog_fixture.h"

namespace {

using Windows = DialogTest;

// Tells of each of its procedures.
class TellingDialog : public Trellis::BaseKVXDialog {
 public:
  explicit TellingDialog(std::function<void(std::string_view)> tell) : tell_(std::move(tell)) {}

 private:
  void Initialize() override {
    CreateItem(1, kKVXTextPushButtonType, {10, 10, 90, 38}).SetText("OK");
    SetDefaultItem(1);
    StartTimer();
    Tell("initialize");
  }
  bool Track(const KVXTracker&) override { return Tell("track"), false; }
  // Notifications without an item concern the dialog itself and are left out, so clicking OK is
  // told once.
  void Notify(const KVXNotifier& notifier) override {
    if (notifier.item) Tell("notify");
  }
  // The timer is stopped before telling, so that idling is told once even if the callback throws.
  bool Idle() override { return StopTimer(), Tell("idle"), false; }
  void Destroyed() override { Tell("destroyed"); }
  void Tell(std::string_view procedure) {
    const auto tell = tell_;  // it may delete the dialog
    tell(procedure);
  }

  std::function<void(std::string_view)> tell_;
};

const KVXDialogShape kShape{"Telling", 100, 50};

TEST(WindowDescription, PlacesTheWindowOnTheScreen) {
  const GRect screen{100, 50, 1100, 650};
  // The first window is centred: of 800 spare columns 400 go to the left, 100 + 400 = 500. One
  // larger than the screen starts at the screen's corner instead of above and left of it. 0x300A
  // puts 80 of the 480 spare rows above the window, a sixth, and 0xA80A leaves the bounds alone.
  const std::tuple<int32_t, GRect, GRect> kCases[] = {
      {0x280A, {0, 0, 200, 100}, {500, 300, 700, 400}},
      {0x280A, {0, 0, 2000, 700}, {100, 50, 2100, 750}},
      {0x300A, {0, 0, 200, 120}, {500, 130, 700, 250}},
      {0xA80A, {7, 8, 207, 108}, {7, 8, 207, 108}},
  };
  for (const auto& [position, bounds, expected] : kCases) {
    const WindowDescription window(ValueDictionary{{"position", position}, {"bounds", RectToDictionary(bounds)}});
    EXPECT_EQ(window.PlaceOn(screen), expected);
  }
}

TEST_F(Windows, TakeTheirDescriptionAndFindTheirItems) {
  LKVXWindow::ApplyDescription({{"title", Text("&Slices")}, {"bounds", RectToDictionary({30, 40, 330, 240})}});
  EXPECT_EQ(user.GetTitle(), "Slices");
  EXPECT_EQ(window->GetBounds(), (GRect{30, 40, 330, 240}));
  EXPECT_EQ(window->LocalToScreen(GPoint{1, 2}), (GPoint{31, 42}));

  const KVXItemRef item = window->CreateItem(5, kKVXTextStaticType, {10, 10, 20, 20});
  // The right and bottom edges still belong to an item: 20 is inside and 21 is not.
  EXPECT_EQ(window->GetItemAtPoint({20, 20}), item);
  EXPECT_FALSE(window->GetItemAtPoint({21, 20}));
  // `CreateItem` makes a bare item in the window, and `GetItemByID` knows only the layout's item
  // objects.
  EXPECT_THROW(window->GetItemByID(5), NanoTrellis::NullPointerException);
  window.reset();
  EXPECT_FALSE(GetBuildContext().dialog);
}

TEST_F(Windows, AFailureInAnyProcedureIsReportedAndTheDialogGoesOn) {
  // One procedure fails in each round. The key calls `Track`, the wait lets the dialog idle, and
  // the click notifies and ends it with the ID of the button, 1.
  for (std::string_view failing : {"track", "notify", "idle", "destroyed"}) {
    TellingDialog dialog([&](std::string_view procedure) {
      if (procedure == failing) throw std::runtime_error("no");
    });
    int32_t result = 0;
    Drive([&] { result = dialog.Modal(kShape); },
          [](Driver& person) {
            person.WaitForDialog("Telling");
            person.WaitForIdle();
            person.Key("A");
            person.Click("OK");
          });
    EXPECT_EQ(result, 1) << failing;
    EXPECT_FALSE(dialog);
    EXPECT_EQ(TakeFailures(), 1) << failing;
  }

  // `Initialize` is the exception to the rule: its failure comes out of `Modal`, and no dialog is
  // left.
  TellingDialog unborn([](std::string_view) { throw CancelException(); });
  EXPECT_THROW(unborn.Modal(kShape), CancelException);
  EXPECT_FALSE(unborn);
}

TEST_F(Windows, EndByTheManagerByTheOwnerOrInTheirOwnNotification) {
  int destroyed = 0;
  auto* modeless = new TellingDialog([&](std::string_view procedure) { destroyed += procedure == "destroyed"; });
  modeless->Create(kShape);
  const auto life = modeless->WatchLife();
  // Destroying the window by its handle also deletes the C++ object, so `modeless` must not be
  // used or deleted afterwards.
  KVXDialogs().Destroy(modeless->GetHandle());
  EXPECT_TRUE(life.expired());
  EXPECT_EQ(destroyed, 1);

  std::unique_ptr<TellingDialog> owned;
  owned = std::make_unique<TellingDialog>([&](std::string_view procedure) {
    // Deletes the dialog while `Modal` is still running on it; `Modal` has to return without
    // touching its members.
    if (procedure == "notify") owned.reset();
  });
  Drive([&] { owned->Modal(kShape); }, [](Driver& person) { person.WaitForDialog("Telling"), person.Click("OK"); });
  EXPECT_EQ(owned, nullptr);
  // The fixture's own window is the one that is left.
  EXPECT_EQ(user.CountDialogs(), 1);
}

TEST_F(Windows, KnowTheDesktopAndTheKeys) {
  EXPECT_EQ(GetMainScreenWorkArea(), GetDesktopRegion().GetBounds());
  EXPECT_TRUE(GetMonitorList().at(0).is_primary);
  // Eight digits ending in FF are read as red, green, blue, and each byte is the high half of its
  // channel. Without the FF the low byte is red, 99, and each byte is repeated to fill the
  // channel.
  EXPECT_EQ(GetSystemColour(0x336699FF), RGBColor(0x3300, 0x6600, 0x9900));
  EXPECT_EQ(GetSystemColour(0x336699), RGBColor(0x9999, 0x6666, 0x3333));
  EXPECT_EQ(GetSystemColour(19).red, (GetSystemColour(16).red + GetSystemColour(22).red) / 2);
  EXPECT_EQ(GetPlatformMetric(13), 0);

  user.Hold("Alt");
  EXPECT_TRUE(IsAltKeyDown());
  EXPECT_FALSE(IsShiftKeyDown() || IsMouseButtonDown() || CheckForUserCancel());
  user.Hold("Space");
  EXPECT_TRUE(IsSpaceKeyDown() && !IsCapitalLockOn());
  user.Hold("");
  EXPECT_FALSE(IsSpaceKeyDown());
  // Ticks are sixtieths of a second: 400 * 60 / 1000 = 24.
  EXPECT_EQ(GetDoubleClickTicks(), 24);  // of Qt's 400 milliseconds
  EXPECT_TRUE(GetMainScreenWorkArea().Contains(GetMouseLocation()));
  PlayAlertBeep();

  // A browser that does not exist is no failure; the page is opened all the same, with its space
  // written as %20.
  EXPECT_TRUE(OpenFileInBrowser(MakeAbsoluteFilePath("/my page.html"), MakeAbsoluteFilePath("/no/such/browser")));
  EXPECT_EQ(user.GetOpenedURLs().back(), "file:///my%20page.html");
}

TEST(ElapsedTimer, CountsWholeUnits) {
  // Only whole units count: two fine units have passed while the coarse timer, still in its first,
  // says 0. A unit of 0 is refused.
  const ElapsedTimer fine, coarse(100'000);
  EXPECT_THROW(ElapsedTimer(0), NanoTrellis::AssertionFailedException);
  while (fine.Elapsed() < 2) {
  }
  EXPECT_EQ(coarse.Elapsed(), 0u);
}

TEST_F(Windows, OneColourIsPickedAtATimeAndCustomOnesAreKeptOnOK) {
  RegisterTrellisColorPicker();
  GetGlobalProperties().RemoveValue("Custom_Color_15");
  // Cancel comes first because it must leave the custom colour unset; after an OK the value would
  // already be there.
  for (const bool confirm : {false, true}) {
    RGBColor chosen;
    // Starts as the opposite of what is expected, so an answer that is never assigned fails the
    // test.
    bool answer = !confirm;
    Drive([&] { answer = PickColour(u"Matte", RGBColor(0x12AB, 0xFF00, 0), chosen); },
          [&](Driver& person) {
            person.WaitForDialog("Matte");
            person.OnWindowThread([] {
              RGBColor second;
              // With one picker open, a second call is refused at once and opens nothing.
              EXPECT_FALSE(PickColour(u"Second", {}, second));
              EXPECT_TRUE(StModalState::GetTop()->IsPlatformDialog());
            });
            person.Click(confirm ? "OK" : "Cancel");
          });
    EXPECT_EQ(answer, confirm);
    // Each channel keeps its high byte and repeats it, so 12AB becomes 1212. Cancel leaves
    // `chosen` untouched.
    EXPECT_EQ(chosen, confirm ? RGBColor(0x1212, 0xFFFF, 0) : RGBColor());
    EXPECT_EQ(GetGlobalProperties().GetValue("Custom_Color_15"), confirm ? Value(0x02FFFFFF) : Value());
    EXPECT_EQ(StModalState::GetTop(), nullptr);
  }
}

}  // namespace

/*
 * Drives items whose behaviour is written in C++ inside a real window. RedItem paints and can be
 * told to fail in one procedure; the tests create it, click it and look at the picture, the
 * reported failures or the item's life. Others cover number conversion, handlers that close the
 * window, and the icon popup's short-lived value.
 */
#include "framework/widgets/custom_item.h"

#include "framework/widgets/icon_popup.h"
#include "tests/framework/dialogs/dialog_fixture.h"

namespace {

using CustomItem = DialogTest;

constexpr GRect kBounds{10, 10, 50, 50};

// Paints itself red, and fails where it is told to.
class RedItem : public Trellis::BaseKVXItem {
 public:
  explicit RedItem(KVXItemRef item = {}, std::string_view failing = {}) : BaseKVXItem(item), failing_(failing) {}
  void Init() override { FailIn("init"); }

 private:
  void Draw(KVXDrawer& drawer) override {
    FailIn("draw");
    drawer.SetColor(RGBColor::FromPacked(0xFF0000));
    {
      // The saved state confines the origin, colour and clip to this block. Without it the last
      // fill would be black and lie at 20, 20 instead of red in the corner.
      const StDrawerState state(drawer);
      drawer.SetOrigin({20, 20});
      drawer.SetStandardColor(kKVXColorBlack);
      drawer.IntersectClipRect({0, 0, 5, 5});
      // Fills far more than the clip lets through, so only the square from 20 to 25 may turn
      // black, and the pixel at 30, 30 shows whether the clip held.
      drawer.FillRect(drawer.GetBounds());
    }
    drawer.FillRect({0, 0, 5, 5});
  }
  bool Track(const KVXTracker& tracker) override {
    // Fails on the release only, so the press before it is tracked as usual.
    if (tracker.action == kKVXActionRelease) FailIn("track");
    return BaseKVXItem::Track(tracker);
  }
  void Notify(const KVXNotifier&) override { FailIn("notify"); }
  void FailIn(std::string_view procedure) const { NanoTrellis::Require(procedure != failing_); }

  std::string_view failing_;
};

TEST_F(CustomItem, DrawsItself) {
  RedItem item;
  item.Create(*window, kBounds, kKVXUserType, 1);
  const Snapshot picture = user.Grab(1);
  EXPECT_EQ(picture.At(2, 2), 0xFF0000u);
  EXPECT_EQ(picture.At(22 * picture.scale, 22 * picture.scale), 0u);
  EXPECT_NE(picture.At(30 * picture.scale, 30 * picture.scale), 0u);
}

TEST_F(CustomItem, EndsWithItsItemOrTakesItAlong) {
  // The temporary ends with this statement and takes its item out of the window.
  RedItem(window->CreateItem(1, kKVXUserType, kBounds)).Invalidate();
  EXPECT_FALSE(window->FindItemByID(1));

  const RedItem kept(window->CreateItem(2, kKVXUserType, kBounds));
  const LKVXItem& from_layout = Add(kKVXUserType, 3);
  // Both lives are watched before the window goes, as the references are of no use afterwards. The
  // adopted object belongs to its item and ends with it, while `kept` outlives its item and then
  // tests as false.
  const auto layout_life = from_layout.WatchLife();
  const auto adopted_life = AdoptCustomItem<RedItem>(from_layout.GetItemRef()).WatchLife();
  window.reset();
  EXPECT_FALSE(kept);
  EXPECT_TRUE(adopted_life.expired() && layout_life.expired());
}

TEST_F(CustomItem, AFailureIsReported) {
  for (std::string_view failing : {"init", "draw", "track", "notify"}) {
    RedItem item({}, failing);
    // A failing Init makes Create return false and leaves no item to click. The other failures are
    // reported but leave the item in place.
    if (item.Create(*window, kBounds, kKVXUserType, 1)) user.Click(1);
    EXPECT_EQ(bool(window->FindItemByID(1)), failing != "init");
    // Drawing may happen more than once, so the number of failures has only a lower bound.
    EXPECT_GE(TakeFailures(), 1) << failing;
  }
}

TEST_F(CustomItem, AHandlerFollowsWhatTheItemDoesAndMayCloseTheDialog) {
  const LKVXItem& box = Add(kKVXTextCheckBoxType, 1, {{"property", Value("On")}});
  Value seen;
  // The window goes first, so the value must already have reached the scope when the handler runs.
  // `box` is dangling from then on.
  OnUserChange(box, [&] { window.reset(), seen = scope.GetValue("On"); });
  box.MoveBy(1, 1);
  user.Click(1, KVXPoint{8, 12});
  EXPECT_EQ(seen, Value(true));
}

TEST_F(CustomItem, ConvertsItsOwnNumbers) {
  struct Field : Trellis::BaseKVXItem {
    using BaseKVXItem::BaseKVXItem;
    // The number is the text's length, and the text is that many bars. "abc" thus becomes 3 on
    // Return, and is shown again as "|||".
    std::optional<double> TextToNumber(const std::string& text) override { return double(text.size()); }
    std::optional<std::string> NumberToText(double number) override { return std::string(size_t(number), '|'); }
  };
  const Field field(Add(kKVXSpinEditType, 1).GetItemRef());
  user.Click(1);
  user.Key("Ctrl+A");
  user.Type("abc");
  user.Key("Return");
  EXPECT_EQ(field.GetIntValue(), 3);
  EXPECT_EQ(field.GetNativeText(), "|||");
}

TEST_F(CustomItem, AnIconPopupHasTheChosenValueWhileItNotifies) {
  for (const char* type : {kKVXPopupMenuType, kKVXPicturePushButtonType}) {
    KVXIconPopup popup(window->CreateItem(1, type, kBounds));
    popup.AppendMenuItem("Copy", 7);
    popup.AppendSeparator();
    popup.AppendMenuItem("Paste", 8);
    popup.EnableMenuItem(7, false);
    EXPECT_THROW(popup.CheckMenuItem(9, true), NanoTrellis::NullPointerException);
    std::vector<int32_t> heard;
    // The choice can be read only during the notification: afterwards the value is kNoChoice
    // again, so it has to be noted here.
    OnUserChange(popup, [&] { heard.push_back(popup.GetIntValue()); });

    Drive([&] { window->RunModal(); },
          [](Driver& person) {
            person.Click(1);
            // Neither the disabled item nor the separator can be chosen, so only "Paste" is
            // listed. Esc then closes the menu without a notification.
            EXPECT_EQ(person.ReadMenu(), std::vector<std::string>{"Paste"});
            person.Key("Esc");
            person.Choose(1, "Paste");
          });
    EXPECT_EQ(heard, std::vector{8}) << type;
    EXPECT_EQ(popup.GetIntValue(), KVXIconPopup::kNoChoice);
  }
}

}  // namespace

/*
 * Builds layout items from node dictionaries on a real window and checks what comes of each key:
 * bounds, text, state, list entries, pictures and group membership. Items go in through `Add`,
 * which takes the type, the ID and the node. The results are read back from the item itself, from
 * the raw suites, or from what the simulated user can see and click. The later tests follow an
 * item's notifications to its listeners, including a listener that throws and one that destroys
 * the window.
 */
#include "framework/dialogs/kvx_item.h"

#include "framework/dialogs/building/build_context.h"
#include "framework/dialogs/framework_constants.h"
#include "framework/dialogs/pictures/picture_ids.h"
#include "framework/dialogs/pictures/rollover_picture_idler.h"
#include "tests/framework/dialogs/dialog_fixture.h"

namespace {

using LayoutItem = DialogTest;

// Goes through the raw suite with the item's handle, since a null icon is the sign that no picture
// was set for that state.
bool HasIcon(KVXItemRef item, int32_t state) { return KVXItems().GetIcon(item.GetHandle(), state) != nullptr; }

TEST_F(LayoutItem, TakesItsBoundsFromTheNode) {
  const Value bounds = RectToDictionary({10, 20, 110, 44});
  const Value label(kKVXTextStaticType), combo(kKVXTextEditPopupType);
  // Without bounds the item gets an empty rectangle. `left` moves the item and keeps its width, so
  // 10..110 becomes 5..105, and `height` counts from the top, 20 + 10 = 30. An edit popup is made
  // 5 taller, 44 to 49, unless `wasAutoLayout` says that layout has already settled its size.
  const std::pair<ValueDictionary, GRect> kCases[] = {
      {{{"kvxItemType", label}}, {}},
      {{{"kvxItemType", label}, {"bounds", bounds}, {"left", 5}, {"height", 10}}, {5, 20, 105, 30}},
      {{{"kvxItemType", combo}, {"bounds", bounds}}, {10, 20, 110, 49}},
      {{{"kvxItemType", combo}, {"bounds", bounds}, {"wasAutoLayout", true}}, {10, 20, 110, 44}},
  };
  for (const auto& [node, expected] : kCases) EXPECT_EQ((new LKVXItem(node))->GetBoundsRect(), expected);
}

TEST_F(LayoutItem, ShowsWhatTheNodeSays) {
  // A title is a `$$$/key=default` string: the part after the equals sign is shown, a title
  // without a key shows nothing, and a title wins over `text`. Numbers have no decimals unless
  // `precision` asks for them. The limits go by two spellings, `min`/`max` and `minValue`, and a
  // value beyond them is pulled in, 50 to 9.
  const struct {
    const char* type;
    ValueDictionary node;
    const char* text;
  } kCases[] = {
      {kKVXTextStaticType, {{"title", Value("$$$/Test/Name=Name:")}, {"text", Text("other")}}, "Name:"},
      {kKVXTextStaticType, {{"title", Value("no key at all")}}, ""},
      {kKVXSpinEditType, {{"value", 2.25}}, "2"},
      {kKVXSpinEditType, {{"value", 2.25}, {"precision", 2}}, "2.25"},
      {kKVXSpinEditType, {{"value", 50}, {"minValue", 1}, {"max", 9}}, "9"},
      {kKVXPopupControlType,
       {{"value", 250}, {"min", 200}, {"max", 300}, {"units", int32_t(kKVXPercentUnits)}},
       "250%"},
  };
  for (const auto& [type, node, text] : kCases) EXPECT_EQ(Add(type, 0, node).GetNativeText(), text);

  // The ID passed is 0, so the item's ID comes from `paneID`, whose four characters are packed
  // into one number: o is 6F, k is 6B and each space is 20. `enabled` takes a number and `visible`
  // a boolean.
  const LKVXItem& label =
      Add(kKVXTextStaticType, 0,
          {{"paneID", Value("ok  ")}, {"justify", -1}, {"tooltip", Text("Tip")}, {"enabled", 0}, {"visible", false}});
  EXPECT_EQ(&window->GetItemByID(0x6F6B2020), &label);
  EXPECT_EQ(label.GetJustify(), kKVXRightJustify);
  EXPECT_EQ(label.GetTipWideText(), u"Tip");
  EXPECT_FALSE(label.IsEnabled());
  EXPECT_FALSE(label.IsVisible());
}

TEST_F(LayoutItem, MeasuresItsPresentText) {
  LKVXItem& label = Add(kKVXTextStaticType, 1);
  // The item must be measured by the whole path; a size taken from the file name alone would be
  // too narrow for it.
  label.SetTextFromPath(ZString::FromNativeBytes("/pictures/é.gif"));
  EXPECT_EQ(label.MeasureOwnText(), MeasureStaticText(u"/pictures/é.gif"));
  EXPECT_GT(label.MeasureOwnText().x, MeasureStaticText(u"é.gif").x);
}

TEST_F(LayoutItem, FillsItsList) {
  // Four elements make three entries: the bare 5 is no dictionary and is passed over, while the
  // separator counts.
  const ValueList entries{ValueDictionary{{"separator", true}}, 5,
                          ValueDictionary{{"title", Text("Box")}, {"id", 3}, {"pictureID", PictureID::kBoxEmpty}},
                          ValueDictionary{{"title", Text("Other")}, {"value", 8}}};
  const LKVXItem& popup = Add(kKVXPopupListType, 1, {{"entries", entries}});
  EXPECT_EQ(KVXItemList(popup).Count(), 3);
  // "Box" has no value of its own and so is found under 0. `GetIntValue` then answers the ID of
  // the entry, 3, whereas `GetActiveEntryValue` below answers the value, 8.
  popup.SelectEntryByValue(0);
  EXPECT_EQ(popup.GetIntValue(), 3);
  EXPECT_EQ(KVXItemList(popup).GetChosen().GetPictureID(), PictureID::kBoxEmpty);
  popup.SelectEntryByText("Other");
  EXPECT_EQ(popup.GetActiveEntryValue(), 8);
}

TEST_F(LayoutItem, ConvertsTexts) {
  LKVXItem& field = Add(kKVXTextEditType, 1);
  // Byte FC is ü in code page 1252. Text that holds no number reads as 0, and a fraction is cut
  // toward zero, so -2.75 gives -2 and not -3.
  field.SetTextInCodePage("Gr\xFCn", 1252);
  EXPECT_EQ(field.GetWideText(), u"Grün");
  EXPECT_EQ(field.GetTextAsInteger(), 0);
  field.SetText("-2.75");
  EXPECT_EQ(field.GetTextAsInteger(), -2);
  field.SetPathAsText("/a/../b/c.html");
  EXPECT_EQ(field.GetPathFromText().ToNativeString(), "/b/c.html");
}

// An item that throws while it is being built must undo its registration: the window lists no
// item, and the build context keeps no pointer to the one that failed.
TEST_F(LayoutItem, AFailureLeavesNoItem) {
  EXPECT_ANY_THROW(Add(kKVXPicturePushButtonType, 1, {{"pictureName", Value("Missing.png")}}));
  EXPECT_ANY_THROW(Add(kKVXDialType, 2));
  EXPECT_TRUE(window->GetItems().empty());
  EXPECT_EQ(GetBuildContext().attachable, nullptr);
}

TEST_F(LayoutItem, JoinsTheGroupOfTheContext) {
  const KVXItemRef group = window->CreateItem(0, kKVXItemGroupType, {});
  {
    // The context holds only inside this block. Item 1 therefore joins the group and vanishes with
    // it, while item 2, added after the block, stays visible.
    const StBuildContext context(*window, group);
    Add(kKVXTextPushButtonType, 1);
  }
  Add(kKVXTextPushButtonType, 2);
  group.Hide();
  EXPECT_FALSE(user.Find(1));
  EXPECT_TRUE(user.Find(2));
}

TEST_F(LayoutItem, BroadcastsFinalChangesOnly) {
  std::vector<MessageId> heard;
  Hearing listener([&](MessageId message, void*) { heard.push_back(message); });
  // Had typing been broadcast, 203 would be in `heard`. The check box has no `cmd`, so its click
  // arrives as the general `msg_ControlClicked`.
  Add(kKVXTextEditType, 1, {{"cmd", 203}}).AddListener(&listener);
  Add(kKVXTextCheckBoxType, 2).AddListener(&listener);
  user.Enter(1, "abc");
  user.Click(2, KVXPoint{8, 12});
  EXPECT_EQ(heard, std::vector{msg_ControlClicked});
}

TEST_F(LayoutItem, MayBeDeletedByItsOwnListener) {
  Hearing closer([&](MessageId, void*) { window.reset(); });
  LKVXItem& box = Add(kKVXTextCheckBoxType, 1, {{"cmd", 1}, {"property", Value("On")}});
  // Taken beforehand because `box` dangles once the listener has reset the window; `SendNotify`
  // must return without touching the deleted item.
  const auto life = box.WatchLife();
  box.AddListener(&closer);
  box.SendNotify(kKVXNotifyUserChanged);
  EXPECT_TRUE(life.expired());
}

TEST_F(LayoutItem, AListenersFailureIsReported) {
  Hearing failing([](MessageId, void*) { throw std::runtime_error("no"); });
  Add(kKVXTextPushButtonType, 1, {{"cmd", 1}}).AddListener(&failing);
  // The exception must not come out of the click; it ends as one reported failure.
  user.Click(1);
  EXPECT_EQ(TakeFailures(), 1);
}

TEST_F(LayoutItem, GetsItsRolloverPictureAtTheSixthTurn) {
  SetRolloverPicNameIdler idler;
  const LKVXItem& on = Add(kKVXPicturePushButtonType, 1, {{"rollover", true}});
  const LKVXItem& off = Add(kKVXPicturePushButtonType, 2);
  const LKVXItem& removed = Add(kKVXPicturePushButtonType, 3, {{"rollover", true}});
  for (const LKVXItem* item : {&on, &off, &removed}) idler.Add(*item, "NewButtonRO.png");
  idler.RemoveItem(removed);
  // The check stands before the pump, so the picture is still absent after five turns and must
  // come with the sixth.
  for (int turn = 1; turn <= 6; ++turn) {
    EXPECT_FALSE(HasIcon(on, kKVXIconRollover));
    PumpIdlers();
  }
  EXPECT_TRUE(HasIcon(on, kKVXIconRollover));
  EXPECT_FALSE(HasIcon(removed, kKVXIconRollover));
  EXPECT_FALSE(HasIcon(off, kKVXIconRollover));
  // The idler had passed over this item because its rollover was off; turning it on brings the
  // picture at once.
  off.SetRollover(true);
  EXPECT_TRUE(HasIcon(off, kKVXIconRollover));
  // Once the six turns are over, a newly added item gets its picture immediately, without another
  // pump.
  idler.Add(removed, "NewButtonRO.png");
  EXPECT_TRUE(HasIcon(removed, kKVXIconRollover));

  // Naming a rollover picture switches rollover on by itself, and that picture also serves the
  // normal and disabled states, for which the node names none.
  const LKVXItem& named = Add(kKVXPicturePushButtonType, 4, {{"rolloverPictureName", Value("NewButtonRO.png")}});
  EXPECT_TRUE(named.IsRollover() && HasIcon(named, kKVXIconNormal) && HasIcon(named, kKVXIconDisabled));
}

}  // namespace

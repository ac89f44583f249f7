#include "framework/dialogs/attachments/attachment_classes.h"
#include "framework/dialogs/attachments/property_attachments.h"
#include "framework/dialogs/attachments/state_attachments.h"
#include "framework/dialogs/attachments/url_history_attachment.h"
#include "tests/framework/dialogs/dialog_fixture.h"

namespace {

using Attachments = DialogTest;

const Value kKey("Key");

TEST_F(Attachments, AreAskedInOrderByTheirFilter) {
  struct Noting : TAttachment<LKVXItem> {
    Noting(std::string& log, char name, MessageId filter = kAnyMessage, bool agrees = true)
        : TAttachment(filter, agrees), log(log), name(name) {}
    void ExecuteSelf(MessageId, void*) override { log += name; }
    std::string& log;
    char name;
  };
  std::string log;
  LKVXItem& item = Add(kKVXTextPushButtonType, 1);
  Noting& first = item.Attach<Noting>(log, 'a', kItemNotifyMessage, false);
  item.Attach<Noting>(log, 'b');
  Noting kept(log, 'c');
  item.AddAttachment(&kept, &first, false);

  EXPECT_FALSE(item.ExecuteAttachments(kItemNotifyMessage, nullptr));
  EXPECT_TRUE(item.ExecuteAttachments(kItemDrawMessage, nullptr));
  delete &first;
  item.SendNotify(kKVXNotifyUserChanged);
  EXPECT_EQ(log, "cabcbcb");
  window.reset();
}

TEST_F(Attachments, ThePropertyWinsAndAMissingOneTakesTheItemsValue) {
  const struct {
    const char* type;
    ValueDictionary node;
    Value first, later;
    const char* later_text;
  } kCases[] = {
      {kKVXSpinEditType, {{"value", 5}}, 5, true, "1"},
      {kKVXSpinEditType, {{"value", 5}}, 5, Text("unfit"), "5"},
      {kKVXTextEditType, {{"text", Text("old")}}, Text("old"), Text("new"), "new"},
      {kKVXTextEditType, {{"style", 2}, {"value", 3}}, 3, 4, "4"},
      {kKVXTextStaticType, {}, {}, 7, "7%"},
      {kKVXSpinEditType, {{"propertyType", 5}, {"value", 0.5}, {"precision", 1}}, 0.5, 1.5, "1.5"},
  };
  for (auto [type, node, first, later, later_text] : kCases) {
    scope.ResetValues();
    LKVXItem& item = Add(type, 0, node);
    node.Set("property", kKey);
    item.Attach<LKVXPropertyAttachment>(node);
    EXPECT_EQ(scope.GetValue("Key"), first) << later_text;
    scope.SetValue("Key", later);
    EXPECT_EQ(item.GetNativeText(), later_text);
    item.Destroy();
  }

  scope.SetValue("Key", 2);
  EXPECT_TRUE(Add(kKVXTextCheckBoxType, 1, {{"property", kKey}}).GetBooleanValue());
  user.Click(1, KVXPoint{8, 12});
  EXPECT_EQ(scope.GetValue("Key"), Value(false));
}

TEST_F(Attachments, TypingIsStoredAtOnceOnlyWhenWanted) {
  auto& attachment = Add(kKVXTextEditType, 1).Attach<LKVXPropertyAttachment>("Key");
  user.Click(1);
  user.Type("ac");
  EXPECT_EQ(scope.GetValue("Key"), Text(""));
  attachment.SetWantsIntermediate(true);
  user.Key("Left");
  user.Type("bbb");  // a write that came back would move the caret
  user.Key("Backspace");
  EXPECT_EQ(scope.GetValue("Key"), Text("abbc"));
}

TEST_F(Attachments, TwoRadioButtonsShareAKey) {
  const LKVXItem& first = Add(kKVXTextRadioButtonType, 1, {{"property", kKey}});
  const LKVXItem& second = Add(kKVXTextRadioButtonType, 2, {{"property", kKey}, {"propertyValue", 1}});
  EXPECT_EQ(scope.GetValue("Key"), Value(0));
  user.Click(2, KVXPoint{8, 12});
  EXPECT_EQ(scope.GetValue("Key"), Value(1));
  EXPECT_FALSE(first.GetBooleanValue());
  scope.SetValue("Key", 0);
  EXPECT_TRUE(first.GetBooleanValue());
  EXPECT_FALSE(second.GetBooleanValue());
}

TEST_F(Attachments, APopupStoresTheIDOrTheText) {
  const ValueList entries{ValueDictionary{{"title", Text("One")}, {"id", 1}},
                          ValueDictionary{{"title", Text("Two")}, {"id", 2}}};
  Add(kKVXPopupListType, 1, {{"entries", entries}})
      .Attach<LKVXPopupPropertyAttachment>(ValueDictionary{{"property", kKey}, {"defaultValue", 2}});
  EXPECT_EQ(scope.GetValue("Key"), Value(2));
  user.Choose(1, "One");
  EXPECT_EQ(scope.GetValue("Key"), Value(1));

  Add(kKVXPopupListType, 2, {{"entries", entries}})
      .Attach<LKVXPopupPropertyAttachment>(ValueDictionary{{"property", Value("Name")}, {"propertyType", 2}});
  EXPECT_EQ(scope.GetValue("Name"), Text("One"));
  scope.SetValue("Name", Text("Two"));
  scope.SetValue("Name", Text("Three"));
  EXPECT_EQ(user.Read(2).text, "Two");
}

TEST_F(Attachments, StatesFollowTheirProperty) {
  const LKVXItem& with = Add(kKVXTextEditType, 1, {{"enableWithProperty", kKey}, {"enableWithPropertyValue", 0}});
  const LKVXItem& without =
      Add(kKVXTextEditType, 2, {{"enableWithProperty", kKey}, {"enableWithPropertyMatch", false}});
  LKVXItem& shown = Add(kKVXTextEditType, 3, {{"visibleWithProperty", kKey}, {"visibleWithPropertyValue", 0}});
  shown.Attach<LItemIsKnownAttachment>(ValueDictionary{{"property", kKey}});
  const std::pair<Value, const char*> kCases[] = {{{}, "-++-"}, {0, "+++-"}, {true, "---+"}, {Text("1"), "-+--"}};
  for (const auto& [value, expected] : kCases) {
    if (!value.IsVoid()) scope.SetValue("Key", value);
    std::string states;
    for (bool on : {with.IsEnabled(), without.IsEnabled(), shown.IsVisible(), shown.IsKnown()})
      states += on ? '+' : '-';
    EXPECT_EQ(states, expected);
  }
}

TEST_F(Attachments, AnEnablerCanAskForAnyText) {
  LKVXItem& item = Add(kKVXTextEditType, 1);
  item.Attach<LItemEnablerAttachment>(ValueDictionary{{"property", kKey},
                                                      {"propertyType", 2},
                                                      {"propValue", Value("")},
                                                      {"enableWithMatch", 0},
                                                      {"clearWhenDisabled", 1}});
  EXPECT_FALSE(item.IsEnabled() || item.IsKnown());
  scope.SetValue("Key", Text("a.gif"));
  EXPECT_TRUE(item.IsEnabled() && item.IsKnown());
}

TEST_F(Attachments, OneThatTheItemDoesNotOwnMayGoFirstOrLast) {
  const LKVXItem& item = Add(kKVXSpinEditType, 1);
  const ValueDictionary node{{"property", kKey}, {"hostOwned", false}};
  delete GetAttachmentClasses().front().create(node);
  EXPECT_EQ(item.CountAttachments(), 0u);

  const std::unique_ptr<LItemAttachment> kept(GetAttachmentClasses().front().create(node));
  scope.SetValue("Key", 4);
  EXPECT_EQ(item.GetIntValue(), 4);
  window.reset();
  scope.SetValue("Key", 5);
}

TEST_F(Attachments, AWriteMayCloseTheDialog) {
  const LKVXItem& box = Add(kKVXTextCheckBoxType, 1, {{"property", kKey}, {"enableWithProperty", kKey}});
  Hearing closer([&](MessageId, void*) { window.reset(); });
  scope.AddPropertyListener("Key", &closer);
  box.SendNotify(kKVXNotifyUserChanged);
  EXPECT_EQ(window, nullptr);
}

TEST_F(Attachments, TheHistoryKeepsTheNewestAddresses) {
  scope.SetInteger("Limit", 2);
  Add(kKVXTextEditPopupType, 1).Attach<LKVXItemURLHistoryAttachment>("Limit", "URLs", scope);
  Add(kKVXTextEditType, 2);
  for (const char* url : {"a.html", "b.html", "  ", "c.html", "b.html", "c.html"}) {
    user.Enter(1, url);
    EXPECT_EQ(user.Read(1).text, url);
  }
  EXPECT_EQ(user.Read(1).entries, (std::vector<std::string>{"c.html", "b.html"}));
}

TEST(URLHistoryBlock, IsLittleEndianAndEmptyWhenDamaged) {
  const std::vector<uint8_t> block{2, 0, 0, 0, 1, 0, 0, 0, 'a', 0, 1, 0, 0, 0, 'b', 0};
  EXPECT_EQ(WriteURLHistory({u"a", u" ", u"b", u"c"}, 2), ByteArray(block));
  EXPECT_EQ(ReadURLHistory(block, 1), URLHistory{u"a"});
  for (size_t length : {0, 4, 15}) EXPECT_TRUE(ReadURLHistory(std::span(block).first(length), 20).empty()) << length;
}

}  // namespace

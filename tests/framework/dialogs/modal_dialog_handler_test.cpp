/*
 * Runs whole dialogs from layout texts and checks the answer of `DoDialog` together with the
 * properties left behind. Each test stores a layout under a name, opens it through a handler and
 * lets a driver play the user. The dialog's items write to the fixture's `scope`, where the test
 * reads them after the dialog has closed. The last tests deal with a dialog's saved position and
 * with the rule that decides whether such a position can still be used.
 */
#include "framework/dialogs/modal_dialog_handler.h"

#include <gmock/gmock.h>

#include <fstream>

#include "foundation/text/four_char_code.h"
#include "tests/framework/dialogs/layout_fixture.h"
#include "tests/source_folder.h"
#include "tests/window/driver/dialog_check.h"

namespace {

// Returning true from `GetResetTitle` offers the reset, and leaving the title untouched keeps the
// standard "Reset". Each reset is counted in the default properties, which are the fixture's
// `scope`, so the count can be read once the dialog is gone.
struct ResettingDialog : LDialogBox {
  using LDialogBox::LDialogBox;
  bool GetResetTitle(ZString&) override { return true; }
  void Reset() override {
    GetDefaultProperties().SetInteger("Resets", GetDefaultProperties().GetIntegerOrZero("Resets") + 1);
  }
};

class ModalDialogTest : public LayoutTest {
 protected:
  ModalDialogTest() { RegisterDialogClass<ResettingDialog>("ResettingDialog"); }

  // OK and Cancel come from `buttons_okcancel`. Skip sends command 1001, and only some handlers
  // take that as an end.
  static void DefineButtons(const std::string& dialog_class) {
    DefineLayout("Buttons.lom", "KVX_dialog(buttons: buttons_okcancel, dialogClass: '" + dialog_class + R"(') {
      KVX_PushButton(title: 'Skip', cmd: 1001);
      KVX_CheckboxButton(title: '$$$/Test/Mute=Mute');
    })");
  }

  // The handler is a temporary inside the callback, so its dialog is built, run and destroyed
  // before the answer is returned.
  template <class Handler = StKVXDialogHandler>
  static MessageId RunDialog(const char* layout, const std::function<void(Driver&)>& steps) {
    MessageId answer;
    Drive([&] { answer = Handler(layout).DoDialog(); }, steps);
    return answer;
  }
};

TEST_F(ModalDialogTest, TheExampleMeasuresItselfAndFollowsItsProperties) {
  std::ifstream file(SourceFolder() / "tests/framework/dialogs/Example.lom");
  DefineLayout("Example.lom", std::string(std::istreambuf_iterator<char>(file), {}));
  scope.SetValue("Name", NanoTrellis::UnicodeString("harbour"));
  scope.SetInteger("Quality", 80);

  EXPECT_EQ(RunDialog("Example.lom",
                      [&](Driver& user) {
                        EXPECT_TRUE(user.Read("Name").focused);
                        // Set this environment variable to a file name to get a picture of the
                        // dialog; otherwise the step is skipped.
                        if (const char* picture = getenv("TRIMWELL_SCREENSHOT")) user.Screenshot(picture);
                        EXPECT_THAT(CheckDialog(user), testing::IsEmpty());
                        EXPECT_EQ(user.Read("Quality").value, 80);
                        user.Enter("Name", "dunes");
                        user.Enter("Quality", "35");
                        user.Choose("Format", "GIF");
                        // Choosing GIF disables the quality field, yet the 35 entered before is
                        // kept and checked at the end.
                        EXPECT_FALSE(user.Read("Quality").enabled);
                        user.Click("In a folder of its own");
                        // A property changed from outside must show in the open dialog. The change
                        // is made on the window's thread, where the items use the same scope.
                        user.OnWindowThread([&] { scope.SetInteger("Width", 320); });
                        EXPECT_EQ(user.Read("Width").text, "320");
                        user.Click("OK");
                      }),
            msg_OK);

  EXPECT_EQ(scope.GetUnicodeString("Name").UTF8(), "dunes");
  // The default of -1 tells a property that was never written from one that holds 0, as `Profile`
  // does.
  for (const auto& [key, value] : {std::pair{"Quality", 35}, {"Format", 1}, {"Place", 1}, {"Profile", 0}}) {
    EXPECT_EQ(scope.GetInteger(key, -1), value) << key;
  }
}

TEST_F(ModalDialogTest, NoItemOfNaturalSizeCutsItsText) {
  std::string items;
  for (const std::string type : {"TextStatic", "TextPushButton", "TextCheckBox", "TextRadioButton", "Frame"}) {
    // `substr(4)` drops the leading "Text", so TextPushButton is titled "&PushButton, jammed";
    // Frame leaves just "e". The comma and the j reach below the baseline, where a box that is too
    // low would cut them.
    items +=
        "LKVXItem(kvxItemType: kKVX" + type + "Type, title: '$$$/Test/" + type + "=&" + type.substr(4) + ", jammed');";
  }
  for (const std::string type : {"TextEdit", "TextEditPopup", "PopupControl", "SpinEdit", "SpinEditPopup"}) {
    // The value 100 fills the three digits exactly, so the width has nothing to spare.
    items += "LKVXItem(kvxItemType: kKVX" + type + "Type, widthInDigits: 3, value: 100, tooltip: 'Size');";
  }
  // CDATA keeps the XML reader away from the ampersands in the titles. The popup finds its entries
  // through the id `list`, and its property `Chosen` is set to 1 below so that the wide entry is
  // the one shown.
  DefineLayout("Natural.lom", "<LOMREANIMATE><LOMDESCRIPTION><![CDATA[ KVX_dialog(buttons: buttons_ok) {" + items + R"(
      KVX_GroupBox() { KVX_PopupMenu(xml_data: 'list', tooltip: 'List'); } } ]]></LOMDESCRIPTION>
    <EXTRADATA id="list" property="Chosen"><entries><ENTRYITEM id="1" title="$$$/Test/Entry=Wide words, jammed"/></entries></EXTRADATA>
    </LOMREANIMATE>)");
  scope.SetInteger("Chosen", 1);
  RunDialog("Natural.lom", [](Driver& user) { EXPECT_THAT(CheckDialog(user), testing::IsEmpty()); });
}

TEST_F(ModalDialogTest, AnswersWhatEndedIt) {
  DefineButtons("LDialogBox");
  // With the plain handler Skip does not end the dialog, so Cancel must still be clicked. Alt
  // changes nothing in a dialog that offers no reset.
  const std::pair<std::function<void(Driver&)>, MessageId> kCases[] = {
      {[](Driver& user) { user.Key("Return"); }, msg_OK},
      {[](Driver& user) { user.Close(); }, msg_Cancel},
      {[](Driver& user) { user.Click("Skip"), user.Click("Cancel"); }, msg_Cancel},
      {[](Driver& user) { user.Hold("Alt"), user.Click("Cancel"), user.Hold(""); }, msg_Cancel}};
  for (const auto& [steps, answer] : kCases) EXPECT_EQ(RunDialog("Buttons.lom", steps), answer);

  // The multi-button handler ends on Skip and answers its command; a click on the check box before
  // it does not end the dialog.
  const auto skip = [](Driver& user) { user.Click("Mute"), user.Click("Skip"); };
  EXPECT_EQ(RunDialog<StMultiButtonKVXDialogHandler>("Buttons.lom", skip), MessageId(1001));
}

TEST_F(ModalDialogTest, AltTurnsCancelIntoReset) {
  DefineButtons("ResettingDialog");
  EXPECT_EQ(RunDialog("Buttons.lom",
                      [](Driver& user) {
                        EXPECT_THAT(CheckDialog(user), testing::IsEmpty());
                        user.Hold("Alt");
                        // The button changes its title only when the dialog idles and sees the
                        // key, so each change of Alt is followed by a wait.
                        user.WaitForIdle();
                        user.Click("Reset");
                        user.Hold("");
                        user.WaitForIdle();
                        // Read by ID because the title is what changes. The reset has left the
                        // dialog open, which is why OK can still answer it.
                        EXPECT_EQ(user.Read(FourCC("canc")).text, "Cancel");
                        user.Click("OK");
                      }),
            msg_OK);
  EXPECT_EQ(scope.GetInteger("Resets", 0), 1);
}

TEST_F(ModalDialogTest, ShowsFailuresAndSurvivesTheEndOfItsDialog) {
  // Throws on Skip, and on OK destroys its own dialog while the message is still being delivered.
  struct Troublemaker : StKVXDialogHandler {
    using StKVXDialogHandler::StKVXDialogHandler;
    void ListenToMessage(MessageId message, void*) override {
      if (message == MessageId(1001)) NanoTrellis::ThrowOperationFailedText("$$$/Test/Trouble=Trouble.");
      if (message == msg_OK) KVXDialogs().Destroy(GetDialog().GetHandle());
    }
  };
  DefineButtons("LDialogBox");
  const auto steps = [](Driver& user) {
    user.Click("Skip");
    user.WaitForDialog("Could not complete this operation. Trouble.");
    // This OK closes the failure message, and the next one belongs to the dialog. Since the dialog
    // is destroyed before it can end normally, the answer is `msg_Cancel`.
    user.Click("OK");
    user.Click("OK");
  };
  EXPECT_EQ(RunDialog<Troublemaker>("Buttons.lom", steps), msg_Cancel);
}

TEST_F(ModalDialogTest, ComesUpWhereItWasLeft) {
  DefineButtons("LDialogBox");
  // Builds the dialog without running it, reads its corner and lets it go, which is enough to load
  // a position and to save one.
  const auto corner = [] { return StKVXDialogHandler("Buttons.lom").GetDialog().GetBoundsRect().Origin(); };
  GetGlobalProperties().RemoveValue("Position/Buttons");
  const GPoint usual = corner();
  StKVXDialogHandler("Buttons.lom").GetDialog().MoveTo({70, 90});
  EXPECT_EQ(corner(), (GPoint{70, 90}));
  // Three bytes are too few for a point, and eight bytes of 7F give coordinates far beyond the
  // desktop. Both must fall back to the usual place.
  for (const std::vector<uint8_t>& unfit : {std::vector<uint8_t>(3, 1), std::vector<uint8_t>(8, 0x7F)}) {
    GetGlobalProperties().SetData("Position/Buttons", ByteArray(unfit));
    EXPECT_EQ(corner(), usual);
  }
}

TEST(WindowReach, NeedsTheTopEdgeAndATenth) {
  // An L-shaped desktop: the lower right quarter of its bounding box belongs to no screen, so a
  // window at 1200, 600 is out of reach.
  const GRegion desktop = GRegion({0, 0, 1000, 1000}) | GRect{1000, 0, 2000, 500};
  // The windows are 200 high, so a tenth is 20 rows. At 980 exactly 20 remain on the screen; at
  // 981 only 19 do. At -10 most of the window shows, but its top edge is lost.
  const std::pair<GPoint, bool> kCases[] = {
      {{900, 400}, true}, {{0, -10}, false}, {{0, 980}, true}, {{0, 981}, false}, {{1200, 600}, false}};
  for (const auto& [corner, is_reached] : kCases) {
    EXPECT_EQ(IsWithinReach(GRect::FromSize(200, 200).MovedBy(corner), desktop), is_reached)
        << corner.x << ", " << corner.y;
  }
}

}  // namespace

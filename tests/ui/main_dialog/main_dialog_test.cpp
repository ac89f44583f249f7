/*
 * Runs the real main dialog on a document with a fake source and works it as a user would. Run
 * opens the dialog, lets the given steps act through the Driver, and afterwards leaves the last
 * save path in saved_ and returns the end code. Tests steer the outcome through save_ and through
 * the source, which can refuse, fail or take its time. Steps that change the document do so on the
 * window's thread.
 */
#include "ui/main_dialog/main_dialog.h"

#include <gtest/gtest.h>

#include "document/image_document.h"
#include "document/settings/settings_manager.h"
#include "foundation/file_exceptions.h"
#include "framework/core/editor/plugin_framework_host.h"
#include "framework/core/progress_scope.h"
#include "framework/core/properties/property_scope.h"
#include "framework/dialogs/kvx_suites.h"
#include "tests/document/fake_services.h"
#include "tests/document/fake_source.h"
#include "tests/scoped_variable.h"
#include "tests/window/driver/driver.h"
#include "ui/panes/image_drawer.h"

using namespace ItemID;

namespace {

class SlowSource : public FakeSource {
 public:
  // Called before a picture is built, so a test can make loading fail or last.
  std::function<void(LProgressScope&)> before_loading = [](LProgressScope&) {};
  NanoTrellis::UnicodeString obstacle;

 private:
  bool CanOptimize(NanoTrellis::UnicodeString& reason) const override {
    // An empty obstacle means that the document can be optimized.
    reason = obstacle;
    return obstacle.IsEmpty();
  }
  std::unique_ptr<CImage> BuildImage(ResampleMethod method, LProgressScope& progress) override {
    before_loading(progress);
    return FakeSource::BuildImage(method, progress);
  }
};

void WorkUntilCancelled(LProgressScope& progress) {
  // Has no exit of its own: it ends by the exception that SetProgress throws once the work is
  // cancelled.
  for (;;) progress.SetProgress(LProgressScope::kIndeterminate);
}

class MainDialogTest : public testing::Test {
 protected:
  MainDialogTest() {
    RegisterImages();
    // Preferences outlive a test, so they are reset before the document and the dialog can read
    // them.
    GetGlobalProperties().ResetValues();
    for (const char* key : {"AutoOptimize", "ConstrainProportions"}) GetGlobalProperties().SetInteger(key, 1);
    document_.emplace(source_);
  }

  DialogEndCode Run(const std::function<void(Driver&)>& steps) {
    // Calls save_ at the time of the save, so a test that saves has to set it before Run.
    MainDialog dialog(*document_, [&](CImageDocument&, const FilePath& last, LProgressScope&) { return save_(last); });
    dialog.SetLastSavePath(kProposed);
    Drive([&] { dialog.Run(); }, steps);
    // Read while the dialog still exists, as the tests look at it after Run.
    saved_ = dialog.GetLastSavePath();
    return dialog.GetEndCode();
  }

  void SetColors(int32_t count) {
    TargetSettings settings = document_->GetCurrentTargetSettings();
    settings.num_colors = count;
    document_->SetCurrentTargetSettings(settings);
  }
  int32_t GetColors() const { return document_->GetCurrentTargetSettings().num_colors; }

  const ScopedVariable no_data_folder_{"XDG_DATA_HOME", "/proc/none"};  // messaging would keep its identifier there
  const FilePath kProposed = MakeAbsoluteFilePath("/site/proposed.gif");
  // Members are built in the order of their declaration, so the environment variable above is in
  // place before the window module starts.
  TMWTrellisHost host_{nullptr, &StartWindowModule()};
  CSettingsManager named_settings_{CSettingsSource({}, {})};
  FakeServices services_;
  StKVXSuites suites_;
  ImageDrawer drawer_;
  SlowSource source_;
  // Optional, so that the constructor's body can build it after resetting the preferences.
  // Declared after source_, it is destroyed before the source it was given.
  std::optional<CImageDocument> document_;
  std::function<FilePath(const FilePath& last)> save_;
  FilePath saved_;
};

TEST_F(MainDialogTest, StaysOpenUntilASaveSucceeds) {
  const FilePath chosen = MakeAbsoluteFilePath("/site/chosen.gif");
  std::vector<FilePath> offered;
  // The first call fails, the second returns an empty path, which also leaves the dialog open, and
  // the third succeeds.
  save_ = [&](const FilePath& last) {
    offered.push_back(last);
    if (offered.size() == 1) throw DiskFullException();
    return offered.size() == 2 ? FilePath() : chosen;
  };
  const DialogEndCode code = Run([](Driver& user) {
    user.Click("Save");
    // The main dialog and the message about the full disk.
    EXPECT_EQ(user.CountDialogs(), 2);
    user.Click("OK");
    user.Click("Save");
    user.Key("Return");
  });
  // A failure leaves the last path alone, so it is offered again. The empty path from the second
  // call replaces it, so the third is offered none.
  EXPECT_EQ(offered, (std::vector{kProposed, kProposed, FilePath()}));
  EXPECT_EQ(code, DialogEndCode::kSaved);
  EXPECT_EQ(saved_, chosen);
}

TEST_F(MainDialogTest, ResetAndCancelGoBackToWhatWasRemembered) {
  SetColors(17);
  const DialogEndCode code = Run([&](Driver& user) {
    // While Alt is held, Cancel becomes Reset and Done becomes Remember.
    user.Hold("Alt");
    user.WaitForIdle();
    user.OnWindowThread([&] { SetColors(5); });
    user.Click("Reset");
    // Back to the 17 from when the dialog opened, with nothing written to the source.
    EXPECT_EQ(GetColors(), 17);
    EXPECT_TRUE(source_.written.empty());
    user.OnWindowThread([&] { SetColors(6); });
    user.Click("Remember");
    user.OnWindowThread([&] { SetColors(7); });
    user.Hold("");
    user.WaitForIdle();
    user.Click("Cancel");
  });
  // Cancel drops the 7 but goes back to the remembered 6, not to 17.
  EXPECT_EQ(GetColors(), 6);
  EXPECT_FALSE(source_.written.empty());
  EXPECT_EQ(code, DialogEndCode::kCancelled);
  EXPECT_TRUE(saved_.IsEmpty());
}

TEST_F(MainDialogTest, SavesWhatAPreferenceHasTheActivePaneShow) {
  named_settings_.AddSavedSettings(MakeAbsoluteFilePath("/site/Mine.cps"), MakeDefaultSettings(FileFormat::kPNG24));
  // Names the saved settings by their file name without its extension, for the first pane of the
  // 2-Up view.
  GetGlobalProperties().SetValue("Prefs/2Up1st/Settings", NanoTrellis::UnicodeString(u"Mine"));
  Run([&](Driver& user) {
    user.Click("2-Up");
    EXPECT_EQ(user.Read(kFormat).text, "PNG-24");
    EXPECT_EQ(document_->GetCurrentTargetSettings().file_format, FileFormat::kPNG24);
  });
}

TEST_F(MainDialogTest, AltF4ClosesAndDoesNotReset) {
  Run([](Driver& user) {
    user.Hold("Alt");
    // Makes sure that Alt has taken effect; closing must still end the dialog, not reset it.
    user.WaitForDialog("Reset");
    user.Close();
    EXPECT_EQ(user.CountDialogs(), 0);
  });
}

TEST_F(MainDialogTest, AltCountsOnlyWhileItIsHeldInThisWindow) {
  // Makes Done bring up a message, a second window in which Alt can be held.
  source_.refuses_writing = true;
  Run([](Driver& user) {
    const auto read_cancel = [&] {
      user.WaitForIdle();
      std::string text;
      user.OnWindowThread([&] { text = MainDialog::GetCurrent()->FindItemByID(kCancel).GetNativeText(); });
      return text;
    };
    user.Key("Alt+X");
    // Alt was released together with the X, so the button reads Cancel again.
    EXPECT_EQ(read_cancel(), "Cancel");
    user.Click("Done");
    user.Hold("Alt");
    // Alt is now held in the message, which doesn't concern the main dialog.
    EXPECT_EQ(read_cancel(), "Cancel");
    user.Click("OK");
    // The message is gone and Alt is still down, so it counts from here on.
    EXPECT_EQ(read_cancel(), "Reset");
  });
}

TEST_F(MainDialogTest, DoneStaysOpenWhileTheEditorRefusesTheSettings) {
  // The first Done ends in a message and leaves the dialog open; the second, once the source
  // accepts the settings, closes it.
  source_.refuses_writing = true;
  const DialogEndCode code = Run([&](Driver& user) {
    user.Click("Done");
    user.WaitForDialog("OK");
    user.Click("OK");
    source_.refuses_writing = false;
    user.Click("Done");
  });
  EXPECT_EQ(code, DialogEndCode::kDone);
}

TEST_F(MainDialogTest, TellsWhyTheDocumentCannotBeOptimised) {
  source_.obstacle = u"Its layers are locked";
  Run([](Driver& user) {
    EXPECT_EQ(user.Read(kOptimizeMessage).text, "Its layers are locked");
    // The reason takes the place of the items for the settings.
    EXPECT_TRUE(user.Read(kOptimizeMessage).visible && !user.Read(kFormat).visible);
  });
}

TEST_F(MainDialogTest, EndsWithoutItsFirstPicture) {
  // Without a first picture there is nothing to show, so the dialog ends as cancelled after the
  // message, with no click on Cancel.
  source_.before_loading = [](LProgressScope&) { throw ReadOffEndException(); };
  EXPECT_EQ(Run([](Driver& user) {
              user.WaitForDialog("OK");
              user.Click("OK");
            }),
            DialogEndCode::kCancelled);
}

TEST_F(MainDialogTest, TheSizeFollowsWhatIsTyped) {
  Run([&](Driver& user) {
    const auto type_width = [&](const char* text) {
      user.Click(kWidth);
      user.Key("Ctrl+A");
      user.Type(text);
    };
    const auto read = [&] {
      return user.Read(kWidth).text + ' ' + user.Read(kHeight).text + ' ' + user.Read(kPercent).text +
             (user.Read(kApplySize).enabled ? " Apply" : "");
    };
    user.Click("Image Size");
    type_width("40");
    // The picture is 100 by 100 and the proportions are constrained by the preference set in the
    // constructor, so the height follows the width.
    EXPECT_EQ(read(), "40 40 40% Apply");
    // Makes the text no number; leaving the field then brings back the picture's own size, with
    // nothing to apply.
    user.Type("?");
    user.Key("Tab");
    EXPECT_EQ(read(), "100 100 100%");

    user.Click(kConstrain);
    type_width("30");
    // Unconstrained, the height stays 100, and the percentage goes by the width.
    EXPECT_EQ(read(), "30 100 30% Apply");
    user.Click("Apply");
    EXPECT_EQ(source_.GetScaledSize(), (ImageSize{30, 100}));
    user.Click(kConstrain);
    // Constraining again pulls the height to 30, which differs from the applied 30 by 100, so
    // Apply is enabled anew.
    EXPECT_EQ(read(), "30 30 30% Apply");
  });
}

TEST_F(MainDialogTest, EscapeEndsALongResizeAndKeepsATypedDigit) {
  Run([&](Driver& user) {
    user.Click("Image Size");
    user.Enter(kWidth, "40");
    EXPECT_EQ(user.Read(kHeight).text + user.Read(kPercent).text, "4040%");
    source_.before_loading = WorkUntilCancelled;
    // The loading won't end by itself, so a driver that waited after the click would hang.
    user.SetWaiting(false);
    user.Click("Apply");
    user.WaitForWork();
    EXPECT_TRUE(user.Read(kProgressBar).visible && !user.Read(kRed).visible);
    user.Click(kWidth);
    // Puts the caret behind the 40, so that the 5 makes it 405.
    user.Key("End");
    user.Type("5");
    // Ends the work and not the dialog, because work is under way.
    user.Key("Esc");
    user.SetWaiting(true);
    user.WaitForIdle();
    EXPECT_EQ(user.Read(kHeight).text, "405");
    // The cancelled resize left the source at its old size, while the fields keep what was typed.
    EXPECT_EQ(source_.GetScaledSize().width, 100);
    EXPECT_TRUE(user.Read(kApplySize).enabled && user.Read(kRed).visible);

    source_.before_loading = [](LProgressScope&) {};
    user.Click("Apply");
    user.WaitForIdle();
    EXPECT_EQ(document_->GetDocData().GetImage().GetWidth(), 405);
    EXPECT_FALSE(user.Read(kApplySize).enabled);
  });
}

TEST_F(MainDialogTest, KeysChooseToolsAndTheFieldZooms) {
  Run([](Driver& user) {
    // A fixed size to start from, as the bounds below are compared in pixels.
    user.Resize(1068, 680);
    EXPECT_EQ(std::pair(user.Read(kHandTool).value, user.Read(kShowSlices).value), std::pair(1.0, 0.0));
    user.Type("k");
    // Choosing the slice tool by its key also makes the slices visible; Q then hides them.
    EXPECT_EQ(std::pair(user.Read(kSliceSelectTool).value, user.Read(kShowSlices).value), std::pair(1.0, 1.0));
    user.Type("q");
    EXPECT_EQ(user.Read(kShowSlices).value, 0);
    user.Key("Ctrl+=");
    EXPECT_EQ(user.Read(kZoom).text, "200%");
    // One letter is enough to fit the picture, which is 100 pixels wide and so grows more than
    // fivefold.
    user.Enter(kZoom, "F");
    const double fitted = user.Read(kZoom).value;
    EXPECT_GT(fitted, 500);

    user.Resize(1268, 780);
    user.WaitForIdle();
    EXPECT_EQ(FromKVX(user.Read(kPreviewArea).bounds), (GRect{44, 36, 876, 744}));
    // 12 short of the new width of 1268: the button moves with the right edge.
    EXPECT_EQ(user.Read(kSave).bounds.right, 1256);
    user.Choose(kZoom, "Fit on Screen");
    const double fitted_anew = user.Read(kZoom).value;
    EXPECT_GT(fitted_anew, fitted);
    user.Key("Up");
    EXPECT_GT(user.Read(kZoom).value, fitted_anew);
  });
}

TEST_F(MainDialogTest, AChangedItemIsOneChangeOfTheDocument) {
  struct : SListener {
    void ListenToMessage(MessageId message, void*) override {
      // The comparison adds 1 for the message counted here and 0 for others.
      count += message == CImageDocument::kTargetSettingsChangedMessage;
    }
    int count = 0;
  } changes;
  Run([&](Driver& user) {
    user.Choose(ItemID::kFormat, "GIF");
    // Added after the first choice, so that a switch to GIF isn't counted.
    user.OnWindowThread([&] { document_->AddListener(&changes); });
    user.Choose(ItemID::kFormat, "GIF");
    user.Enter(ItemID::kColors, "12");
    user.Enter(ItemID::kColors, "12");
    // Choosing GIF again and entering 12 a second time change nothing; the first 12 is the one
    // change.
    EXPECT_EQ(changes.count, 1);
  });
}

}  // namespace

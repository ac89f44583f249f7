/*
 * Drives the output settings dialog as a user would and compares the settings it leaves behind.
 * Edit opens the dialog on a page, runs the given steps and confirms with OK, so each test reads
 * its result from settings_ afterwards. Presets live in a folder of the test's own, which the
 * fixture hands to the dialog by acting as the services itself. Two tests in front check the name
 * components and charsets by themselves.
 */
#include "ui/output/settings/output_settings_dialog.h"

#include <gmock/gmock.h>
#include <unistd.h>

#include <fstream>

#include "html/text/output_charset.h"
#include "tests/document/fake_services.h"
#include "tests/framework/dialogs/layout_fixture.h"
#include "tests/window/driver/dialog_check.h"
#include "ui/output/settings/name_component_fields.h"
#include "ui/output/settings/output_settings_presets.h"

namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::IsEmpty;

TEST(NameComponents, GoToTextsAndBack) {
  for (int32_t code = 0; code <= 28; ++code) {
    const auto type = EFileNameComponent(code);
    // The code of a user text means nothing without the text, so this one case is built from a
    // string.
    const FileNameComponent component = type == EFileNameComponent::kUserText ? FileNameComponent(u"Underscore") : type;
    EXPECT_EQ(ParseComponent(FormatComponent(component)), component) << code;
  }
}

TEST(OfferedCharsets, AreKeptAsTheyAreAndCanBeWritten) {
  for (const OfferedCharset& offered : GetOfferedCharsets()) {
    // A charset found by its code page must be that same one and not a substitute, and it must
    // write markup as plain ASCII bytes.
    const OutputCharset charset = GetOutputCharset({.encoding = offered.code_page});
    EXPECT_EQ(charset.code_page, offered.code_page);
    EXPECT_EQ(charset.Encode(u"<p>"), "<p>");
  }
}

class OutputSettingsDialog : public LayoutTest, private FakeServices {
 protected:
  OutputSettingsDialog() { fs::create_directories(presets_); }
  ~OutputSettingsDialog() override { fs::remove_all(presets_); }

  DirectoryPath GetOutputSettingsFolder(bool) const override { return MakeDirectoryPath(presets_.string()); }

  // The OK at the end belongs to every edit, so steps must leave the dialog open.
  void Edit(const char* page, const std::function<void(Driver&)>& steps) {
    Drive([&] { RunOutputSettingsDialog(page, settings_); },
          [&](Driver& user) {
            steps(user);
            user.Click("OK");
          });
  }

  const fs::path presets_ = fs::temp_directory_path() / ("trimwell-output-" + std::to_string(getpid()));
  OutputSettings settings_;
};

TEST_F(OutputSettingsDialog, TurningThePagesChangesNothing) {
  // These values are chosen to get lost easily: an indent the popup shows as blank, a colour part
  // of 300 that no byte can hold, a name component without an entry. Pressing OK must keep them
  // all.
  settings_.html.indent = 3;
  settings_.html.encoding = 1;
  settings_.html.spacers_vertical = SpacerRule::kNever;
  settings_.html.file_saving.image_names.SetComponent(1, EFileNameComponent::kFrameNumber);
  settings_.background = {false, BackgroundColorState::kCustom, {300, 2, 1}, u"sky.png"};
  const OutputSettings before = settings_;
  Edit(nullptr, [](Driver& user) {
    EXPECT_EQ(user.Read("Indent").text, "");
    EXPECT_EQ(user.Read("Encoding").text, "Western (ISO-8859-1)");
  });
  Edit(kHTMLPage, [](Driver& user) {
    // Ctrl+P and Ctrl+N go to the neighbouring page and wrap round between HTML and Saving Files.
    // Ctrl+5 on Saving Files stays there.
    const std::pair<const char*, const char*> turns[] = {{"Ctrl+P", "Saving Files"},
                                                         {"Ctrl+5", "Saving Files"},
                                                         {"Ctrl+N", "HTML"},
                                                         {"Ctrl+3", "Background"},
                                                         {"Ctrl+P", "Slices"}};
    for (const auto& [key, page] : turns) {
      user.Key(key);
      EXPECT_EQ(user.Read("Page").text, page);
      EXPECT_THAT(CheckDialog(user), IsEmpty()) << page;
    }
  });
  EXPECT_EQ(settings_, before);

  Edit(kSavingPage, [](Driver& user) {
    // Part 2 is the component with index 1, the frame number set above. It reads as blank and has
    // to survive the edits of the parts around it.
    EXPECT_EQ(user.Read("Name Part 2").text, "");
    user.Enter("Name Part 1", "x");
    user.Choose("Name Part 9", ".EXT");
    EXPECT_THAT(user.Read(23949).text, testing::MatchesRegex("x.*MyTrigger_over.GIF"));
  });
  EXPECT_EQ(settings_.html.file_saving.image_names.GetComponent(1).GetType(), EFileNameComponent::kFrameNumber);
}

TEST_F(OutputSettingsDialog, XHTMLOverrulesSixChoicesWhileItIsOn) {
  // Set against what XHTML demands, so that both its overruling and the return of the old values
  // can be seen.
  settings_.html.tag_case = LetterCase::kUpper;
  settings_.html.attribute_case = LetterCase::kMixed;
  settings_.html.quote_all_attributes = settings_.html.always_add_alt_attribute = false;
  const OutputSettings before = settings_;
  Edit(kHTMLPage, [](Driver& user) {
    user.Click("Output XHTML");
    EXPECT_EQ(user.Read("Tags Case").text, "Lowercase (body)");
    EXPECT_EQ(user.Read("Close All Tags").value, 1);
    // The box is ticked and locked, but the user's own choice is kept for when XHTML goes off
    // again.
    EXPECT_FALSE(user.Read("Close All Tags").enabled);
    user.Click("Output XHTML");
  });
  EXPECT_EQ(settings_, before);
}

TEST_F(OutputSettingsDialog, ThePictureAsBackgroundNeedsNoOtherImage) {
  Edit(kBackgroundPage, [](Driver& user) {
    // Typed without a click first, so the path must have the focus when this page opens.
    user.Type("sky.png");
    user.Click(25496);
    EXPECT_FALSE(user.Read("Path").enabled || user.Read("Choose...").enabled);
    user.Choose(25506, "None");
  });
  // The path stays in the settings although its field was disabled, and the colour is still the
  // default one.
  const HTMLBackgroundSettings expected{true, BackgroundColorState::kNone, HTMLBackgroundSettings().color, u"sky.png"};
  EXPECT_EQ(settings_.background, expected);
}

TEST_F(OutputSettingsDialog, NamesThePresetThatEqualsTheSettings) {
  OutputSettings css;
  css.html.use_css = true;
  // Presets c and d are equal, so settings that match both have to be named by the first.
  for (const auto& [name, preset] : {std::pair("a", OutputSettings()), {"c", css}, {"d", css}})
    SaveOutputSettingsFile(preset, MakeFilePath((presets_ / name).string() + ".cpos"));
  // Must not appear among the entries.
  std::ofstream(presets_ / "b.cpos") << "damaged";

  Edit(kSlicesPage, [&](Driver& user) {
    const auto named = [&] { return user.Read("Settings").text; };
    EXPECT_THAT(user.Read("Settings").entries, ElementsAre("Custom", "a", "c", "d"));
    EXPECT_EQ(named(), "a");
    user.Click("Generate CSS");
    // A second click must not switch CSS off again, as it would with a checkbox.
    user.Click("Generate CSS");
    EXPECT_EQ(named(), "c");
    EXPECT_FALSE(user.Read("Generate Table").value || user.Read("Empty Cells").enabled);
    EXPECT_TRUE(user.Read("Generate CSS").value);
    // No preset has this value, so the name falls back to Custom.
    user.Choose("Referenced", "Inline");
    EXPECT_EQ(named(), "Custom");
    user.Choose("Settings", "d");
    // A preset chosen by hand keeps its own name, even though c has the same contents.
    EXPECT_EQ(user.Read("Referenced").text + named(), "By IDd");

    user.Click("Save...");
    user.ChooseFile(presets_ / "e");
    EXPECT_EQ(named(), "e");
    // With Alt held this button does not close the dialog but brings back the settings it opened
    // with, which equal preset a.
    user.Hold("Alt");
    user.Click(int32_t(FourCC("canc")));
    user.Hold("");
    EXPECT_EQ(named(), "a");
    // Needed after the reset: the file saved above brings the CSS settings back, and they are what
    // OK stores.
    user.Click("Load...");
    user.ChooseFile(presets_ / "e.cpos");
  });
  EXPECT_EQ(settings_, css);
}

}  // namespace

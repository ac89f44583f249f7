// The optimise panel, its menu and its dialogs, in the running program.
#include <gmock/gmock.h>

#include <fstream>

#include "tests/linear_pictures.h"
#include "tests/window/driver/dialog_check.h"
#include "tests/window/program_driver.h"
#include "ui/context/item_ids.h"

namespace {

namespace fs = std::filesystem;
using namespace ItemID;
using testing::Contains;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

class OptimizePanel : public testing::Test {
 protected:
  void Open(std::vector<std::string> arguments, const std::function<void(Driver&)>& steps) {
    const ProgramResult result = home_.RunWindow(std::move(arguments), steps);
    EXPECT_EQ(result.status, 0) << result.err;
  }

  static std::string ReadPane(Driver& user, const char* pane = "Preview 1") {
    user.WaitForIdle();
    return user.Read(pane).text;
  }

  static std::vector<std::string> ReadMenu(Driver& user) {
    user.Click(kOptimizeMenu);
    const std::vector<std::string> entries = user.ReadMenu();
    user.Key("Esc");
    return entries;
  }

  void GiveBadgeAProfile() const { ASSERT_EQ(std::system((kMakeLinear + badge_).c_str()), 0); }

  TemporaryHome home_;
  const std::string badge_ = home_.CopySample("badge.png");
};

TEST_F(OptimizePanel, EveryFormatHasItsItemsAndThePreviewFollows) {
  const struct {
    const char* format;
    const char* names;
    int32_t field;
    const char* typed;
    const char* noted;
  } cases[] = {
      {"JPEG", "Optimized Quality Progressive Blur ICC Profile Matte ", kQuality, "35", "35 quality"},
      {"PNG-24", "Interlaced Transparency Matte ", 0, "", "PNG-24"},
      {"PNG-8", "Interlaced Colors Dither Transparency Matte Amount Web Snap ", kColors, "12", "12 colors"},
      {"WBMP", "Dither ", kWBMPDither, "40", "40% dither"},
      {"GIF", "Lossy Colors Dither Transparency Matte Amount Interlaced Web Snap ", kDither, "20+5", "25% dither"},
  };
  Open({badge_}, [&](Driver& user) {
    for (const auto& row : cases) {
      user.Choose(kFormat, row.format);
      std::string names;
      for (const Reading& item : user.ReadAll())
        if (item.bounds.top >= 70 && item.bounds.bottom <= 244 && item.bounds.left > 600 && item.name != item.tip &&
            item.type != "KVX Text Static Type")
          names += item.name + ' ';
      EXPECT_EQ(names, row.names);
      if (row.field) user.Enter(row.field, row.typed);
      EXPECT_THAT(ReadPane(user), HasSubstr(row.noted));
    }
  });
}

TEST_F(OptimizePanel, ALookAtBlackAndWhiteCostsNoColors) {
  Open({badge_, "--format", "gif", "--colors", "40"}, [](Driver& user) {
    for (const char* format : {"WBMP", "GIF"}) user.Choose(kFormat, format);
    EXPECT_THAT(ReadPane(user), HasSubstr("40 colors"));
  });
}

TEST_F(OptimizePanel, WhatAnotherFormatHasTooIsCarriedBackFromIt) {
  Open({badge_, "--format", "gif", "--colors", "40"}, [](Driver& user) {
    user.Choose(kFormat, "PNG-24");
    user.Click(kPNG24Transparency);
    user.Choose(kFormat, "GIF");
    EXPECT_EQ(user.Read(kTransparency).value, 0);
    user.Choose(kFormat, "WBMP");
    user.Choose(kWBMPDitherMethod, "Pattern");
    for (const char* format : {"JPEG", "PNG-24", "GIF"}) user.Choose(kFormat, format);
    EXPECT_EQ(user.Read(kDitherMethod).text, "Pattern");
    EXPECT_EQ(user.Read(kTransparency).value, 0);
    EXPECT_EQ(user.Read(kColors).value, 40);
  });
}

TEST_F(OptimizePanel, FieldsTakeWordsFractionsAndNonsense) {
  Open({badge_, "--format", "gif", "--colors", "8"}, [&](Driver& user) {
    const auto enter = [&](int32_t field, const char* text) {
      user.Enter(field, text);
      return user.Read(field).text;
    };
    EXPECT_EQ(enter(kColors, "many"), "8");
    EXPECT_EQ(enter(kColors, "Auto"), "8");  // not for a palette that is made
    user.Choose(kReduction, "Custom");
    EXPECT_THAT(ReadPane(user), HasSubstr("8 colors"));
    EXPECT_EQ(enter(kColors, "200"), "8");
    EXPECT_EQ(enter(kColors, "Auto"), "Auto");
    user.Choose(kReduction, "Restrictive (Web)");
    EXPECT_EQ(enter(kColors, "64"), "64");
    user.Choose(kMatteMenu, "None");
    user.Choose(kFormat, "JPEG");
    EXPECT_EQ(user.Read(kMatte).text, "None");
    EXPECT_EQ(enter(kBlur, "1.15"), "1.15");
  });
}

TEST_F(OptimizePanel, WhatIsTypedOverASliderOrAListIsForTheField) {
  Open({badge_, "--format", "gif"}, [&](Driver& user) {
    for (int32_t field : {kColors, kDither}) {
      user.Click(field, KVXPoint{58, 12});  // its arrow
      user.Type("20");
      user.Key("Return");
      EXPECT_EQ(user.Read(field).value, 20);
    }
  });
}

TEST_F(OptimizePanel, NamedSettingsAreChosenSavedAndDeleted) {
  Open({badge_}, [&](Driver& user) {
    user.Choose(kPresets, "Photo, small file");
    EXPECT_EQ(user.Read(kFormat).text, "JPEG");
    user.Enter(kQuality, "17");
    EXPECT_EQ(user.Read(kPresets).text, "[Unnamed]");
    EXPECT_THAT(ReadMenu(user), Not(Contains("Delete Settings")));

    user.Choose(kOptimizeMenu, "Save Settings...");
    user.ChooseFile("/proc/Mine");
    user.WaitForIdle();
    EXPECT_EQ(user.CountDialogs(), 2);  // which tells of the failure
    user.Key("Return");

    user.Choose(kOptimizeMenu, "Save Settings...");
    user.ChooseFile("Original");
    user.Click("2-Up");
    EXPECT_EQ(user.Read(kPresets).text, "Original");
    EXPECT_TRUE(user.Find(kQuality));  // it isn't taken for the entry of that name
    user.Choose(kOptimizeMenu, "Delete Settings");
    EXPECT_EQ(user.Read(kPresets).text, "[Unnamed]");

    user.Choose(kPresets, "Original");
    EXPECT_FALSE(user.Find(kFormat));
    EXPECT_THAT(ReadPane(user, "Preview 2"), HasSubstr("Original"));
    user.Choose(kPresets, "Lossless");
    EXPECT_THAT(ReadPane(user, "Preview 2"), HasSubstr("PNG-24"));
  });
}

TEST_F(OptimizePanel, NamedSettingsAreToldApartByTheirColors) {
  Open({badge_, "--format", "gif", "--colors", "8"}, [&](Driver& user) {
    const std::pair<const char*, const char*> palettes[] = {{"Adaptive", "A"}, {"Perceptual", "B"}};
    for (const auto& [reduction, name] : palettes) {
      user.Choose(kReduction, reduction);
      user.WaitForIdle();
      user.Choose(kReduction, "Custom");
      user.Choose(kOptimizeMenu, "Save Settings...");
      user.ChooseFile(name);
      EXPECT_EQ(user.Read(kPresets).text, name);
    }
    user.Click("Swatches", KVXPoint{9, 9});
    user.Click("Locks selected colors to prohibit being dropped");
    EXPECT_EQ(user.Read(kPresets).text, "B");
    user.Choose(kPresets, "A");
    EXPECT_EQ(user.Read(kPresets).text, "A");
  });
}

TEST_F(OptimizePanel, SettingsWhoseNameEndsInANumberAreThereTheNextTime) {
  Open({badge_}, [](Driver& user) {
    user.Choose(kFormat, "GIF");
    user.Choose(kOptimizeMenu, "Save Settings...");
    user.ChooseFile("Mine 1.2");
    EXPECT_EQ(user.Read(kPresets).text, "Mine 1.2");
  });
  Open({badge_}, [](Driver& user) { EXPECT_THAT(user.Read(kPresets).entries, Contains("Mine 1.2")); });
}

TEST_F(OptimizePanel, ViewsAreRepopulatedFromTheActiveOne) {
  Open({badge_, "--format", "gif"}, [](Driver& user) {
    user.Click("4-Up");
    user.Click("Preview 3");
    user.Choose(kFormat, "JPEG");
    EXPECT_THAT(ReadPane(user, "Preview 4"), HasSubstr("GIF"));
    user.Choose(kOptimizeMenu, "Repopulate Views");
    for (const char* pane : {"Preview 2", "Preview 4"}) EXPECT_THAT(ReadPane(user, pane), HasSubstr("JPEG")) << pane;
  });
}

TEST_F(OptimizePanel, SlicesGetFormatsOfTheirOwnAndAreLinked) {
  const std::string layout = home_.CopySample("layout.json");
  const KVXPoint logo{100, 30}, lake{100, 200};
  const auto select = [](Driver& user, std::initializer_list<KVXPoint> slices) {
    user.Resize(1068, 680);
    for (const KVXPoint& slice : slices) {
      user.Click("Preview 1", slice);
      user.Hold("Shift");
    }
    user.Hold("");
  };
  Open({layout, "--format", "gif"}, [&](Driver& user) {
    select(user, {lake});
    user.Choose(kFormat, "JPEG");
    user.Click("Done");
  });
  Open({layout}, [&](Driver& user) {
    select(user, {lake, logo});
    EXPECT_FALSE(user.Read(kFormat).known);
    EXPECT_FALSE(user.Find(kMatte));
    user.Choose(kOptimizeMenu, "Link Slices");
    EXPECT_EQ(user.Read(kFormat).text, "JPEG");
    user.Choose(kOptimizeMenu, "Unlink All Slices");
    EXPECT_THAT(ReadMenu(user), Contains("Link Slices"));
    user.Hold("Shift");
    select(user, {lake, logo});  // which now takes them out of the selection
    EXPECT_EQ(user.Read(kOptimizeMessage).text, "No Slices Selected");
    EXPECT_FALSE(user.Find(kFormat));
  });
}

TEST_F(OptimizePanel, AChannelSteersASettingOnlyAfterOK) {
  const std::string document = home_.path() / "zones.json";
  std::ofstream(document)
      << R"({"layers": [{"file": "badge.png"}], "channels": [{"name": "R&D", "file": "badge.png"}]})";
  const char* const kSteered = "Channel “R&D” modifies dither between 10% and 40%";
  Open({document, "--format", "gif", "--colors", "8", "--dither-amount", "80"}, [&](Driver& user) {
    user.Click("2-Up");
    const std::string before = ReadPane(user, "Preview 2");
    for (const char* button : {"Cancel", "OK"}) {
      EXPECT_EQ(ReadPane(user, "Preview 2"), before);
      user.Click(kDitherZone);
      EXPECT_FALSE(user.Read("Minimum").enabled);
      user.Choose("Channel", "R&D");
      EXPECT_THAT(CheckDialog(user), IsEmpty());
      user.Enter("Minimum", "20");
      user.Enter("Maximum", "100");
      const KVXRect slider = user.Read("Range").bounds;
      const int32_t right_end = slider.right - slider.left - 7;
      user.Drag("Range", {right_end, 8}, {(right_end + 6) / 2 + 1, 8});
      EXPECT_EQ(user.Read("Maximum").value, 50);
      user.Enter("Maximum", "40");
      user.Click("Preview");
      user.Click("Preview");  // which shows it at once
      user.WaitForIdle();
      user.Click(button);
    }
    EXPECT_EQ(user.Read(kDitherZone).tip, kSteered);
    for (int32_t button : {kReductionZone, kLossyZone}) {
      user.Click(button);
      EXPECT_THAT(CheckDialog(user), IsEmpty());
      user.Click("Cancel");
    }
    user.Click("Done");
  });
  Open({document, "--format", "jpeg", "--quality", "80"}, [&](Driver& user) {
    const std::string before = ReadPane(user, "Preview 2");
    user.Click(kQualityZone);
    user.Choose("Channel", "R&D");
    user.Enter("Minimum", "20");
    user.Click("OK");
    EXPECT_EQ(user.Read(kQualityZone).tip, "Channel “R&D” modifies quality between 20 and 80");
    EXPECT_NE(ReadPane(user, "Preview 2"), before);  // it tells the size
  });
  // Settings are there before the picture and its channels, from the document or from the command line.
  const auto expect_channel = [&](Driver& user) { EXPECT_EQ(user.Read(kDitherZone).tip, kSteered); };
  Open({document}, expect_channel);
  Open({document, "--format", "gif", "--dither-channel", "R&D", "--dither-floor", "25", "--dither-amount", "40"},
       expect_channel);
}

TEST_F(OptimizePanel, AReplayLeavesTheChoiceOfConversion) {
  GiveBadgeAProfile();
  const auto save = [&](const char* name, bool switch_conversion) {
    Open({badge_, "--format", "jpeg", "--embed-profile", "--out", home_.path() / name}, [&](Driver& user) {
      if (switch_conversion) user.Choose(kOptimizeMenu, "Convert to sRGB");
      user.Click("Save");
      user.ChooseFile(home_.path() / name);
    });
    return ReadFiles(home_.path())[name];
  };
  const auto converted = save("on.jpg", true);
  ASSERT_EQ(home_.Run({badge_, "--no-srgb", "--out", home_.path() / "replay/"}).status, 0);
  EXPECT_TRUE(save("still.jpg", false) == converted);
  EXPECT_FALSE(save("off.jpg", true) == converted);
}

// Which conversion is usual depends on the document, and an earlier one's says nothing about the user's choice.
TEST_F(OptimizePanel, AChoiceOfConversionHoldsAlsoBehindADocumentOfOtherSettings) {
  GiveBadgeAProfile();
  const auto save = [&](const char* name, std::vector<std::string> options, int switches) {
    options.insert(options.end(), {badge_, "--format", "jpeg", "--out", home_.path() / ""});
    Open(options, [&](Driver& user) {
      for (; switches > 0; --switches) user.Choose(kOptimizeMenu, "Convert to sRGB");
      user.Click("Save");
      user.ChooseFile(home_.path() / name);
    });
  };
  save("profile.jpg", {"--embed-profile"}, 0);
  save("usual.jpg", {"--no-srgb"}, 1);
  save("off_by_option.jpg", {"--no-srgb"}, 2);
  save("again.jpg", {"--embed-profile"}, 0);
  save("usual_again.jpg", {}, 0);
  save("off.jpg", {"--srgb"}, 1);
  save("later.jpg", {}, 0);
  Files saved = ReadFiles(home_.path());
  EXPECT_TRUE(saved["again.jpg"] == saved["profile.jpg"]);
  EXPECT_TRUE(saved["usual_again.jpg"] == saved["usual.jpg"]);
  EXPECT_TRUE(saved["later.jpg"] == saved["off.jpg"]);
}

}  // namespace

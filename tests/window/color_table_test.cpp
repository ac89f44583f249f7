// The colour table's page, in the running program.
#include <gmock/gmock.h>

#include <fstream>

#include "tests/window/program_driver.h"

namespace {

using testing::Contains;
using testing::EndsWith;
using testing::HasSubstr;
using testing::Not;

constexpr int32_t kMenu = 51, kGrid = 52, kCount = 53, kMap = 54, kShift = 55, kLock = 56, kNew = 57, kTrash = 58,
                  kWarning = 59, kReduction = 20, kColors = 22, kIndex = 95, kAlertText = 100;

KVXPoint Cell(int32_t index) { return {index % 16 * 18 + 9, index / 16 * 18 + 9}; }

std::vector<std::string> ReadSwatches(Driver& user) {
  user.WaitForIdle();
  std::vector<std::string> tips;
  for (int index = 0, count = std::stoi(user.Read(kCount).text); index < count; ++index) {
    user.Move(kGrid, Cell(index));
    tips.push_back(user.Read(kGrid).tip);
  }
  return tips;
}

std::vector<std::string> ReadCommands(Driver& user) {
  user.WaitForIdle();
  user.Click(kMenu);
  const std::vector<std::string> commands = user.ReadMenu();
  user.Key("Esc");
  return commands;
}

class ColorTablePage : public testing::Test {
 protected:
  void Open(const char* sample, const std::function<void(Driver&)>& steps) {
    const ProgramResult result =
        home_.RunWindow({home_.CopySample(sample), "--format", "gif", "--colors", "8"}, [&](Driver& user) {
          user.Click("Optimized");
          user.WaitForIdle();
          steps(user);
        });
    EXPECT_EQ(result.status, 0) << result.err;
  }

  TemporaryHome home_;
};

TEST_F(ColorTablePage, SaysWhyItIsEmpty) {
  const char *no_table = "This format has no color table.", *several = "Select one slice to see its colors.";
  Open("layout.json", [&](Driver& user) {
    const auto read = [&] {
      user.WaitForIdle();
      return user.Read(kGrid).text;
    };
    EXPECT_EQ(read(), "");
    user.Choose("Optimized file format", "JPEG");
    EXPECT_EQ(read(), no_table);
    user.Click("Original");
    EXPECT_EQ(read(), no_table);
    user.Key("K");
    user.Key("Ctrl+A");
    EXPECT_EQ(read(), several);
    EXPECT_TRUE(user.Find(kCount));
    user.Choose("Optimized file format", "JPEG");
    EXPECT_EQ(read(), no_table);
    EXPECT_FALSE(user.Find(kCount));
  });
}

TEST_F(ColorTablePage, TheSelectionFollowsItsColorThroughEditsAndThePreviewFollowsThem) {
  Open("photo.png", [](Driver& user) {
    const std::vector<std::string> colors = ReadSwatches(user);
    ASSERT_EQ(colors.size(), 8u);
    EXPECT_FALSE(user.Read(kWarning).visible);
    EXPECT_FALSE(user.Read(kLock).enabled);
    const Snapshot before = user.Grab("Preview 1");

    user.Click(kGrid, Cell(2));
    user.Choose(kMenu, "Sort By Hue");
    EXPECT_NE(ReadSwatches(user), colors);
    user.Click(kShift);
    EXPECT_THAT(ReadSwatches(user), Contains(HasSubstr(colors[2] + " Shifted to #")));
    EXPECT_NE(user.Grab("Preview 1").pixels, before.pixels);
    user.Click(kMap);
    EXPECT_THAT(ReadSwatches(user), Contains(colors[2] + " Remapped to Transparent"));
    user.Choose(kMenu, "Unmap All Transparent Colors");
    EXPECT_THAT(ReadCommands(user), Not(Contains("Unlock All Colors")));
    EXPECT_EQ(user.Grab("Preview 1").pixels, before.pixels);

    user.Click(kLock);
    user.WaitForIdle();
    user.Enter("Colors", "3");
    EXPECT_THAT(ReadSwatches(user), Contains(colors[2]));
  });
}

TEST_F(ColorTablePage, ColorsAreAddedAndDeleted) {
  Open("photo.png", [](Driver& user) {
    user.Click(kNew);  // the eyedropper's black
    EXPECT_THAT(ReadSwatches(user).at(0), EndsWith("Shifted to #000000"));
    user.Choose(kMenu, "Unshift All Colors");
    user.WaitForIdle();
    user.Hold("Ctrl");
    user.Click(kNew);
    user.Hold("");
    std::vector<std::string> colors = ReadSwatches(user);
    ASSERT_EQ(colors.size(), 9u);
    EXPECT_EQ(colors[0], "#000000");
    user.Click(kMap);
    EXPECT_THAT(ReadSwatches(user), Contains("#000000 Remapped to Transparent"));
    user.Click(kNew);  // brings it back
    EXPECT_EQ(ReadSwatches(user), colors);
    user.Click(kTrash);  // for the new one, which is selected
    EXPECT_THAT(ReadSwatches(user), Not(Contains("#000000")));
    user.Click(kNew);
    EXPECT_EQ(ReadSwatches(user), colors);

    user.Move(kGrid, Cell(4));
    user.Press();
    user.Move(kTrash);
    user.Release();
    colors.erase(colors.begin() + 4);
    EXPECT_EQ(ReadSwatches(user), colors);
    EXPECT_THAT(user.Read("Preview 1").text, HasSubstr("Custom"));

    user.DoubleClick(kGrid, Cell(1));
    EXPECT_EQ(user.CountDialogs(), 2);
    user.Key("Esc");
  });
}

TEST_F(ColorTablePage, AnAddedColorTakesNoOtherAway) {
  Open("photo.png", [](Driver& user) {
    const auto add_black = [&] {  // the eyedropper's
      std::vector<std::string> colors = ReadSwatches(user);
      ASSERT_THAT(colors, Not(Contains("#000000")));
      user.Hold("Ctrl");
      user.Click(kNew);
      user.Hold("");
      colors.push_back("#000000");
      EXPECT_THAT(ReadSwatches(user), testing::UnorderedElementsAreArray(colors));
    };
    user.Enter("Colors", "64");
    user.Enter("Web Snap", "30");  // makes one of some
    add_black();
    user.Choose(kMenu, "Unlock All Colors");
    user.Enter("Colors", "6");  // of those that are custom by now
    add_black();
  });
}

TEST_F(ColorTablePage, AColorOfTheWebSnapStaysMappedWhenItIsUnlocked) {
  Open("photo.png", [](Driver& user) {
    user.Enter("Web Snap", "100");
    user.WaitForIdle();
    user.Click(kGrid, Cell(2));
    user.Click(kMap);
    user.WaitForIdle();
    user.Choose(kMenu, "Unlock All Colors");
    user.WaitForIdle();
    user.Click(kGrid, Cell(0));
    user.Click(kLock);
    EXPECT_THAT(ReadSwatches(user), Contains(EndsWith("Remapped to Transparent")));
  });
}

TEST_F(ColorTablePage, TheEyedropperSelectsNothingInTheTableOfAnotherSlice) {
  Open("layout.json", [](Driver& user) {
    user.Resize(1068, 680);
    const KVXPoint lake{100, 200}, logo{100, 30};
    user.Key("K");
    user.Click("Preview 1", lake);
    user.Key("I");
    for (const KVXPoint place : {lake, logo, lake}) {
      user.Click("Preview 1", place);
      EXPECT_EQ(user.Read(kTrash).enabled, place.y == lake.y);
    }
  });
}

TEST_F(ColorTablePage, ANewColorTakesTheNextPlaceWhenTheNearestColorIsLocked) {
  Open("photo.png", [](Driver& user) {
    const std::vector<std::string> colors = ReadSwatches(user);
    user.Click(kGrid, Cell(0));  // the darkest
    user.Click(kLock);
    user.Click(kNew);  // the eyedropper's black
    const std::vector<std::string> now = ReadSwatches(user);
    EXPECT_EQ(now.size(), colors.size());
    EXPECT_THAT(now, Contains(HasSubstr(colors[0])));
    EXPECT_THAT(now, Not(Contains(colors[0] + " Shifted to #000000")));
    EXPECT_THAT(now, Contains(EndsWith("Shifted to #000000")));
  });
}

TEST_F(ColorTablePage, AColorIsAddedOnceHoweverOftenThePlusIsPressed) {
  Open("photo.png", [](Driver& user) {
    const size_t count = ReadSwatches(user).size();
    user.Hold("Ctrl");
    for (int i = 0; i < 2; ++i) {
      user.Click(kNew);
      EXPECT_EQ(ReadSwatches(user).size(), count + 1);
    }
    user.Hold("");
  });
}

TEST_F(ColorTablePage, ColorsAreSelectedByWebSafetyAndUnlockedAtOnce) {
  Open("photo.png", [](Driver& user) {
    user.Click(kGrid, Cell(2));
    user.Click(kShift);
    user.WaitForIdle();
    user.Choose(kMenu, "Select All Non-Web Safe Colors");
    user.Click(kLock);
    user.WaitForIdle();
    user.Choose(kMenu, "Select All Web Safe Colors");
    user.Click(kTrash);
    const std::vector<std::string> colors = ReadSwatches(user);
    EXPECT_EQ(colors.size(), 7u);
    EXPECT_THAT(colors, Not(Contains(HasSubstr("Shifted"))));
    user.Choose(kMenu, "Unlock All Colors");
    EXPECT_THAT(ReadCommands(user), Not(Contains("Unlock All Colors")));
  });
}

TEST_F(ColorTablePage, ASavedTableIsLoadedAndADamagedOneChangesNothing) {
  std::ofstream(home_.path() / "damaged.act") << "short";
  Open("photo.png", [&](Driver& user) {
    const std::vector<std::string> colors = ReadSwatches(user);
    user.Choose(kMenu, "Save Color Table...");
    user.ChooseFile(home_.path() / "dusk");
    user.Enter("Colors", "4");
    user.Choose(kMenu, "Load Color Table...");
    user.ChooseFile(home_.path() / "damaged.act");
    EXPECT_THAT(user.Read(kAlertText).text, HasSubstr("Could not open the color table"));
    user.Key("Return");
    EXPECT_EQ(ReadSwatches(user).size(), 4u);
    user.Choose(kReduction, "Restrictive (Web)");  // with which the count becomes automatic
    EXPECT_EQ(user.Read(kColors).text, "Auto");
    user.Choose(kMenu, "Load Color Table...");
    user.ChooseFile(home_.path() / "dusk.act");
    EXPECT_EQ(ReadSwatches(user), colors);
    EXPECT_EQ(user.Read(kColors).text, "8");
  });
}

TEST_F(ColorTablePage, GivesColorsTheirIndexAlsoWhileItIsHidden) {
  Open("photo.png", [](Driver& user) {
    const auto read_index = [&] {
      user.Move("Preview 1");
      return user.Read(kIndex).text;
    };
    const std::string index_of_eight = read_index();
    user.Click("Image Size");
    user.Enter("Colors", "2");
    const std::string index = read_index();
    EXPECT_NE(index, index_of_eight);
    user.Click("Color Table");
    EXPECT_EQ(read_index(), index);
  });
}

TEST_F(ColorTablePage, NamesThePaletteInUseAsLongAsItIsThere) {
  const std::filesystem::path folder = home_.path() / ".config/Orvane/Orvane Vandel QV3 XJ/Optimized Colors";
  std::filesystem::create_directories(folder);
  std::ofstream(folder / "Dusk & Dawn.act") << std::string(768, 'x');
  const std::string document = home_.CopySample("boat.json");
  home_.RunWindow({document, "--format", "gif", "--reduction", "file", "--palette-name", "Elsewhere/Dusk & Dawn"},
                  [](Driver& user) {
                    user.WaitForIdle();
                    EXPECT_EQ(user.Read(kReduction).text, "Dusk && Dawn");  // as menus write it
                    EXPECT_THAT(user.Read("Preview 1").text, HasSubstr("Dusk & Dawn palette"));
                    user.Click("Done");
                  });
  std::filesystem::remove_all(folder);
  home_.RunWindow({document}, [](Driver& user) {
    user.WaitForIdle();
    EXPECT_EQ(user.Read(kReduction).text, "Custom");
    EXPECT_THAT(user.Read("Preview 1").text, HasSubstr("Custom palette"));
  });
}

TEST_F(ColorTablePage, ShowsThePaletteOfTheActivePane) {
  Open("badge.png", [](Driver& user) {
    user.Click("Original");
    user.Enter("Colors", "5");
    EXPECT_EQ(ReadSwatches(user).back(), "Transparent");
    EXPECT_EQ(user.Read(kCount).text, "5");
    user.Click("2-Up");
    user.Click("Preview 1");
    EXPECT_THAT(ReadCommands(user), testing::IsEmpty());
    EXPECT_FALSE(user.Read(kCount).visible);
  });
}

}  // namespace

/*
 * Tests how global properties are kept in a preferences file between starts. The fixture points
 * the configuration folder at a temporary directory, then adds the initializer that reads the file
 * on StartUp and writes it on ShutDown. RunAndSet plays one whole start and returns the number it
 * found, where -1 means that nothing was kept. The last test needs no file and checks how colors
 * and paths are stored as values.
 */
#include "framework/core/properties/property_file.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>

#include "foundation/exceptions.h"
#include "framework/core/framework_host.h"
#include "framework/core/properties/property_values.h"
#include "framework/core/settings_folder.h"

namespace {

namespace fs = std::filesystem;

std::string ReadBytes(const fs::path& path) {
  std::ifstream in(path, std::ios::binary);
  return {std::istreambuf_iterator<char>(in), {}};
}

void WriteBytes(const fs::path& path, const std::string& bytes) { std::ofstream(path, std::ios::binary) << bytes; }

struct Host : STrellisHost {
  int32_t GetPropertiesVersion() const override { return version; }
  int32_t version = 1;
};

class PropertyFileTest : public testing::Test {
 protected:
  PropertyFileTest() {
    fs::create_directory(configuration);
    setenv("XDG_CONFIG_HOME", configuration.c_str(), 1);
    // The variable must be set by now, or the path would lead out of the temporary folder.
    preferences = GetPreferencesFile().GetText();
    initializers.Add(MakePropertyInitializer());
  }
  ~PropertyFileTest() override {
    unsetenv("XDG_CONFIG_HOME");
    fs::remove_all(configuration);
  }

  // One start of the plug-in that finds the number and leaves another.
  int32_t RunAndSet(int32_t number) {
    initializers.StartUp();
    const int32_t found = GetGlobalProperties().GetInteger("number", -1);
    GetGlobalProperties().SetInteger("number", number);
    initializers.ShutDown();
    return found;
  }

  fs::path configuration = fs::path(testing::TempDir()) / "trimwell-preferences";
  fs::path preferences;
  Host host;
  InitializerList initializers;
};

TEST_F(PropertyFileTest, PreferencesSurviveFromStartToStart) {
  EXPECT_EQ(RunAndSet(5), -1);
  EXPECT_EQ(RunAndSet(6), 5);
  EXPECT_EQ(ReadBytes(preferences).substr(0, 4), "\x70\x6F\x72\x70");
  // The file now holds 6, but it was written under version 1, so a start at version 2 doesn't take
  // it over.
  host.version = 2;
  EXPECT_EQ(RunAndSet(7), -1);
}

TEST_F(PropertyFileTest, OfTwoRunsEachKeepsWhatItHasChanged) {
  RunAndSet(5);
  initializers.StartUp();
  GetGlobalProperties().SetInteger("group/changed", 1);
  // Plays a second run that begins with the same file and writes it before the first run ends.
  PropertyScope other("Other run");
  ReadPropertiesFromFile(other, GetPreferencesFile(), 1);
  other.SetInteger("number", 6);
  other.SetInteger("group/other", 2);
  WritePropertiesToFile(other, GetPreferencesFile(), 1);
  // Shutting down has to merge, not overwrite: this run changed only group/changed, so the 6 and
  // group/other written meanwhile stay, even inside the shared group.
  initializers.ShutDown();
  ReadPropertiesFromFile(other, GetPreferencesFile(), 1);
  EXPECT_EQ(other.GetInteger("number", -1), 6);
  EXPECT_EQ(other.GetInteger("group/changed", -1), 1);
  EXPECT_EQ(other.GetInteger("group/other", -1), 2);
}

TEST_F(PropertyFileTest, ADamagedFileNeverStopsAStart) {
  RunAndSet(5);
  const std::string whole = ReadBytes(preferences);
  // The file is cut to every length from 0 to one byte short of whole, and each cut has to read as
  // no preferences.
  for (size_t length = 0; length < whole.size(); ++length) {
    WriteBytes(preferences, whole.substr(0, length));
    ASSERT_EQ(RunAndSet(6), -1) << length;
    // The run before has written a whole file again, so the damage lasts for one start.
    ASSERT_EQ(RunAndSet(6), 6) << length;
  }
  // The copy holds the longest cut, which came last, so a newer damaged file replaces an older
  // one.
  EXPECT_EQ(ReadBytes(preferences.string() + " (damaged)"), whole.substr(0, whole.size() - 1));
}

TEST_F(PropertyFileTest, AnExportGoesOnWhereNoPreferencesCanBeKept) {
  fs::remove_all(configuration / "Orvane");
  WriteBytes(configuration / "Orvane", "a file in the folder's place");
  EXPECT_EQ(RunAndSet(5), -1);
  // Finding -1 again shows that the first run stored nothing, and that it ended without a failure
  // all the same.
  EXPECT_EQ(RunAndSet(5), -1);
  EXPECT_EQ(ReadBytes(configuration / "Orvane"), "a file in the folder's place");
}

TEST_F(PropertyFileTest, TheSettingsFolderMayBeALink) {
  fs::rename(configuration / "Orvane", configuration / "elsewhere");
  fs::create_directory_symlink(configuration / "elsewhere", configuration / "Orvane");
  RunAndSet(5);
  EXPECT_TRUE(fs::exists(configuration / "elsewhere/Trimwell XJ/10.0/Orvane Trimwell 10.0 Prefs"));
}

TEST(PropertyValuesTest, KeepsColorsAndPaths) {
  PropertyScope scope("Values");
  SetColorProperty(scope, "color", RGBColor::FromPacked(0x102030));
  // The packed color is stored lowest byte first, followed by a 255 that isn't part of 0x102030.
  EXPECT_TRUE(std::ranges::equal(scope.GetData("color").GetBytes(), std::array<uint8_t, 4>{0x30, 0x20, 0x10, 255}));
  RGBColor color;
  EXPECT_TRUE(GetColorProperty(scope, "color", color));
  EXPECT_EQ(color.ToPacked(), 0x102030u);
  EXPECT_FALSE(GetColorProperty(scope, "colour", color));

  DirectoryPath folder;
  SetPathProperty(scope, "folder", MakeDirectoryPath("/tmp/é"));
  EXPECT_TRUE(GetDirectoryPathProperty(scope, "folder", folder));
  EXPECT_EQ(folder.GetText(), "/tmp/é/");
}

}  // namespace

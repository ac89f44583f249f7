// What is chosen for one document stays with it: the next one gets the files that a new user gets.
#include <gmock/gmock.h>

#include <fstream>

#include "tests/linear_pictures.h"
#include "tests/source_folder.h"
#include "tests/window/driver/steps.h"
#include "tests/window/program_driver.h"

namespace {

namespace fs = std::filesystem;

constexpr char kSave[] = "; click Save; wait \"Save Optimized As\"; key Return";
constexpr char kJPEG[] = "choose \"Optimized file format\" JPEG; ";

// The sample under another name, with colours that differ from those of sRGB.
std::string MakeSecond(const TemporaryHome& home, const std::string& sample) {
  const fs::path second = home.path() / ("second" + fs::path(sample).extension().string());
  home.CopySample(sample);  // with the pictures of a document
  fs::copy(SourceFolder() / "samples" / sample, second);
  if (second.extension() == ".png" && std::system((kMakeLinear + second.string()).c_str()) != 0)
    throw std::runtime_error("no profile could be given to " + second.string());
  return second;
}

// Answers what the steps read.
std::string Work(const TemporaryHome& home, std::vector<std::string> arguments, const std::string& steps) {
  std::ostringstream read;
  const ProgramResult result = home.RunWindow(std::move(arguments), [&](Driver& user) {
    user.WaitForIdle();
    RunSteps(user, steps, read);
  });
  EXPECT_EQ(result.status, 0) << result.err;
  return read.str();
}

// What a window leaves behind, and what the document makes of that afterwards.
Files ExportSecond(const TemporaryHome& home, const std::string& sample, const std::string& steps) {
  const std::string document = MakeSecond(home, sample), out = home.path() / "out";
  Work(home, {document, "--out", out + '/'}, steps);
  EXPECT_EQ(home.Run({document, "--html", "--scale", "50", "--out", out + "/half/"}).err, "");
  return ReadFiles(out);
}

TEST(NextDocument, GetsTheFilesOfANewUsers) {
  const struct {
    const char* name;
    std::vector<std::string> first;  // the sample and its options
    std::string steps;               // none without a window
    const char* second;
    std::string second_steps;
  } cases[] = {
      {"a page alone",
       {"photo.png"},
       "click Save; choose \"Files of type\" \"HTML Only (*.html)\"; key Return",
       "badge.png",
       kSave},
      {"slices that were asked for", {"layout.json", "--slices", "6", "--quality", "80"}, kSave, "layout.json", kSave},
      {"slices that were chosen",
       {"layout.json"},
       "click Save; choose \"Files of type\" \"Images Only (*.jpg)\"; choose Slices \"Selected Slices\"; key Return",
       "layout.json",
       kSave},
      {"a picture behind the page",
       {"layout.json"},
       "choose \"Optimize Menu\" \"Edit Output Settings...\"; key Ctrl+3; wait; enter 25501 " +
           (SourceFolder() / "samples/badge.png").string() + "; click OK; click Done",
       "layout.json",
       kSave},
      {"options of one run that stood in confirmed settings",
       {"layout.json", "--image-folder", "pics"},
       "choose \"Optimize Menu\" \"Edit Output Settings...\"; wait; click OK; wait; click Done",
       "layout.json",
       kSave},
      {"output settings that only one command asked for",
       {"layout.json", "--xhtml"},
       "choose \"Optimize Menu\" \"Edit Output Settings...\"; wait; click OK" + std::string(kSave),
       "layout.json",
       kSave},
      {"a format that moves nothing",
       {"photo.png"},
       std::string(kJPEG) + "enter Quality 33" + kSave,
       "boat.json",
       kSave},
      {"a format without transparency", {"photo.png"}, "enter Quality 33" + std::string(kSave), "badge.png", kSave},
      {"a format of the command line", {"badge.png", "--format", "gif"}, "", "photo.png", kSave},
      {"a format that suited the first", {"badge.png"}, kSave, "photo.png", kSave},
      {"a format that was tuned, but not chosen",
       {"boat.json"},
       "enter Colors 8" + std::string(kSave),
       "photo.png",
       kSave},
      {"few colours of another format",
       {"photo.png"},
       "choose \"Optimized file format\" PNG-8; enter Colors 4" + std::string(kSave),
       "boat.json",
       kSave},
      {"few colours that were tried and left again",
       {"photo.png"},
       "choose \"Optimized file format\" GIF; enter Colors 4; " + std::string(kJPEG) + kSave,
       "boat.json",
       kSave},
      {"few colours of one slice",
       {"layout.json"},
       "choose \"Optimized file format\" PNG-8; enter Colors 4" + std::string(kSave),
       "layout.json",
       kSave},
      {"few colours that were cancelled",
       {"photo.png"},
       "choose \"Optimized file format\" GIF; enter Colors 4; " + std::string(kJPEG) + "click Cancel",
       "boat.json",
       kSave},
      {"a resampling method that was cancelled",
       {"badge.png"},
       "click \"Image Size\"; choose 78 \"Nearest Neighbor\"; click Cancel",
       "layout.json",
       "click Done"},
      {"a resampling method that was used",
       {"badge.png"},
       "click \"Image Size\"; choose 78 \"Nearest Neighbor\"; click Done",
       "layout.json",
       "click Done"},
      {"a matte", {"badge.png"}, std::string(kJPEG) + "choose 135 Black" + kSave, "layout.json", kSave},
      {"whole frames", {"boat.json", "--no-crop-frames", "--no-reuse-pixels"}, kSave, "boat.json", kSave},
      {"colours that aren't converted",
       {"photo.png"},
       "choose \"Optimize Menu\" \"Convert to sRGB\"; click Cancel",
       "photo.png",
       kSave},
      {"colours of a save that was refused",
       {"badge.png"},
       "choose 15 PNG-8; choose \"Optimize Menu\" \"Convert to sRGB\"; click Save; file ../badge.png; "
       "wait; key Return; wait; click Cancel",
       "photo.png",
       kSave},
      {"colours that weren't remembered any more",
       {"photo.png"},
       "hold Alt; wait; click Remember; hold; choose \"Optimize Menu\" \"Convert to sRGB\"; click Cancel",
       "photo.png",
       kSave},
      {"free proportions",
       {"photo.png"},
       "click \"Image Size\"; click \"Constrain Proportions\"; click Done",
       "photo.png",
       "click \"Image Size\"; enter Width 100; click Apply; wait" + std::string(kSave)},
  };
  std::map<std::string, Files> of_new_users;
  for (const auto& row : cases) {
    SCOPED_TRACE(row.name);
    Files& expected = of_new_users[row.second + row.second_steps];
    if (expected.empty()) expected = ExportSecond(TemporaryHome(), row.second, row.second_steps);
    const TemporaryHome home;
    std::vector<std::string> first = row.first;
    first[0] = home.CopySample(first[0]);
    first.insert(first.end(), {"--out", home.path() / "first/"});
    row.steps.empty() ? void(home.Run(first)) : void(Work(home, first, row.steps));
    const Files found = ExportSecond(home, row.second, row.second_steps);
    std::vector<std::string> names[2];
    for (const auto& [name, bytes] : expected) names[0].push_back(name);
    for (const auto& [name, bytes] : found) names[1].push_back(name + (bytes == expected[name] ? "" : " (differs)"));
    EXPECT_EQ(names[1], names[0]);
  }
}

TEST(NextDocument, IsAsBeforeWhenNothingCameOfASave) {
  const TemporaryHome home;
  const std::string page = home.CopySample("layout.json"), out = home.path() / "out/";
  const auto export_page = [&] {
    EXPECT_EQ(home.Run({page, "--html", "--out", out}).err, "");
    return ReadFiles(out);
  };
  const std::string document = ReadFiles(home.path()).at("layout.json");
  const Files fresh = export_page();
  Work(home, {page, "--out", out},
       "key Ctrl+A; enter Quality 5; click Save; choose \"Files of type\" \"Images Only (*.jpg)\"; key Return; "
       "wait \"Replace Files\"; click Cancel; wait; click Cancel");
  EXPECT_EQ(ReadFiles(home.path()).at("layout.json"), document);
  EXPECT_TRUE(export_page() == fresh);
  Work(home, {page, "--out", home.path() / "next/"}, kSave);
  EXPECT_TRUE(fs::exists(home.path() / "next/layout.html"));
}

TEST(NextDocument, ShowsWhatTheUserHasChangedAndKept) {
  constexpr char kPalette[] = "read 15; read Colors; read 20; click Cancel";
  const std::string edit_output = "choose \"Optimize Menu\" \"Edit Output Settings...\"; wait; ";
  const struct {
    const char* name;
    std::vector<std::pair<std::vector<std::string>, std::string>> windows;  // a document with options, and the steps
    std::vector<const char*> shown;                                         // by the last one, in this order
  } cases[] = {
      {"a palette that lost a colour",
       {{{"badge.png"},
         "choose 15 PNG-8; enter Colors 16; click Swatches 9 9; click \"Deletes selected colors\"" +
             std::string(kSave)},
        {{"photo.png"}, kPalette}},
       {"\"PNG-8\"", "\"16\"", "\"Perceptual\""}},
      {"a custom palette",
       {{{"badge.png"}, "choose 15 PNG-8; enter Colors 16; choose 20 Custom; enter 32 7" + std::string(kSave)},
        {{"photo.png"}, "read Colors; read 32; read 20; click Cancel"}},
       {"\"16\"", "\"7%\"", "\"Perceptual\""}},
      {"custom palettes of many slices",
       {{{"layout.json"}, "key Ctrl+A; choose 15 PNG-8; enter Colors 16; choose 20 Custom; wait; click Done"},
        {{"photo.png"}, kPalette}},
       {"\"PNG-8\"", "\"16\"", "\"Perceptual\""}},
      {"a change between formats with palettes",
       {{{"badge.png"}, "choose 15 PNG-8; enter Colors 16; click Done"},
        {{"badge.png"}, "choose 15 GIF; click Done"},
        {{"photo.png"}, kPalette}},
       {"\"GIF\"", "\"16\"", "\"Perceptual\""}},
      {"the same behind options of one run",
       {{{"badge.png"}, "choose 15 GIF; enter Colors 16; click Done"},
        {{"badge.png", "--format", "png-8", "--colors", "5"}, "choose 15 GIF; click Done"},
        {{"photo.png"}, kPalette}},
       {"\"GIF\"", "\"16\""}},
      {"those of a format that the command line names",
       {{{"badge.png"}, "choose 15 GIF; enter Colors 8; click Done"},
        {{"badge.png"}, "choose 15 PNG-24; click Done"},
        {{"photo.png", "--format", "gif"}, kPalette}},
       {"\"GIF\"", "\"8\""}},
      {"cancelled between",
       {{{"badge.png"}, "choose 15 GIF; enter Colors 8; click Done"},
        {{"layout.json"}, "key Ctrl+A; choose 15 PNG-8; enter Colors 4; click Cancel"},
        {{"photo.png"}, kPalette}},
       {"\"GIF\"", "\"8\"", "\"Selective\""}},
      {"remembered, and changed again before Cancel",
       {{{"badge.png"}, "choose 15 GIF; enter Colors 8; hold Alt; click Remember; hold; enter Colors 4; click Cancel"},
        {{"photo.png"}, kPalette}},
       {"\"GIF\"", "\"8\""}},
      {"beside options of one run",
       {{{"badge.png", "--format", "gif", "--colors", "5"}, "enter 32 7" + std::string(kSave)},
        {{"photo.png"}, "choose 15 GIF; read Colors; read 32; click Cancel"}},
       {"\"256\"", "\"7%\""}},
      {"output settings beside options of one run",
       {{{"layout.json", "--image-folder", "pics"}, edit_output + "click \"Include Comments\"; click OK; click Done"},
        {{"badge.png"},
         edit_output +
             "read \"Include Comments\"; key Ctrl+4; wait; read \"Folder for Images\"; click Cancel; click Cancel"}},
       {"value 0", "\"images\""}},
  };
  for (const auto& row : cases) {
    SCOPED_TRACE(row.name);
    const TemporaryHome home;
    std::string read;
    for (auto [arguments, steps] : row.windows) {
      arguments[0] = home.CopySample(arguments[0]);
      arguments.insert(arguments.end(), {"--out", home.path() / "out/"});
      read = Work(home, arguments, steps);
    }
    size_t at = 0;
    for (const char* text : row.shown) {
      at = read.find(text, at);
      ASSERT_NE(at, read.npos) << text << " isn't there: " << read;
    }
  }
}

TEST(NextDocument, GetsWhatWasChosenForAllSlicesOfAPageThatTheyCover) {
  const TemporaryHome home;
  const std::string photo = home.CopySample("photo.png"), page = home.path() / "halves.json";
  std::ofstream(page) << R"({"layers": [{"file": "photo.png"}], "slices": [
      {"width": 480, "height": 640}, {"left": 480, "width": 480, "height": 640}]})";
  // In the end nothing is selected.
  Work(home, {page},
       "key Ctrl+A; choose 15 GIF; key K; choose 80 \"Fit on Screen\"; wait; click 11 300 10; click Done");
  EXPECT_NE(Work(home, {photo}, "read 15; click Cancel").find("\"GIF\""), std::string::npos);

  const TemporaryHome of_colleague;
  Work(of_colleague, {page}, "key Ctrl+A; choose \"Optimize Menu\" \"Link Slices\"; click Done");
  EXPECT_NE(Work(of_colleague, {photo}, "read 15; click Cancel").find("\"JPEG\""), std::string::npos);
}

TEST(NextDocument, GetsWhatAnotherWindowHasKeptMeanwhile) {
  const TemporaryHome home;
  const std::string photo = MakeSecond(home, "photo.png");
  const fs::path settings = home.path() / ".config", kept = home.path() / "kept";
  const auto save_page = [&](const std::string& steps) {
    const std::string out = home.path() / "out/";
    Work(home, {photo, "--no-update", "--out", out},
         kJPEG + steps + "click Save; choose \"Files of type\" \"HTML and Images (*.html)\"; key Return");
    const Files files = ReadFiles(out);
    fs::remove_all(out);
    return files;
  };
  const Files expected = save_page(
      "enter Quality 33; choose \"Optimize Menu\" \"Convert to sRGB\"; "
      "choose \"Optimize Menu\" \"Edit Output Settings...\"; wait; choose Indent \"5 Spaces\"; click OK; wait; "
      "choose \"Select Browser Menu\" Other...; file /bin/true; wait; ");
  fs::rename(settings, kept);
  home.RunWindow({photo, "--no-update"}, [&](Driver& user) {
    user.WaitForIdle();
    fs::copy(kept, settings, fs::copy_options::recursive | fs::copy_options::overwrite_existing);
    user.Choose("Optimized file format", "GIF");
    user.Click("Done");
  });
  EXPECT_TRUE(save_page("") == expected);
  EXPECT_THAT(Work(home, {photo}, "read \"Select Browser Menu\"; click Cancel"), testing::HasSubstr("| true |"));
}

TEST(NextDocument, IsToldOfBeforehandWhenItWillNotGetTheSettings) {
  const TemporaryHome home;
  const fs::path settings = home.path() / ".config/Orvane/Orvane Vandel QV3 XJ/Orvane Vandel QV3 XJ Settings";
  const auto expect_warning = [&] {
    Work(
        home, {home.CopySample("photo.png")},
        std::string(kJPEG) +
            "enter Quality 33; choose \"Optimize Menu\" \"Edit Output Settings...\"; wait; choose Indent \"5 Spaces\"; "
            "click OK; wait; click Done; wait; expect 100 \"could not be kept\"; click OK");
  };
  const char* const files[] = {"Recently Used Optimizations.cps", "Default Settings.cpos"};
  for (const int hindered : {0, 1}) {
    fs::create_directories(settings / files[hindered]);  // in its place
    expect_warning();
    EXPECT_TRUE(fs::is_regular_file(settings / files[1 - hindered]));
    fs::remove_all(settings);
  }
  std::ofstream(settings) << "no folder";
  expect_warning();
}

TEST(NextDocument, OfTheSameRunGetsNoEditedPalette) {
  const auto export_second = [](const std::string& steps) {
    const TemporaryHome home;
    const std::string out = home.path() / "out/";
    Work(home, {home.CopySample("badge.png"), home.CopySample("photo.png"), "--out", out},
         "choose 15 PNG-8; " + steps + kSave);
    return ReadFiles(out).at("photo.png");
  };
  const std::string usual = export_second("enter Colors 16"),
                    edit = "click Swatches 9 9; click \"Deletes selected colors\"";
  EXPECT_TRUE(export_second("enter Colors 16; " + edit) == usual);
  EXPECT_TRUE(export_second(edit + "; enter Colors 16") == usual);
}

TEST(NextDocument, OfTheSameRunRemembersTheOutputSettingsOfTheWindowUnlessItHasItsOwn) {
  const TemporaryHome home;
  const std::string page = home.CopySample("layout.json"), second = MakeSecond(home, "layout.json");
  const std::string kept = home.path() / "kept.json", out = home.path() / "out/";
  fs::copy(page, kept);
  home.Run({kept, "--remember", "--xhtml"});
  const ProgramResult saved = home.RunWindow(
      {page, second, kept, "--html", "--slices", "1", "--update", "--indent", "2", "--out", out}, [&](Driver& user) {
        user.WaitForIdle();
        std::ostringstream read;
        RunSteps(user,
                 "choose \"Optimized file format\" GIF; choose \"Optimize Menu\" \"Edit Output Settings...\"; wait; "
                 "choose Indent \"5 Spaces\"; click OK; wait; hold Alt; wait; click Remember; hold; wait" +
                     std::string(kSave),
                 read);
      });
  EXPECT_EQ(saved.err,
            "trimwell: " + kept + ": it keeps the output settings that it has stored; open it alone to change them\n");
  EXPECT_EQ(home.Run({second, "--html", "--out", out}).err, "");
  EXPECT_THAT(ReadFiles(out).at("second.html"), testing::HasSubstr("\n" + std::string(10, ' ') + "<td"));
}

TEST(NextDocument, WithoutAWindowIsTheSameForEveryUser) {
  const TemporaryHome home;
  const std::string picture = home.CopySample("badge.png"), result = home.path() / "badge.gif";
  const auto export_gif = [&] {
    home.Run({picture, "--metadata", "short-xmp", "--out", result});
    return fs::file_size(result);  // XMP has a new ID each time
  };
  const uintmax_t fresh = export_gif();
  Work(home, {picture}, "choose \"Optimized file format\" GIF; enter Colors 3; click Done");
  const std::string settings = ".config/Orvane/Orvane Vandel QV3 XJ/Orvane Vandel QV3 XJ Settings/";
  const std::string remembered = settings + "Recently Used Optimizations.cps";
  std::string bytes = ReadFiles(home.path())[remembered];
  const std::string key = "addMetadataloob";  // which no recording holds
  ASSERT_NE(bytes.find(key), bytes.npos);
  for (size_t at = 0; (at = bytes.find(key, at)) != bytes.npos; at += key.size()) bytes[at + key.size()] = 0;
  std::ofstream(home.path() / remembered, std::ios::binary) << bytes;
  EXPECT_EQ(export_gif(), fresh);
}

}  // namespace

// Documents whose slices have settings of their own, in the running program.
#include <gmock/gmock.h>

#include <fstream>
#include <set>

#include "tests/formats/decoded_picture.h"
#include "tests/window/driver/steps.h"
#include "tests/window/program_driver.h"

namespace {

class SeveralSlices : public testing::Test {
 protected:
  SeveralSlices() {
    home_.CopySample("photo.png");
    WriteDocument("one.json", R"({"name": "l", "left": 0, "top": 0, "width": 480, "height": 640})");
    WriteDocument("two.json", R"({"name": "l", "left": 0, "top": 0, "width": 480, "height": 640},
                                 {"name": "r", "left": 480, "top": 0, "width": 480, "height": 640})");
  }

  void WriteDocument(const char* name, const std::string& slices) {
    std::ofstream(home_.path() / name) << R"({"layers": [{"file": "photo.png"}], "slices": [)" << slices << "]}";
  }

  // With the slice tool, beginning with GIF. What the steps expect is in them.
  void Take(const char* document, const std::string& steps) {
    SCOPED_TRACE(steps);
    std::ostringstream out;
    const ProgramResult result = home_.RunWindow(
        {home_.path() / document, "--no-update", "--format", "gif", "--record", recording_}, [&](Driver& user) {
          user.WaitForIdle();
          user.Resize(1068, 680);
          user.Click("Optimized");
          user.Key("K");
          RunSteps(user, steps, out);
        });
    EXPECT_EQ(result.status, 0) << result.err;
  }

  TemporaryHome home_;
  const std::string recording_ = home_.path() / "web.action";
};

TEST_F(SeveralSlices, KeepTheirFormatThroughEveryCommand) {
  constexpr const char* kLinkJPEGs = "key Ctrl+A; choose 15 JPEG; choose 14 \"Link Slices\"; ";
  constexpr const char* kReset = "wait; hold Alt; wait; click 2; hold; wait; ";
  constexpr const char* kHalve = "click \"Image Size\"; enter 71 50; click 79; wait; ";
  const std::string remembered = std::string(kLinkJPEGs) + "hold Alt; wait; click 3; hold; ";
  const std::string cases[][2] = {
      {"two.json", remembered + "choose 14 \"Unlink All Slices\"; " + kReset + "expect 15 JPEG"},
      {"two.json", remembered + "click 4-Up; choose 14 \"Unlink Slice\"; wait; expect \"Preview 3\" JPEG; "
                                "click \"Preview 3\" 20 100; wait; expect 15 JPEG"},
      {"two.json",  // the right one is selected first
       "click \"Preview 1\" 100 100; choose 15 JPEG; click \"Preview 1\" 550 100; hold Shift; "
       "click \"Preview 1\" 100 100; hold; click 4-Up; wait; choose 14 \"Link Slices\"; wait; expect 15 GIF; "
       "expect \"Preview 3\" GIF"},
      {"one.json",
       std::string(kReset) + "click \"Preview 1\" 550 100; choose 15 JPEG; click \"Preview 1\" 100 100; expect 15 GIF"},
      {"one.json",
       std::string("key Ctrl+A; ") + kHalve + "choose 15 JPEG; click \"Preview 1\" 420 250; expect 15 JPEG"},
      {"two.json",  // Escape takes back one dither and colour count for both
       "click \"Preview 1\" 100 100; enter 22 8; enter 25 70; key Ctrl+A; click 25 60 12; key Right; key Return; wait; "
       "key Esc; click 22 10 12; key Up; key Up; key Esc; click \"Preview 1\" 550 100; expect 22 256; expect 25 100; "
       "click \"Preview 1\" 100 100; expect 22 8; expect 25 70"},
      {"two.json",
       "key Ctrl+A; choose 15 JPEG; enter 40 33; choose 14 \"Save Settings...\"; "
       "expect \"File name\" \"JPEG Settings\"; key Esc; "
       "click Save; choose \"Files of type\" \"Images Only (*.jpg)\""},
  };
  for (const auto& [document, steps] : cases) Take(document.c_str(), steps);
}

TEST_F(SeveralSlices, ADoubleClickEditsTheOneUnderThePointerAndWithShiftAllThatAreSelected) {
  Take("two.json",
       "click \"Preview 1\" 550 100; click 2-Up; double-click \"Preview 1\" 100 100; expect Name l; key Esc; "
       "click Optimized; hold Shift; click \"Preview 1\" 550 100; double-click \"Preview 1\" 550 100; hold; "
       "enter URL /both; click OK; double-click \"Preview 1\" 100 100; expect URL /both; key Esc; "
       "double-click \"Preview 1\" 550 100; expect URL /both; expect Name r");
}

TEST_F(SeveralSlices, AreSavedAgainByAReplayAsTheyWere) {
  const struct {
    std::string name, steps, image;
  } cases[] = {{"one", "", "images/one_02.gif"}, {"two", "choose 15 JPEG; wait; ", "images/r.jpg"}};
  for (const auto& [name, steps, image] : cases) {
    const std::filesystem::path saved = home_.path() / (name + "-saved"), again = home_.path() / (name + "-again");
    std::filesystem::create_directory(saved);
    Take((name + ".json").c_str(), "click \"Preview 1\" 550 100; " + steps +
                                       "click Save; choose Slices \"Selected Slices\"; file " +
                                       (saved / (name + ".html")).string());
    EXPECT_EQ(home_.Run({home_.path() / (name + ".json"), "--replay", recording_, "--out", again}).err, "");
    EXPECT_TRUE(ReadFiles(saved).contains(image));
    EXPECT_TRUE(ReadFiles(saved) == ReadFiles(again));
  }
}

TEST_F(SeveralSlices, KeepTheirNumbersWhenAnAutomaticOneGetsAName) {
  const std::string page = home_.path() / "one.json", saved = home_.path() / "saved/", again = home_.path() / "again/";
  const auto save_band = [&](const char* update) {
    std::filesystem::remove_all(saved);
    std::ostringstream out;
    const std::vector<std::string> arguments = {page,       update,     "--format", "gif",
                                                "--record", recording_, "--out",    saved};
    return home_.RunWindow(arguments, [&](Driver& user) {
      user.WaitForIdle();
      user.Resize(1068, 680);
      RunSteps(user,
               "click Optimized; key K; double-click \"Preview 1\" 550 100; enter Name band; click OK; click Save; "
               "choose \"Files of type\" \"Images Only (*.gif)\"; choose Slices \"Selected Slices\"; key Return",
               out);
    });
  };
  EXPECT_THAT(save_band("--no-update").err, testing::HasSubstr("the slice band, and a replay won't find it"));
  EXPECT_EQ(save_band("--update").err, "");
  EXPECT_EQ(home_.Run({page, "--replay", recording_, "--out", again}).status, 0);
  EXPECT_TRUE(ReadFiles(saved).contains("images/band.gif"));
  EXPECT_TRUE(ReadFiles(again) == ReadFiles(saved));
  EXPECT_EQ(home_.Run({page, "--slices", "1", "--out", again}).status, 0);
  EXPECT_TRUE(ReadFiles(again).contains("images/l.gif"));
}

TEST_F(SeveralSlices, HandTheirOwnSettingsOnlyToThoseInTheirPlaces) {
  constexpr const char* kTuneTheRightOne = "click \"Preview 1\" 550 100; choose 15 JPEG; wait; ";
  const std::string page = home_.path() / "two.json", site = home_.path() / "site/";
  WriteDocument("alike.json", R"({"name": "b", "left": 480}, {"name": "a", "width": 480})");
  WriteDocument("other.json", R"({"name": "c", "left": 480, "height": 100}, {"name": "d", "width": 480})");
  WriteDocument("kept.json", R"({"name": "e", "left": 480}, {"name": "f", "width": 480})");
  home_.Run({home_.path() / "kept.json", "--format", "png-8", "--remember"});
  const auto list_images = [&] {
    std::vector<std::string> images;
    for (const auto& [file, bytes] : ReadFiles(site + "images")) images.push_back(file);
    std::filesystem::remove_all(site);
    return images;
  };

  std::ostringstream out;
  const ProgramResult saved = home_.RunWindow(
      {page, home_.path() / "alike.json", home_.path() / "other.json", home_.path() / "kept.json",
       home_.CopySample("badge.png"), "--format", "gif", "--out", site, "--record", recording_},
      [&](Driver& user) {
        user.WaitForIdle();
        user.Resize(1068, 680);
        RunSteps(user, std::string("click Optimized; key K; ") + kTuneTheRightOne + "click Save; key Return", out);
      });
  EXPECT_TRUE(ReadFiles(site)["images/d.gif"] == ReadFiles(site)["images/l.gif"]) << "c has colours of its own";
  EXPECT_THAT(list_images(), testing::ElementsAre("a.gif", "b.jpg", "badge.gif", "c.gif", "d.gif", "e.png", "f.png",
                                                  "l.gif", "other_03.gif", "r.jpg"));
  const std::string named = "trimwell: " + home_.path().string() + '/';
  EXPECT_EQ(saved.err, named +
                           "other.json: it gets the settings of the slice l of two.json for slices that lie elsewhere: "
                           "c\n" +
                           named +
                           "kept.json: its slices keep the settings that they have stored; open it alone to change "
                           "them\n" +
                           named + "badge.png: it gets the settings of the slice l of two.json\n" +
                           "trimwell: the recording holds the settings of l, and not those of r\n");

  Take("two.json", std::string(kTuneTheRightOne) + "click Done");
  home_.Run({page, "--format", "png-8", "--remember"});
  home_.Run({page, "--replay", recording_});
  home_.Run({page, "--out", site});
  EXPECT_THAT(list_images(), testing::ElementsAre("l.png", "r.jpg"));
}

TEST_F(SeveralSlices, AreAlikeAgainWhenTheirColorsAreNoLongerCustom) {
  std::ostringstream out;
  const ProgramResult saved = home_.RunWindow(
      {home_.path() / "two.json", "--format", "gif", "--record", recording_, "--out", home_.path() / "site/"},
      [&](Driver& user) {
        user.WaitForIdle();
        RunSteps(user, "choose 20 Custom; wait; choose 20 Selective; wait; click Save; wait; key Return", out);
      });
  EXPECT_EQ(saved.err, "");
}

TEST_F(SeveralSlices, KeepEditsOfColorsToThemselves) {
  WriteDocument("alike.json", R"({"name": "b", "left": 480}, {"name": "a", "width": 480})");
  const auto save = [&](const std::string& edit) {
    const std::string site = home_.path() / ("site" + std::to_string(edit.size()));
    std::ostringstream out;
    home_.RunWindow({home_.path() / "two.json", home_.path() / "alike.json", "--format", "gif", "--out", site + '/'},
                    [&](Driver& user) {
                      user.WaitForIdle();
                      user.Resize(1068, 680);
                      RunSteps(user,
                               "click Optimized; key K; click \"Preview 1\" 550 100; choose 15 JPEG; "
                               "click \"Preview 1\" 100 100; enter Colors 16; wait; " +
                                   edit + "click Save; key Return",
                               out);
                    });
    return ReadFiles(site + "/images");
  };
  Files usual = save(""), edited = save("click Swatches 9 9; click \"Deletes selected colors\"; wait; ");
  EXPECT_FALSE(edited["l.gif"] == usual["l.gif"]);
  EXPECT_TRUE(edited["a.gif"] == usual["l.gif"]);
}

TEST_F(SeveralSlices, GetACustomPaletteEach) {
  Take("two.json", "key Ctrl+A; choose 20 Custom; wait; click Save; file " + (home_.path() / "page.html").string());
  const Files images = ReadFiles(home_.path() / "images");
  EXPECT_EQ(images.size(), 2u);
  for (const auto& [name, bytes] : images) {
    const DecodedGif gif = DecodeGif(std::vector<uint8_t>(bytes.begin(), bytes.end()));
    std::set<uint32_t> colors;
    for (NativeQuad pixel : gif.frames.at(0).pixels) colors.insert(pixel.ToNumber());
    EXPECT_GT(colors.size(), 200u) << name;
  }
}

TEST_F(SeveralSlices, BeginWithWhatIsAskedForOverWhatTheyHaveStored) {
  WriteDocument("both.json", R"({"name": "l", "width": 480, "selected": true},
                                {"name": "r", "left": 480, "selected": true})");
  std::ofstream(recording_) << "colors = 4\n";
  const struct {
    const char* document;
    std::vector<std::string> options;
    const char* steps;
    std::vector<std::string> images;
  } cases[] = {{"two.json", {"--colors", "4"}, "click Done", {"images/l.gif", "images/r.png"}},
               {"two.json", {"--colors", "4", "--slices", "1"}, "click Done", {"images/l.gif", "images/r.jpg"}},
               {"two.json", {"--replay", recording_}, "click Done", {"images/l.gif", "images/r.jpg"}},
               {"both.json", {}, "choose 15 GIF; click Done", {"images/l.gif", "images/r.gif"}}};
  for (auto [name, options, steps, images] : cases) {
    SCOPED_TRACE(testing::PrintToString(options));
    const std::string document = home_.path() / name, site = home_.path() / "site";
    home_.Run({document, "--format", "gif", "--colors", "8", "--remember"});
    home_.Run({document, "--format", "jpeg", "--slices", "2", "--remember"});
    options.insert(options.begin(), document);
    std::ostringstream out;
    home_.RunWindow(options, [&](Driver& user) {
      user.WaitForIdle();
      RunSteps(user, steps, out);
    });
    home_.Run({document, "--out", site});
    std::vector<std::string> found;
    for (const auto& [file, bytes] : ReadFiles(site)) found.push_back(file);
    EXPECT_EQ(found, images);
    std::filesystem::remove_all(site);
  }
}

// By turns in the window and in the document's file.
TEST(EditedSlices, KeepWhatTheyWereGiven) {
  const TemporaryHome home;
  home.CopySample("layout.png");
  const std::filesystem::path document = home.path() / "page.json", site = home.path() / "site";
  std::ofstream(document) << R"({"layers": [{"file": "layout.png"}], "slices": [{"name": "top", "height": 100},
    {"name": "lake", "top": 100, "height": 200, "link": "/old"}, {"name": "bottom", "top": 300}]})";
  const struct {
    std::string steps, from, to;  // the steps in the window, or a piece of the file and what takes its place
    const char* page;
  } kEdits[] = {
      {"double-click \"Preview 1\" 300 200; wait; expect Name lake; enter URL /new; choose 22005 Black; click OK; "
       "wait; "
       "choose 15 GIF; double-click \"Preview 1\" 300 130; wait; choose 22001 \"No Image\"; wait; click 22208; "
       "enter 22202 \"5 < 6\"; choose 22204 Right; click OK; wait; ",
       "", "", "<a href=\"/new\">[^<]*<img src=\"images/lake.gif"},
      {"", "\"link\": \"/new\"", "\"link\": \"/newer\"",
       "#000000[^/]*<a href=\"/newer\">[^<]*<img src=\"images/lake.gif"},
      {"", "\"height\": 200", "\"height\": 190", "height=\"190\""},
      {"", "\"name\": \"lake\"", "\"name\": \"water\"", "align=\"right\"[^>]*>5 &#60; 6<(.|\n)*images/water.gif"},
      {"", "\"slices\": [", "\"slices\": [{\"name\": \"new\", \"left\": 700, \"height\": 100}, ", "images/new.jpg"},
      {"double-click \"Preview 1\" 300 200; wait; expect Name water; enter 22110 \"The lake\"; click OK; wait; ", "",
       "", "<a href=\"/newer\">[^<]*<img src=\"images/water.gif\"[^>]*alt=\"The lake\"(.|\n)*images/bottom.jpg"},
  };
  home.Run({document, "--format", "jpeg", "--remember"});
  for (const auto& [steps, from, to, page] : kEdits) {
    SCOPED_TRACE(steps + to);
    std::ostringstream out;
    std::string text = ReadFiles(home.path())["page.json"];
    if (!steps.empty()) {
      home.RunWindow({document}, [&](Driver& user) {
        user.WaitForIdle();
        RunSteps(user, "resize 1200 900; click Optimized; key K; " + steps + "click Done", out);
      });
    } else {
      ASSERT_NE(text.find(from), text.npos) << text;
      std::ofstream(document) << text.replace(text.find(from), from.size(), to);
    }
    EXPECT_EQ(home.Run({document, "--html", "--out", site}).err, "");
    EXPECT_THAT(ReadFiles(site)["page.html"], testing::ContainsRegex(page));
  }
}

}  // namespace

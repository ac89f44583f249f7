// From the Save button to the files, in the running program.
#include <gmock/gmock.h>
#include <sys/resource.h>

#include <csignal>
#include <fstream>
#include <set>
#include <sstream>

#include "tests/linear_pictures.h"
#include "tests/window/driver/dialog_check.h"
#include "tests/window/driver/steps.h"
#include "tests/window/program_driver.h"

namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::IsEmpty;

constexpr int32_t kResampling = 78;

class Saving : public testing::Test {
 protected:
  Saving() { fs::create_directory(out_); }

  // The steps begin with the picture loaded.
  void Open(const char* sample, std::vector<std::string> options, const std::function<void(Driver&)>& steps) {
    options.insert(options.begin(), {home_.CopySample(sample), "--out", out_, "--no-update"});
    const ProgramResult result = home_.RunWindow(options, [&](Driver& user) {
      user.WaitForIdle();
      steps(user);
    });
    EXPECT_EQ(result.status, 0) << result.err;
  }

  static void Save(Driver& user) {
    user.Click("Save");
    user.WaitForDialog("Save Optimized As");
    user.Key("Return");
  }

  // Makes its colours others than those of sRGB.
  static void GiveProfile(const std::string& picture) {
    const std::string deepen = "convert " + picture + " -define png:bit-depth=16 " + picture;
    ASSERT_EQ(std::system((deepen + " && " + kMakeLinear + picture).c_str()), 0);
  }

  // What replaying the window's recording writes.
  Files Replay(const char* sample) const {
    const fs::path again = home_.path() / "again";
    fs::remove_all(again);
    const ProgramResult result =
        home_.Run({home_.CopySample(sample), "--replay", action_, "--out", again, "--no-update"});
    EXPECT_EQ(result.status, 0) << result.err;
    return ReadFiles(again);
  }

  TemporaryHome home_;
  const fs::path out_ = home_.path() / "out";
  const fs::path action_ = home_.path() / "saved.action";
};

TEST_F(Saving, GivesTheBytesThatReplayingItsRecordingGives) {
  GiveProfile(home_.CopySample("badge.png"));
  const std::vector<std::string> cases[] = {{"gif"},
                                            {"jpeg"},
                                            {"jpeg", "--embed-profile"},
                                            {"png-8"},
                                            {"png-24"},
                                            {"wbmp"},
                                            {"jpeg", "--html", "--out", out_ / "x.jpg"}};
  for (std::vector<std::string> options : cases) {
    SCOPED_TRACE(options.back());
    fs::remove_all(out_);
    fs::create_directory(out_);
    options.insert(options.begin(), {"--record", action_, "--format"});
    Open("badge.png", options, Save);
    const Files saved = ReadFiles(out_);
    EXPECT_FALSE(saved.empty());
    EXPECT_TRUE(saved == Replay("badge.png"));
  }
}

TEST_F(Saving, TellsWhatItsRecordingLacks) {
  constexpr const char *kLockColor = "choose 15 GIF; enter Colors 8; wait; click 52 27 9; click 56; wait; ",
                       *kTakeBack =
                           "choose 15 GIF; enter Colors 8; wait; click 52 9 9; "
                           "click \"Deletes selected colors\"; wait; choose 20 Perceptual; wait; ",
                       *kPlayOnce = "choose \"Looping Options\" Once; wait; ",
                       *kShrinkSharper =
                           "click \"Image Size\"; choose 78 \"Bicubic Sharper\"; enter Percent 50; "
                           "click Apply; wait; ";
  const struct {
    std::vector<const char*> samples;
    const char *update, *steps, *lost;
  } cases[] = {{{"photo.png"}, "--no-update", kLockColor, "edited colours"},
               {{"badge.png"}, "--no-update", kTakeBack, ""},
               {{"layout.png"}, "--no-update", kShrinkSharper, "resampling method"},
               {{"boat.json"}, "--no-update", kPlayOnce, "loops"},
               {{"boat.json"}, "--no-update", "choose 161 Once; hold Alt; wait; click Reset; hold; wait; ", ""},
               {{"boat.json"}, "--update", kPlayOnce, ""},
               {{"boat.json", "layout.json"}, "--update", kPlayOnce, ""},
               {{"boat.json", "layout.json"}, "--no-quiet", kPlayOnce, "loops"}};
  for (const auto& [samples, update, steps, lost] : cases) {
    SCOPED_TRACE(samples.back() + std::string(update));
    fs::remove_all(out_);
    std::vector<std::string> options = {update, "--record", action_, "--out", out_ / ""};
    for (const char* sample : samples) options.push_back(home_.CopySample(sample));
    std::ostringstream out;
    const ProgramResult result = home_.RunWindow(options, [&, steps = steps](Driver& user) {
      user.WaitForIdle();
      RunSteps(user, steps, out);
      Save(user);
    });
    const std::string sentence = "trimwell: " + action_.string() + " doesn't hold what these say: " + lost + "\n";
    EXPECT_EQ(result.err, *lost == 0 ? "" : sentence);
  }
}

TEST_F(Saving, BeginsWithTheSizeOfARecording) {
  std::ofstream(action_) << "format = jpeg\nscale = 50%\n";
  Open("badge.png", {"--replay", action_}, Save);
  EXPECT_TRUE(ReadFiles(out_) == Replay("badge.png"));
}

TEST_F(Saving, AWidthThatIsAskedForHoldsForAllPicturesUnlessItIsChanged) {
  for (const bool is_changed : {false, true}) {
    const std::string photo = home_.CopySample("photo.png");
    Open("badge.png", {photo, "--format", "jpeg", "--width", "96", "--record", action_}, [&](Driver& user) {
      user.Click("Image Size");
      if (is_changed) user.Enter("Percent", "50");
      if (is_changed) user.Click("Apply");
      Save(user);
      if (is_changed) user.Key("Return");  // to replace the file
    });
    std::ifstream file(action_);
    const std::string text(std::istreambuf_iterator<char>(file), {});
    EXPECT_THAT(text, testing::HasSubstr(is_changed ? "\nscale = 50%\n" : "\nwidth = 96\n"));
    EXPECT_TRUE(ReadFiles(out_)["badge.jpg"] == Replay("badge.png")["badge.jpg"]);
  }
}

TEST_F(Saving, AReplayReplacesTheFileWhoseNameWasTyped) {
  for (const char* name : {"my badge.gif", "my badge.html", "badge.png"}) {
    Open("badge.png", {"--format", "gif", "--record", action_}, [&](Driver& user) {
      user.Click("Save");
      user.ChooseFile(out_ / name);
    });
    const size_t count = ReadFiles(out_).size();
    EXPECT_EQ(home_.Run({home_.CopySample("badge.png"), "--replay", action_, "--no-update"}).status, 0);
    EXPECT_EQ(ReadFiles(out_).size(), count) << name;
  }
  for (const auto& [path, bytes] : ReadFiles(out_)) EXPECT_TRUE(path.ends_with(".gif")) << path;
}

TEST_F(Saving, GivesFurtherPicturesWhatTheFirstGot) {
  const fs::path first = home_.CopySample("badge.png"), second = home_.path() / "second.png";
  GiveProfile(first);
  fs::copy(first, second);
  const fs::path third = home_.path() / "third.json";
  std::ofstream(third) << R"({"layers": [{"file": "second.png"}]})";
  EXPECT_EQ(home_.Run({third, "--format", "gif", "--remember"}).status, 0);
  for (const char* option : {"--embed-profile", "--no-srgb", "--srgb"}) {
    const std::string out = out_ / option / "";
    const ProgramResult result =
        home_.RunWindow({first, second, third, "--format", "jpeg", option, "--out", out}, [](Driver& user) {
          user.Choose("Optimize Menu", "Convert to sRGB");
          user.Click("Image Size");
          user.Choose(kResampling, "Nearest Neighbor");
          user.Enter("Percent", "33");
          user.Click("Apply");
          Save(user);
        });
    EXPECT_EQ(result.status, 0) << result.err;
    const Files saved = ReadFiles(out);
    EXPECT_EQ(saved.size(), 3u);
    for (const auto& [name, bytes] : saved) EXPECT_TRUE(bytes == saved.begin()->second) << option << ' ' << name;
  }
}

TEST_F(Saving, KeepsFilesThatNobodyWasAskedAboutUnlessTheCommandNamesTheirFolder) {
  const std::vector<std::string> command = {home_.CopySample("badge.png"),
                                            home_.CopySample("photo.png"),
                                            home_.CopySample("layout.png"),
                                            "--format",
                                            "jpeg",
                                            "--out",
                                            out_};
  for (const fs::path& folder : {out_, home_.path() / "other"}) {
    fs::create_directory(folder);
    std::ofstream(folder / "photo.jpg") << "mine";
    const ProgramResult result = home_.RunWindow(command, [&](Driver& user) {
      user.WaitForIdle();
      user.Click("Save");
      user.ChooseFile(folder / "badge.jpg");
    });
    const bool is_named = folder == out_;
    EXPECT_EQ(result.status, is_named ? 0 : 1);
    EXPECT_EQ(result.err.find("photo.jpg") == result.err.npos, is_named) << result.err;
    const Files saved = ReadFiles(folder);
    EXPECT_EQ(saved.size(), 3u);
    EXPECT_EQ(saved.at("photo.jpg") != "mine", is_named);
  }
}

TEST_F(Saving, AWantedSizeIsKeptAndTheNextQualityWouldExceedIt) {
  constexpr uintmax_t kBudget = 12 * 1024;
  int quality = 0;
  Open("photo.png", {"--format", "jpeg"}, [&](Driver& user) {
    user.Choose("Optimize Menu", "Optimize to File Size...");
    user.Type("12K");
    user.Click("OK");
    quality = int(user.Read("Quality").value);
    Save(user);
  });
  EXPECT_LE(fs::file_size(out_ / "photo.jpg"), kBudget);
  Open("photo.png", {"--format", "jpeg", "--quality", std::to_string(quality + 1)}, [&](Driver& user) {
    fs::remove(out_ / "photo.jpg");
    Save(user);
  });
  EXPECT_GT(fs::file_size(out_ / "photo.jpg"), kBudget);
}

TEST_F(Saving, AWantedSizeIsReachedAlsoWhereFewColorsTakeMore) {
  Open("photo.png", {"--format", "gif", "--lossy", "40"}, [&](Driver& user) {
    user.Choose("Optimize Menu", "Optimize to File Size...");
    user.Type("40");
    user.SetWaiting(false);
    user.Click("OK");
    user.SetWaiting(true);
    Save(user);  // before the search has begun
  });
  EXPECT_LE(fs::file_size(out_ / "photo.gif"), 40u * 1024);
}

TEST_F(Saving, AWantedSizeChoosesJPEGForASmoothPhotographAndTellsTheSmallest) {
  const auto ask = [](Driver& user, const char* kilobytes) {
    user.Choose("Optimize Menu", "Optimize to File Size...");
    user.Click("Auto Select GIF/JPEG");
    user.Enter("Desired File Size", kilobytes);
    user.Click("OK");
  };
  Open("photo.png", {"--format", "gif"}, [&](Driver& user) {
    ask(user, "2");
    EXPECT_EQ(user.GetTitle(), "Orvane Trimwell Message");
    EXPECT_THAT(user.Read(100).text, testing::HasSubstr("The smallest is 12K"));
    user.Key("Return");
    ask(user, "12");
    Save(user);
  });
  EXPECT_LE(fs::file_size(out_ / "photo.jpg"), 12u * 1024);
}

TEST_F(Saving, AsksAboutASizeThatWasTypedButNotApplied) {
  constexpr size_t kLowByteOfWidth = 6;  // in a GIF's header
  for (const auto& [answer, width] : {std::pair{"Apply", 100}, {"Don't Apply", 320}}) {
    fs::remove(out_ / "badge.gif");
    Open("badge.png", {"--format", "gif"}, [&, answer = answer](Driver& user) {
      user.Click("Image Size");
      user.Enter("Width", "100 px");
      user.Click("Save");
      EXPECT_THAT(user.Read(100).text, testing::HasSubstr("100 × 100"));
      user.Key("Esc");
      EXPECT_EQ(user.CountDialogs(), 1);
      user.Click("Save");
      user.Click(answer);
      user.WaitForDialog("Save Optimized As");
      user.Key("Return");
    });
    EXPECT_EQ(uint8_t(ReadFiles(out_)["badge.gif"].at(kLowByteOfWidth)), uint8_t(width)) << answer;
  }
}

TEST_F(Saving, AsksForItAlsoBeforeItLooksForAFileSizeAndThenNoMore) {
  for (const auto& [answer, width] : {std::pair{"Apply", "100"}, {"Don't Apply", "320"}}) {
    Open("badge.png", {"--format", "gif"}, [&, answer = answer, width = width](Driver& user) {
      user.Click("Image Size");
      user.Enter("Width", "100");
      user.Choose("Optimize Menu", "Optimize to File Size...");
      user.Click(answer);
      user.Click("Cancel");
      EXPECT_EQ(user.Read("Width").text, width);
      user.Click("Save");
      user.WaitForDialog("Save Optimized As");
    });
  }
}

TEST_F(Saving, ANewUserGetsWhatTheCommandLineGives) {
  const std::string drawing = home_.path() / "drawing.png";
  const std::string command = "convert " + home_.CopySample("badge.png").string() + " -background white -flatten ";
  ASSERT_EQ(std::system((command + drawing).c_str()), 0);
  const ProgramResult result = home_.RunWindow({drawing, "--out", out_}, [&](Driver& user) {
    user.WaitForIdle();
    Save(user);
  });
  EXPECT_EQ(result.status, 0) << result.err;
  const fs::path other = home_.path() / "other";
  EXPECT_EQ(home_.Run({drawing, "--out", other}).status, 0);
  EXPECT_TRUE(ReadFiles(out_) == ReadFiles(other));
}

TEST_F(Saving, RecordsThePercentageThatWasTypedAlsoAfterAnotherMethod) {
  Open("badge.png", {"--record", action_}, [](Driver& user) {
    user.Click("Image Size");
    user.Enter("Percent", "33");
    user.Click("Apply");
    user.Choose(kResampling, "Nearest Neighbor");
    user.Click("Apply");
    Save(user);
  });
  EXPECT_THAT(ReadFiles(home_.path())["saved.action"], testing::HasSubstr("\nscale = 33%"));
}

TEST_F(Saving, AFullDiskCostsNoFileAndTheWindowStays) {
  std::ofstream(out_ / "photo.gif") << "old";
  Open("photo.png", {"--format", "gif"}, [&](Driver& user) {
    // A limit on the size of files stands for the end of the disk.
    rlimit usual;
    getrlimit(RLIMIT_FSIZE, &usual);
    const rlimit small{50000, usual.rlim_max};
    std::signal(SIGXFSZ, SIG_IGN);
    Save(user);
    setrlimit(RLIMIT_FSIZE, &small);
    user.Click("Replace");
    setrlimit(RLIMIT_FSIZE, &usual);
    EXPECT_THAT(user.Read(100).text, testing::EndsWith("space on the disk. (" + (out_ / "photo.gif").string() + ")"));
    EXPECT_EQ(ReadFiles(out_), (Files{{"photo.gif", "old"}}));
    user.Key("Return");
    Save(user);
    user.Click("Replace");
  });
  EXPECT_GT(fs::file_size(out_ / "photo.gif"), 50000u);
}

TEST_F(Saving, TheSourceIsNotReplacedAndTheWindowStays) {
  const fs::path source = home_.path() / "badge.png";
  Open("badge.png", {"--format", "png-8"}, [&](Driver& user) {
    const uintmax_t size = fs::file_size(source);
    user.Click("Save");
    user.WaitForDialog("Save Optimized As");
    user.ChooseFile(source);
    EXPECT_FALSE(user.Find("Replace"));
    EXPECT_THAT(user.Read(100).text, testing::HasSubstr("Nothing was saved"));
    EXPECT_EQ(fs::file_size(source), size);
    user.Key("Return");
    user.Click("Done");
  });
}

TEST_F(Saving, ProposesAFreeNameBesideTheSourceAndThenWhatWasTyped) {
  const fs::path source = out_ / "photo.jpg";
  ASSERT_EQ(std::system(("convert -size 8x8 xc:red " + source.string()).c_str()), 0);
  std::ofstream(out_ / "mine.jpg") << "old";
  const Files before = ReadFiles(out_);
  home_.RunWindow({source, "--format", "jpeg", "--out", out_}, [&](Driver& user) {
    user.WaitForIdle();
    user.Click("Save");
    user.ChooseFile(out_ / "mine.jpg");
    user.Click("Cancel");
    EXPECT_TRUE(ReadFiles(out_) == before);
    Save(user);
    user.Click("Replace");
  });
  home_.RunWindow({source, "--format", "jpeg", "--out", out_}, Save);
  const Files after = ReadFiles(out_);
  EXPECT_EQ(after.size(), 3u);
  EXPECT_TRUE(after.at("photo.jpg") == before.at("photo.jpg"));
  EXPECT_TRUE(after.at("mine.jpg") == after.at("photo-1.jpg"));
}

TEST_F(Saving, PagesAndTheirImagesKeepTheirNamesBesideASourceThatIsCalledLikeThem) {
  ASSERT_EQ(std::system(("convert -size 8x8 xc:red " + (out_ / "page.jpg").string()).c_str()), 0);
  std::ofstream(out_ / "page.json") << R"({"layers": [{"file": "page.jpg"}], "slices": [{"width": 4}]})";
  for (const auto& [source, type, is_again] : {std::tuple{"page.jpg", "HTML and Images (*.html)", false},
                                               {"page.jpg", "Images Only (*.jpg)", false},
                                               {"page.json", "HTML and Images (*.html)", false},
                                               {"page.json", "Images Only (*.jpg)", true}})
    home_.RunWindow({out_ / source, "--format", "jpeg", "--out", out_, "--no-update"}, [&](Driver& user) {
      user.WaitForIdle();
      user.Click("Save");
      user.Choose("Files of type", type);
      user.Key("Return");
      if (is_again) user.Click("Replace");
    });
  std::vector<std::string> names;
  for (const auto& [name, bytes] : ReadFiles(out_)) names.push_back(name);
  EXPECT_THAT(names, testing::ElementsAre("images/page-1.jpg", "images/page_01.jpg", "images/page_02.jpg",
                                          "page-1.html", "page-1.jpg", "page.html", "page.jpg", "page.json"));
}

TEST_F(Saving, ATypedNameStaysWholeWhenTheTypeIsChosenAfterIt) {
  home_.RunWindow({home_.CopySample("badge.png"), "--no-update"}, [](Driver& user) {
    std::ostringstream out;
    user.WaitForIdle();
    RunSteps(user,
             "click Save; enter \"File name\" \"St. Gallen\"; choose \"Files of type\" \"HTML and Images (*.html)\"; "
             "expect \"File name\" \"St. Gallen.html\"; enter \"File name\" \"Logo 1.1\"; "
             "choose \"Files of type\" \"HTML and Images (*.html)\"; expect \"File name\" \"Logo 1.1\"; key Esc",
             out);
  });
}

TEST_F(Saving, TheFolderSuitsTheNextPicturesToo) {
  const fs::path here = home_.path() / "here";
  fs::create_directory(here);
  const std::string make = "cd " + here.string() + " && convert -size 8x8 xc:red a.png && convert a.png b.jpg";
  ASSERT_EQ(std::system(make.c_str()), 0);
  const Files before = ReadFiles(here);
  home_.RunWindow({here / "a.png", here / "b.jpg", "--format", "jpeg", "--out", here}, [&](Driver& user) {
    user.WaitForIdle();
    Save(user);
    EXPECT_THAT(user.Read(100).text, testing::HasSubstr("b.jpg"));
    user.Key("Return");
    user.Click("Save");
    user.ChooseFile(out_);  // opens the folder
    user.Key("Return");
  });
  EXPECT_TRUE(ReadFiles(here) == before);
  EXPECT_TRUE(fs::exists(out_ / "a.jpg") && fs::exists(out_ / "b.jpg"));
}

TEST_F(Saving, TheWindowStaysWhereEveryFileIsKept) {
  std::ofstream(out_ / "badge.gif") << "old";
  Open("badge.png", {"--format", "gif"}, [&](Driver& user) {
    Save(user);
    user.WaitForDialog("Replace Files");
    user.Key("Space");
    user.Key("Return");
    EXPECT_EQ(ReadFiles(out_), (Files{{"badge.gif", "old"}}));
    Save(user);
    user.Key("Return");
  });
  EXPECT_NE(ReadFiles(out_)["badge.gif"], "old");
}

TEST_F(Saving, AnotherPictureLeavesARecordedNameToItsOwner) {
  std::ofstream(action_) << "destination = " << (out_ / "x.jpg").string() << "\ndestination-for = photo\n";
  home_.RunWindow({home_.CopySample("badge.png"), "--replay", action_, "--record", action_}, Save);
  EXPECT_TRUE(fs::exists(out_ / "badge.jpg"));
  EXPECT_THAT(ReadFiles(home_.path())["saved.action"], testing::HasSubstr("x.jpg\ndestination-for = photo\n"));
}

TEST_F(Saving, APageIsSavedOnceItsSourceIsUnmarked) {
  const fs::path source = out_ / "images" / "badge.png";
  fs::create_directory(source.parent_path());
  fs::copy_file(home_.CopySample("badge.png"), source);
  const Files before = ReadFiles(source.parent_path());
  home_.RunWindow({source, "--format", "png-8", "--out", out_, "--no-update"}, [&](Driver& user) {
    const auto save_page = [&] {
      user.Click("Save");
      user.WaitForDialog("Save Optimized As");
      user.Choose("Files of type", "HTML and Images (*.html)");
      user.Key("Return");
      user.WaitForDialog("Replace Files");
    };
    user.WaitForIdle();
    save_page();
    user.Click("Replace");
    EXPECT_THAT(user.Read(100).text, testing::HasSubstr("Nothing was saved"));
    user.Key("Return");
    save_page();
    user.Drag(100, {40, 12}, {50, 12});
    user.Click("Replace");
  });
  EXPECT_TRUE(ReadFiles(source.parent_path()) == before);
  EXPECT_THAT(ReadFiles(out_)["badge.html"], testing::HasSubstr("images/badge.png"));
}

TEST_F(Saving, AnAnimationIsSteppedPlayedAndSavedWithItsLoopCount) {
  constexpr int32_t kCounter = 127, kFirst = 128, kPrevious = 129, kPlay = 130, kNext = 131, kLooping = 161;
  Open("boat.json", {"--format", "gif"}, [](Driver& user) {
    const Snapshot first = user.Grab("Preview 1");
    EXPECT_EQ(user.Read(kLooping).text, "Forever");
    user.Click(kPrevious);
    user.WaitForIdle();
    EXPECT_EQ(user.Read(kCounter).text, "12 of 12");
    EXPECT_FALSE(user.Grab("Preview 1").pixels == first.pixels);
    user.Click(kNext);
    EXPECT_FALSE(user.Read(kFirst).enabled);

    user.Click(kPlay);
    EXPECT_FALSE(user.Read(kNext).enabled);
    user.WaitForDialog("3 of 12");
    user.Click("Stops animation");
    EXPECT_TRUE(user.Read(kNext).enabled);

    user.Choose(kLooping, "Other...");
    EXPECT_THAT(CheckDialog(user), IsEmpty());
    user.Enter("Play", "40");
    user.Click("OK");
    EXPECT_EQ(user.Read(kLooping).text, "Other...");
    Save(user);
  });
  EXPECT_THAT(ReadFiles(out_).at("boat.gif"),
              testing::HasSubstr("2.0\x03\x01\x1F"));  // 31 repetitions after the first run
}

TEST_F(Saving, AChosenLoopCountIsForAllAnimationsAndStaysWithTheFirst) {
  const fs::path first = home_.CopySample("boat.json"), second = home_.path() / "second.json";
  fs::copy(first, second);
  const auto play_once = [](Driver& user) {
    user.WaitForIdle();
    user.Choose("Looping Options", "Once");
    Save(user);
  };
  home_.RunWindow({first, "--out", out_}, play_once);
  home_.RunWindow({first, second, "--out", out_ / "again/"}, play_once);  // also a choice when it shows already
  EXPECT_EQ(home_.Run({first, second, "--out", out_ / "later/"}).status, 0);
  std::set<std::string> playing_once;
  for (const auto& [name, bytes] : ReadFiles(out_))
    if (bytes.find("NETSCAPE2.0") == bytes.npos) playing_once.insert(name);
  EXPECT_THAT(playing_once, ElementsAre("again/boat.gif", "again/second.gif", "boat.gif", "later/boat.gif"));
}

TEST_F(Saving, RemembersTheLoopCountThatWasChosenBefore) {
  const fs::path boat = home_.CopySample("boat.json");
  home_.RunWindow({boat}, [](Driver& user) {
    user.WaitForIdle();
    user.Choose("Looping Options", "Once");
    user.Hold("Alt");
    user.WaitForIdle();
    user.Click("Remember");
    user.Hold("");
    user.Choose("Looping Options", "Forever");
    user.Click("Cancel");
  });
  EXPECT_THAT(ReadFiles(home_.path())["boat.json"], testing::HasSubstr("\"loops\": 1"));
}

TEST_F(Saving, ALoopCountThatWasNotConfirmedChangesNothing) {
  std::string document = ReadFiles(home_.CopySample("boat.json").parent_path())["boat.json"];
  document.replace(document.find("\"loops\": 0"), 10, "\"loops\": 40");  // more than the dialog takes
  std::ofstream(home_.path() / "boat.json") << document;
  home_.RunWindow({home_.path() / "boat.json", "--out", out_}, [](Driver& user) {
    user.WaitForIdle();
    user.Choose("Looping Options", "Other...");
    user.Click("Cancel");
    Save(user);
  });
  EXPECT_THAT(ReadFiles(home_.path())["boat.json"], testing::HasSubstr("\"loops\": 40"));
  EXPECT_THAT(ReadFiles(out_).at("boat.gif"), testing::HasSubstr("2.0\x03\x01\x27"));
}

TEST_F(Saving, FilesThatAreUnmarkedStayAsTheyAre) {
  Open("layout.json", {}, Save);
  const Files fresh = ReadFiles(out_);
  for (const auto& [name, bytes] : fresh) std::ofstream(out_ / name) << "old";

  std::vector<std::string> rows;
  Open("layout.json", {}, [&](Driver& user) {
    user.Click("Save");
    user.Click("Cancel");  // which mustn't lose the folder
    Save(user);
    user.Click("Cancel");
    EXPECT_THAT(ReadFiles(out_), testing::Each(testing::Pair(testing::_, "old")));
    Save(user);
    user.WaitForDialog("Replace Files");
    EXPECT_THAT(CheckDialog(user), IsEmpty());
    rows = user.Read(100).entries;
    user.Drag(100, {40, 80}, {40, 36});  // from the fourth row up to the second
    user.Click(100, KVXPoint{40, 124});  // the sixth, which the keyboard takes back
    user.Key("Space");
    user.Click("Replace");
  });
  ASSERT_EQ(rows.size(), fresh.size());
  for (const auto& [name, bytes] : ReadFiles(out_)) {
    const bool kept = std::count(&rows[1], &rows[4], fs::path(name).filename().string()) > 0;
    EXPECT_TRUE(bytes == (kept ? "old" : fresh.at(name))) << name;
  }
}

TEST_F(Saving, SelectedSlicesAreSavedOnlyWhileThereAreSome) {
  Open("layout.json", {"--format", "gif"}, [](Driver& user) {
    user.Click("Save");
    EXPECT_THAT(user.Read("Settings").entries, ElementsAre("Custom", "Other..."));
    user.Choose("Slices", "Selected Slices");
    user.Choose("Files of type", "Images Only (*.gif)");
    user.Click("Save");
  });
  EXPECT_EQ(ReadFiles(out_).size(), 1u);

  Open("badge.png", {"--format", "gif"}, [](Driver& user) {
    user.Click("Save");
    EXPECT_EQ(user.Read("Slices").text, "All Slices");
    EXPECT_FALSE(user.Read("Slices").enabled);
    user.Click("Save");
  });
  EXPECT_TRUE(fs::exists(out_ / "badge.gif"));
}

TEST_F(Saving, SlicesOfTextGiveNoImagesAndTheWindowStays) {
  const fs::path page = home_.path() / "text.json";
  home_.CopySample("photo.png");
  std::ofstream(page) << R"({"layers": [{"file": "photo.png"}], "slices": [{"text": "Hi", "width": 300}]})";
  home_.RunWindow({page, "--format", "jpeg", "--out", out_}, [&](Driver& user) {
    user.WaitForIdle();
    user.Click("Save");
    user.Choose("Files of type", "Images Only (*.jpg)");
    user.Choose("Slices", "All User Slices");
    user.Key("Return");
    EXPECT_THAT(user.Read(100).text, testing::EndsWith("The chosen slices have no images."));
    user.Key("Return");
    user.Click("Done");
  });
}

TEST_F(Saving, AskedOrNotEachDocumentGetsTheFilesThatSuitIt) {
  using Options = std::vector<std::string>;
  const struct {
    const char* sample;
    Options options;
    std::vector<std::string> files;
  } cases[] = {
      {"photo.png", {}, {"photo.jpg"}},  // a new user's first
      {"layout.json",
       {"--slices", "3,6", "--html"},
       {"images/boats.jpg", "images/lake.jpg", "images/spacer.gif", "layout.html"}},
      {"photo.png", {}, {"photo.jpg"}},  // in spite of the page before
      {"photo.png", {"--no-images"}, {"photo.html"}},
      {"layout.json", {"--slices", "6", "--no-html"}, {"images/lake.jpg"}},
      {"layout.json", {"--slices", "6", "--quality", "80"}, {"images/lake.jpg"}},
      {"photo.png", {"--out", out_ / "logo.jpeg"}, {"logo.jpeg"}},
  };
  for (const auto& [sample, options, files] : cases) {
    SCOPED_TRACE(sample + testing::PrintToString(options));
    fs::remove_all(out_);
    fs::create_directory(out_);
    Open(sample, options, Save);
    std::vector<std::string> names;
    for (const auto& [name, bytes] : ReadFiles(out_)) names.push_back(name);
    EXPECT_EQ(names, files);
  }
}

TEST_F(Saving, CancelInAWarningWritesNothingAndItCanBeSwitchedOff) {
  const struct {
    std::string name;
    const char *rules, *warning;  // its title or a line of it
  } cases[] = {{std::string(30, 'a') + ".gif", "mac", "Trimwell"},
               {"café.gif", "none", "some Web browsers and servers."}};
  for (const auto& [name, rules, warning] : cases) {
    SCOPED_TRACE(name);
    const fs::path folder = out_ / "été" / rules;  // an accent above the chosen folder is no reason to warn
    fs::create_directories(folder);
    const fs::path file = folder / name;
    Open("badge.png", {"--name-rules", rules}, [&](Driver& user) {
      user.Click("Save");
      user.ChooseFile(file);
      user.WaitForDialog(warning);
      EXPECT_THAT(CheckDialog(user), IsEmpty());
      user.Click(user.Find(100) ? 100 : 3);  // Don't Show Again
      user.Click("Cancel");
      EXPECT_TRUE(fs::is_empty(folder));
      user.Click("Save");
      user.ChooseFile(file);
    });
    EXPECT_EQ(ReadFiles(folder).size(), 1u);
  }
}

}  // namespace

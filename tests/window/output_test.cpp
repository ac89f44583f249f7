// From slice options and output settings to the saved site and the browser, in the running program.
#include <gmock/gmock.h>

#include <fstream>
#include <random>
#include <sstream>

#include "tests/scoped_variable.h"
#include "tests/window/driver/dialog_check.h"
#include "tests/window/driver/steps.h"
#include "tests/window/program_driver.h"

namespace {

namespace fs = std::filesystem;
using testing::AllOf;
using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;
using Steps = std::function<void(Driver&)>;

constexpr int32_t kPreviewButton = 96, kBrowserMenu = 97, kResampling = 78, kSliceBackgroundMenu = 22005;

class Output : public testing::Test {
 protected:
  void Open(std::vector<std::string> options, const Steps& steps) {
    fs::remove_all(out_);
    fs::create_directory(out_);
    options.insert(options.end(), {document_, "--out", out_});
    const ProgramResult result = home_.RunWindow(options, [&](Driver& user) {
      user.WaitForIdle();
      steps(user);
    });
    EXPECT_EQ(result.status, 0) << result.err;
  }

  static void SaveWithSettings(Driver& user, const char* page, const Steps& steps) {
    user.Click("Save");
    user.Choose("Settings", "Other...");
    user.Choose("Page", page);
    steps(user);
    user.Click("OK");
    user.Click("Save");
  }

  TemporaryHome home_;
  const fs::path document_ = home_.CopySample("layout.json");
  const fs::path out_ = home_.path() / "out";
};

TEST_F(Output, SliceOptionsStayInTheDocumentAndArriveInThePage) {
  Open({}, [](Driver& user) {
    user.DoubleClick("Preview 1");
    EXPECT_EQ(user.Read("Name").text, "lake");
    user.Enter("Name", "dusk");
    user.Choose(kSliceBackgroundMenu, "Black");
    user.Enter("URL", "lake.html?a&b");
    user.Choose("Target", "_blank");
    user.Enter("Alt", "Dusk");
    user.Click("OK");
    user.Click("Done");
  });
  Open({}, [](Driver& user) {
    user.Click("Save");
    user.Key("Return");
  });
  EXPECT_THAT(ReadFiles(out_)["layout.html"],
              AllOf(HasSubstr(R"(href="lake.html?a&#38;b" target="_blank")"), HasSubstr(R"(alt="Dusk")"),
                    HasSubstr("src=\"images/dusk."), HasSubstr("bgcolor=\"#000000\"")));
}

// The document's file says what the window showed, also after a detour.
TEST_F(Output, TheNextRunWritesThePageThatTheWindowSaved) {
  constexpr const char* kSteps[] = {
      "choose 22001 \"No Image\"; enter 22202 Hi; ", "choose 22001 \"No Image\"; enter 22202 \"\"; ",
      "choose 22001 Image; enter URL /a; enter Alt \"\"; ", "choose 22001 Image; enter URL \"\"; enter Alt Dusk; "};
  std::mt19937 random(1);
  for (int round = 0; round < 8; ++round) {
    std::string steps;
    for (int i = 0; i < 2; ++i) steps += kSteps[random() % std::size(kSteps)];
    SCOPED_TRACE(steps);
    Open({}, [&](Driver& user) {
      std::ostringstream out;
      user.DoubleClick("Preview 1");
      RunSteps(user, steps + "click OK; wait; click Save; wait; key Return", out);
    });
    const std::string saved = ReadFiles(out_)["layout.html"];
    EXPECT_THAT(saved, HasSubstr("</html>"));
    EXPECT_EQ(home_.Run({document_, "--html", "--out", out_}).status, 0);
    EXPECT_EQ(ReadFiles(out_)["layout.html"], saved) << ReadFiles(home_.path())["layout.json"];
  }
}

TEST_F(Output, EachPageSavesWhatTheCommandLineDoes) {
  const std::string sky = home_.CopySample("badge.png");
  const struct {
    const char* page;
    Steps steps;
    std::vector<std::string> options;
  } cases[] = {
      {"HTML",
       [](Driver& user) {
         user.Choose("Tags Case", "Uppercase (BODY)");
         user.Choose("Attribute Case", "Mixed Case (RowSpan)");
         user.Choose("Indent", "4 Spaces");
         user.Choose("Line Endings", "Unix");
         user.Choose("Encoding", "Western (Windows-1252)");
         for (const char* box : {"Include Comments", "Always Add Alt Attribute", "Always Quote Attributes",
                                 "Close All Tags", "Include Zero Margins on Body Tag"})
           user.Click(box);
       },
       {"--tag-case", "upper", "--attribute-case", "mixed", "--indent", "4", "--line-endings", "unix", "--encoding",
        "windows-1252", "--no-comments", "--no-empty-alt", "--no-quote-attributes", "--close-tags",
        "--no-zero-margins"}},
      {"HTML", [](Driver& user) { user.Click("Output XHTML"); }, {"--xhtml"}},
      {"Slices",
       [](Driver& user) {
         user.Choose("TD W&H", "Always");
         user.Choose("Spacer Cells", "Always (Bottom)");
         user.Choose("Name Part 3", "slice no. (a, b, c ...)");
       },
       {"--cell-sizes", "always", "--spacers", "bottom", "--slice-names", "document,_,abc"}},
      {"Slices",
       [](Driver& user) {
         user.Click("Generate CSS");
         user.Choose("Referenced", "By Class");
       },
       {"--layout", "layers", "--styles", "class"}},
      {"Background",
       [&](Driver& user) {
         EXPECT_FALSE(user.Read("Image").enabled);
         user.Click("Choose...");
         user.ChooseFile(sky);
         user.Choose(25506, "Black");
       },
       {"--background-image", sky, "--background", "#000000"}},
      {"Saving Files",
       [](Driver& user) {
         user.Enter("Name Part 2", "_small");
         user.Enter("Folder for Images", "media");
       },
       {"--image-names", "slice,_small,ext", "--image-folder", "media"}},
  };
  for (auto [page, steps, options] : cases) {
    SCOPED_TRACE(options[0]);
    const fs::path expected = home_.path() / "expected/";
    for (const fs::path& folder : {expected, home_.path() / ".config"}) fs::remove_all(folder);
    options.insert(options.end(), {document_, "--format", "gif", "--html", "--out", expected});
    ASSERT_EQ(home_.Run(options).status, 0);
    Open({"--format", "gif", "--no-update"}, std::bind(SaveWithSettings, std::placeholders::_1, page, steps));
    EXPECT_EQ(ReadFiles(out_)["layout.html"], ReadFiles(expected)["layout.html"]);
    EXPECT_TRUE(ReadFiles(out_) == ReadFiles(expected));
  }
}

TEST_F(Output, NamesKeepTheirEndWhenAnotherPartChanges) {
  Open({"--format", "gif", "--image-names", "document,_,number2,ext"}, [](Driver& user) {
    SaveWithSettings(user, "Saving Files", [](Driver& user) { user.Enter("Name Part 4", "x"); });
  });
  EXPECT_TRUE(ReadFiles(out_).contains("images/layout_01x.gif"));
}

TEST_F(Output, WhatIsConfirmedHoldsForThisRunAndLaterWindowsAlone) {
  const fs::path badge = home_.CopySample("badge.png"), later = home_.path() / "later/";
  const auto run_without_window = [&] {
    fs::remove_all(later);
    EXPECT_EQ(home_.Run({badge, "--width", "50", "--html", "--out", later}).status, 0);
    return ReadFiles(later);
  };
  const Files before = run_without_window();
  Open({badge}, [](Driver& user) {
    user.Click("Image Size");
    user.Choose(kResampling, "Nearest Neighbor");
    user.Enter("Percent", "50");
    user.Click("Apply");
    user.Click("Save");
    user.Choose("Files of type", "HTML and Images (*.html)");
    user.Choose("Settings", "Other...");
    user.Click("Output XHTML");
    user.Click("OK");
    user.Click("Save");
  });
  EXPECT_THAT(ReadFiles(out_)["layout.html"], HasSubstr("XHTML"));  // the run's second picture
  EXPECT_TRUE(run_without_window() == before);
  Open({badge}, [](Driver& user) {
    user.Click("Image Size");
    EXPECT_EQ(user.Read(kResampling).text, "Nearest Neighbor");
    user.Click("Save");
    user.Key("Return");
  });
  EXPECT_THAT(ReadFiles(out_)["badge.html"], HasSubstr("XHTML"));
}

TEST_F(Output, APageThatWasXHTMLAndItsOwnBackgroundIsAsBeforeAndTakesAPictureBesideTheDocument) {
  const fs::path sky = home_.CopySample("badge.png"), expected = home_.path() / "expected/";
  ASSERT_EQ(home_.Run({document_, "--html", "--background-image", sky, "--out", expected}).status, 0);
  ASSERT_EQ(home_.Run({document_, "--remember", "--xhtml", "--image-as-background"}).status, 0);
  Open({"--no-update"}, [](Driver& user) {
    SaveWithSettings(user, "HTML", [&](Driver&) {
      user.Click("Output XHTML");
      user.Choose("Page", "Background");
      user.Enter("Path", "badge.png");
    });
  });
  EXPECT_TRUE(ReadFiles(out_) == ReadFiles(expected));
  ASSERT_EQ(home_.Run({document_, "--html", "--no-xhtml", "--background-image", sky, "--out", out_}).status, 0);
  EXPECT_TRUE(ReadFiles(out_) == ReadFiles(expected));
}

TEST_F(Output, ImagesLeaveThePagesFolderForThatOfTheUserAndNotOfTheDocument) {
  ASSERT_EQ(home_.Run({document_, "--html", "--image-folder", "../named", "--update", "--out", out_ / "a/b/"}).status,
            0);
  Open({}, [&](Driver& user) {
    user.Click("Save");
    user.Key("Return");
    user.WaitForIdle();
    EXPECT_THAT(user.Read(100).text, HasSubstr("the image folder of the output settings leads there"));
    user.Key("Return");
    SaveWithSettings(user, "Saving Files", [](Driver& of_page) { of_page.Enter("Folder for Images", "../typed"); });
  });
  EXPECT_FALSE(fs::exists(home_.path() / "named"));
  EXPECT_TRUE(fs::exists(home_.path() / "typed/lake.jpg"));
}

TEST_F(Output, SavedSettingsAreListedAtOnceAndInLaterWindows) {
  Open({}, [](Driver& user) {
    user.Click("Save");
    user.Choose("Settings", "Other...");
    user.Click("Output XHTML");
    user.Click("Save...");
    user.Key("Return");
    EXPECT_EQ(user.Read("Settings").text, "Output Settings");
  });
  Open({}, [](Driver& user) {
    user.Click("Save");
    user.Choose("Settings", "Output Settings");
    user.Click("Save");
  });
  EXPECT_THAT(ReadFiles(out_)["layout.html"], HasSubstr("XHTML"));
}

TEST_F(Output, SizesFollowIncludeXMPAtOnce) {
  Open({}, [](Driver& user) {
    const std::string before = user.Read("Preview 1").text;
    user.Click("Save");
    user.Choose("Settings", "Other...");
    user.Choose("Page", "Saving Files");
    user.Click("Include XMP");
    user.Click("OK");
    user.Click("Cancel");
    user.WaitForIdle();
    EXPECT_THAT(user.Read("Preview 1").text, AllOf(HasSubstr(" sec @ "), testing::Ne(before)));
  });
}

TEST_F(Output, CancelledSettingsAreForgotten) {
  Open({}, [](Driver& user) {
    user.Click("Save");
    user.Choose("Settings", "Other...");
    user.Click("Output XHTML");
    user.Click("Cancel");
    user.Click("Save");
  });
  EXPECT_THAT(ReadFiles(out_)["layout.html"], AllOf(HasSubstr("<html"), testing::Not(HasSubstr("XHTML"))));
}

TEST_F(Output, ADamagedSettingsFileGivesAMessageAndChangesNothing) {
  std::ofstream(home_.path() / "bad.cpos") << "damaged";
  Open({}, [&](Driver& user) {
    SaveWithSettings(user, "HTML", [&](Driver&) {
      user.Click("Output XHTML");
      user.Click("Load...");
      user.ChooseFile(home_.path() / "bad.cpos");
      user.WaitForIdle();
      EXPECT_THAT(user.Read(100).text, StartsWith("Could not load the output settings"));
      user.Click("OK");
    });
  });
  EXPECT_THAT(ReadFiles(out_)["layout.html"], HasSubstr("XHTML"));
}

TEST_F(Output, ThePreviewShowsFactsAndListingInABrowser) {
  const ScopedVariable temporary("TMPDIR", home_.path());
  std::vector<std::string> urls;
  Open({"--format", "gif", "--colors", "32", "--encoding", "iso-8859-1"}, [&](Driver& user) {
    user.DoubleClick("Preview 1");
    user.Choose("Slice Type", "No Image");
    user.Enter("Text Displayed in Cell", "<b>café</b>");
    user.Click("OK");
    user.Click("Preview in Default Browser");
    user.Click(kPreviewButton);
    urls = user.GetOpenedURLs();
  });
  ASSERT_THAT(urls, ElementsAre(EndsWith("/layout.tmp/layout.html"), EndsWith("/layout_001.tmp/layout.html")));
  const std::string browse = "cd " + out_.string() +
                             " && TMPDIR=/tmp timeout 60 chromium --headless --no-sandbox --dump-dom '" + urls[0] +
                             "' >shown 2>/dev/null";
  ASSERT_EQ(std::system(browse.c_str()), 0);
  EXPECT_THAT(ReadFiles(out_)["shown"],
              AllOf(HasSubstr("Dimensions: 800w x 600h"), HasSubstr("Settings: Selective, "),
                    HasSubstr("<img src=\"images/logo.gif\""), HasSubstr("&lt;b&gt;café&lt;/b&gt;")));
  EXPECT_TRUE(fs::exists(fs::path(urls[0].substr(7)).parent_path() / "images/logo.gif"));
}

TEST_F(Output, TheUserIsToldWhenTheBrowserDoesNotStart) {
  const ScopedVariable temporary("TMPDIR", home_.path());
  const fs::path browser = home_.path() / "browser";
  fs::copy_file("/bin/sh", browser);
  Open({}, [&](Driver& user) {
    user.Choose(kBrowserMenu, "Other...");
    user.ChooseFile(browser);
    user.WaitForIdle();
    fs::permissions(browser, fs::perms::owner_read);
    user.Click(kPreviewButton);
    user.WaitForDialog("'browser' can't open the page: it is not a program that can be started.");
    user.Click("OK");
  });
}

TEST_F(Output, BrowsersAreListedChosenAndRemoved) {
  const ScopedVariable temporary("TMPDIR", home_.path());
  const auto program = [&](const char* name) { return (home_.path() / name).string(); };
  for (const char* name : {"one", "two", "three"}) fs::create_symlink("/bin/sh", program(name));
  Open({}, [&](Driver& user) {
    user.Choose(kBrowserMenu, "Other...");
    user.ChooseFile(document_);
    user.WaitForDialog("'layout.json' is not a program that can be started.");
    user.Click("OK");
    for (const char* name : {"one", "two", "three"}) {
      user.Choose(kBrowserMenu, "Other...");
      user.ChooseFile(name);  // it opens in the folder of the choice before
    }
    user.Choose(kBrowserMenu, "one");
    EXPECT_THAT(user.GetOpenedURLs().back(), StartsWith(program("one") + " file:///"));
  });
  Open({}, [&](Driver& user) {
    EXPECT_EQ(user.Read(kPreviewButton).tip, "Preview In 'three'");
    user.Choose(kBrowserMenu, "Edit List...");
    EXPECT_THAT(CheckDialog(user), IsEmpty());
    user.Click("one");
    user.Click("Set As Default");
    EXPECT_THAT(user.Read(100).entries, testing::Contains("one (default)"));
    user.Click("one (default)");
    user.Hold("Ctrl");
    user.Click("three");
    user.Hold("");
    user.Click("Remove");
    EXPECT_THAT(user.Read(100).entries, ElementsAre("two (default)"));
    user.Click("OK");
    user.Click(kPreviewButton);
    EXPECT_THAT(user.GetOpenedURLs().back(), StartsWith(program("two")));
  });
}

TEST_F(Output, InstalledBrowsersAreFoundOnce) {
  const fs::path entries = home_.path() / "system/applications", browser = home_.path() / "surf";
  const ScopedVariable installed("XDG_DATA_DIRS", entries.parent_path());
  fs::create_directories(entries);
  fs::create_symlink("/bin/sh", browser);
  std::ofstream(entries / "surf.desktop") << "[Desktop Entry]\nMimeType=x-scheme-handler/http\nExec=" << browser;
  Open({}, [&](Driver& user) {
    user.Choose(kBrowserMenu, "Edit List...");
    for (int times = 0; times < 2; ++times) user.Click("Find All");
    EXPECT_THAT(user.Read(100).entries, ElementsAre("surf (default)"));
    user.Click("OK");
    EXPECT_EQ(user.Read(kPreviewButton).tip, "Preview In 'surf'");
  });
}

}  // namespace

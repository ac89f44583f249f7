// An animation that plays, as a person sees it.
#include <gtest/gtest.h>

#include <chrono>
#include <fstream>
#include <set>

#include "tests/window/program_driver.h"
#include "ui/context/item_ids.h"

namespace {

using namespace ItemID;
using Pixels = std::vector<uint32_t>;

class Playing : public testing::Test {
 protected:
  Playing() { home_.CopySample("boat.json"); }

  void Open(const std::string& document, const char* format, const std::function<void(Driver&)>& steps) {
    const ProgramResult result = home_.RunWindow({home_.path() / document, "--format", format}, [&](Driver& user) {
      user.WaitForIdle();
      user.Resize(1068, 680);
      steps(user);
    });
    EXPECT_EQ(result.status, 0) << result.err;
  }

  static size_t ReadFrame(Driver& user) { return std::stoul(user.Read(kFrameCounter).text); }

  // The picture of each frame, from the first one on.
  static std::vector<Pixels> StepThrough(Driver& user, const char* pane) {
    while (ReadFrame(user) != 1) user.Click(kNextFrame);
    std::vector<Pixels> frames;
    do {
      frames.push_back(user.Grab(pane).pixels);
      user.Click(kNextFrame);
    } while (ReadFrame(user) != 1);
    return frames;
  }

  // Until each of the frames was seen. Nothing else may be.
  static void Watch(Driver& user, const char* pane, const std::vector<Pixels>& frames) {
    const std::set<Pixels> expected(frames.begin(), frames.end());
    ASSERT_EQ(expected.size(), frames.size());
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(60);
    std::set<Pixels> seen;
    while (seen.size() < expected.size()) {
      ASSERT_LT(std::chrono::steady_clock::now(), end) << pane << " has shown " << seen.size() << " frames";
      const Pixels shown = user.Grab(pane).pixels;
      ASSERT_TRUE(expected.contains(shown)) << pane;
      seen.insert(shown);
    }
  }

  TemporaryHome home_;
};

TEST_F(Playing, ShowsEveryFrameInEveryView) {
  const struct {
    const char* tab;
    std::vector<const char*> panes;
    const char* key = nullptr;
  } cases[] = {{"Optimized", {"Preview 1"}},
               {"Optimized", {"Preview 1"}, "Ctrl+="},
               {"Original", {"Preview 1"}},
               {"4-Up", {"Preview 1", "Preview 2", "Preview 4"}}};
  Open("boat.json", "gif", [&](Driver& user) {
    for (const auto& row : cases) {
      SCOPED_TRACE(row.tab);
      user.Click(row.tab);
      if (row.key) user.Key(row.key);
      std::vector<std::vector<Pixels>> frames;
      for (const char* pane : row.panes) frames.push_back(StepThrough(user, pane));
      user.Click(kPlay);
      for (size_t i = 0; i < frames.size(); ++i) Watch(user, row.panes[i], frames[i]);
      user.Click(kPlay);
      EXPECT_TRUE(user.Grab(row.panes[0]).pixels == frames[0].at(ReadFrame(user) - 1));
    }
  });
}

TEST_F(Playing, GoesOnWithOtherSettings) {
  Open("boat.json", "gif", [&](Driver& user) {
    user.Enter(kColors, "4");
    const std::vector<Pixels> frames = StepThrough(user, "Preview 1");
    user.Enter(kColors, "64");
    user.Click(kPlay);
    user.Enter(kColors, "4");
    Watch(user, "Preview 1", frames);
  });
}

TEST_F(Playing, ChangesNoFrameThatWasChosenNorDoesAnotherSize) {
  Open("boat.json", "gif", [](Driver& user) {
    user.Click(kLastFrame);
    const size_t last = ReadFrame(user);
    user.Click("Image Size");
    user.Enter("Percent", "50");
    user.Click("Apply");
    user.WaitForIdle();
    EXPECT_EQ(ReadFrame(user), last);
    const Pixels shown = user.Grab("Preview 1").pixels;
    const std::function<void()> ends[] = {[&] { user.Choose(kFormat, "JPEG"), user.Choose(kFormat, "GIF"); },
                                          [&] { user.Click("Save"), user.Key("Esc"); }};
    for (const auto& end : ends) {
      user.Click(kPlay);
      user.WaitForDialog("3 of 12");
      end();
      user.WaitForIdle();
      EXPECT_EQ(ReadFrame(user), last);
      EXPECT_TRUE(user.Grab("Preview 1").pixels == shown);
    }
  });
}

TEST_F(Playing, RestsForOtherFormatsAndSaysWhy) {
  Open("boat.json", "gif", [](Driver& user) {
    const std::string usual = user.Read(kPlay).tip;
    user.Choose(kFormat, "PNG-8");
    EXPECT_FALSE(user.Read(kPlay).enabled);
    EXPECT_NE(user.Read(kPlay).tip.find("GIF"), std::string::npos);
    user.Choose(kFormat, "GIF");
    EXPECT_EQ(user.Read(kPlay).tip, usual);
  });
}

// Only the selected slices are GIFs.
TEST_F(Playing, IsPossibleInSlicesOfAnotherSize) {
  const std::string document = home_.path() / "sliced.json";
  std::ofstream(document) << R"({"frames": [{"file": "boat/frame-01.png"}, {"file": "boat/frame-06.png"}],
      "slices": [{"left": 0, "top": 0, "width": 80, "height": 160}, {"left": 80, "top": 0, "width": 80, "height": 160}]})";
  Open("sliced.json", "jpeg", [&](Driver& user) {
    user.Key("K");
    user.Key("Ctrl+A");
    user.Choose(kFormat, "GIF");
    user.Click("Image Size");
    user.Enter(kPercent, "50");
    user.Click(kApplySize);
    const std::vector<Pixels> frames = StepThrough(user, "Preview 1");
    user.Click(kPlay);
    Watch(user, "Preview 1", frames);
  });
}

}  // namespace

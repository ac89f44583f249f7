// The program on a Wayland compositor, whose pictures of its screen tell what a person would see.
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/prctl.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <fstream>
#include <thread>

#include "tests/formats/decoded_picture.h"
#include "tests/window/program_driver.h"

namespace {

constexpr std::chrono::seconds kPatience{30};  // only a fault waits so long

DecodedPicture ReadPng(const std::filesystem::path& path) {
  std::ifstream file(path, std::ios::binary);
  return DecodePng(std::vector<uint8_t>(std::istreambuf_iterator<char>(file), {}));
}

// It ends with this process, and not before: Qt ends any program whose compositor goes.
class Compositor {
 public:
  explicit Compositor(const std::filesystem::path& folder)
      : folder_(folder / "wayland"), runtime_("XDG_RUNTIME_DIR", folder_), pictures_("XDG_PICTURES_DIR", folder_) {
    std::filesystem::create_directory(folder_);
    std::filesystem::permissions(folder_, std::filesystem::perms::owner_all);  // or it isn't taken
    if (fork() == 0) {
      prctl(PR_SET_PDEATHSIG, SIGTERM);
      execlp("weston", "weston", "--no-config", "--debug", "--backend=headless-backend.so", "--use-pixman",
             "--width=1280", "--height=720", "--socket=screen", "--log=/dev/null", nullptr);
      _exit(127);
    }
    EXPECT_TRUE(Await([&] { return std::filesystem::exists(folder_ / "screen"); }));
  }

  bool ComesToShow(uint32_t color) const {
    return Await([&] {
      const DecodedPicture screen = TakePicture();
      return std::ranges::any_of(screen.pixels,
                                 [&](const auto& pixel) { return (pixel.ToNumber() & 0xFFFFFF) == color; });
    });
  }

 private:
  static bool Await(const std::function<bool()>& condition) {
    const auto end = std::chrono::steady_clock::now() + kPatience;
    while (!condition()) {
      if (std::chrono::steady_clock::now() > end) return false;
      std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    return true;
  }

  DecodedPicture TakePicture() const {
    EXPECT_EQ(std::system("rm -f \"$XDG_PICTURES_DIR\"/*.png; WAYLAND_DISPLAY=screen weston-screenshooter"), 0);
    for (const auto& entry : std::filesystem::directory_iterator(folder_)) {
      if (entry.path().extension() != ".png") continue;
      return ReadPng(entry.path());
    }
    return {};
  }

  const std::filesystem::path folder_;
  const ScopedVariable runtime_, pictures_;
};

TEST(Wayland, TheWindowFitsItsScreenScrollsAndCanBeMaximisedAndAMinimisedDialogComesBack) {
  const std::filesystem::path folder = testing::TempDir() + "trimwell-wayland-" + std::to_string(getpid());
  std::filesystem::create_directory(folder);
  {
    const Compositor compositor(folder);
    const ScopedVariable platform("QT_QPA_PLATFORM", "wayland"), display("WAYLAND_DISPLAY", "screen");
    const TemporaryHome home;
    const ProgramResult result = home.RunWindow({home.CopySample("badge.png"), "--format", "jpeg"}, [&](Driver& user) {
      constexpr int32_t kBelowPanelAndTitle = 720 - 32 - 30;
      EXPECT_LE(user.Read("Pocketlab...").bounds.bottom, kBelowPanelAndTitle);  // in the lowest row
      user.Resize(100, 100);
      user.Click("Progressive");  // it scrolls there
      EXPECT_EQ(user.Read("Progressive").value, 1);
      user.Screenshot(folder / "window.png");
      EXPECT_EQ(ReadPng(folder / "window.png").width, 100);
      constexpr uint32_t kOnlyInDialog = 0x00FF00;  // one of its basic colours
      user.Maximize();                              // a window of another size than the screen's would end the program
      user.Click("Eyedropper Color");
      user.Maximize();
      user.Click("Basic colors", KVXPoint{182, 34});
      user.Minimize();
      EXPECT_TRUE(compositor.ComesToShow(kOnlyInDialog));
      user.Click("OK");
      EXPECT_EQ(user.Grab("Eyedropper Color").At(14, 14), kOnlyInDialog);
      user.Click("Done");
    });
    EXPECT_EQ(result.status, 0) << result.err;
  }
  std::filesystem::remove_all(folder);
}

}  // namespace

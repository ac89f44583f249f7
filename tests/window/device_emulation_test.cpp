// The button that hands the picture to the device emulator, in the running program.
#include <gmock/gmock.h>

#include "host/file_bytes.h"
#include "tests/formats/decoded_picture.h"
#include "tests/messaging/device_peer.h"
#include "tests/window/driver/dialog_check.h"
#include "tests/window/program_driver.h"

namespace {

namespace fs = std::filesystem;
using testing::IsEmpty;

constexpr char kButton[] = "Pocketlab...";

class DeviceEmulator : public testing::Test {
 protected:
  void Open(const fs::path& document, const std::function<void(Driver&)>& steps) {
    const ProgramResult result =
        home_.RunWindow({document, "--format", "gif", "--out", home_.path()}, [&](Driver& user) {
          user.WaitForIdle();
          steps(user);
          user.Click("Done");
        });
    EXPECT_EQ(result.status, 0) << result.err;
  }

  static bool IsListening() {
    std::ifstream sockets("/proc/self/net/unix");
    for (std::string line; std::getline(sockets, line);) {
      if (line.find("@orvane/") == line.npos) continue;
      const size_t end = line.rfind(' ');
      const size_t start = line.rfind(' ', end - 1) + 1;
      for (const auto& file : fs::directory_iterator("/proc/self/fd")) {
        std::error_code closed;
        if (read_symlink(file, closed) == "socket:[" + line.substr(start, end - start) + ']') return true;
      }
    }
    return false;
  }

  TemporaryHome home_;
  const fs::path data_ = home_.path() / ".local/share";
  const ScopedVariable temporary_{"TMPDIR", home_.path()};
  const ScopedVariable system_data_{"XDG_DATA_DIRS", home_.path() / "system"};
  DevicePeer peer_{home_.path()};
};

TEST_F(DeviceEmulator, IsStartedOnceAndGetsFilesThatDecode) {
  const fs::path document = home_.path() / "my badge.png";
  fs::rename(home_.CopySample("badge.png"), document);
  DevicePeer::Install(data_);
  for (const size_t scripts : {2, 3}) {  // the first is the launch message
    Open(document, [&](Driver& user) {
      EXPECT_TRUE(IsListening());
      user.Click(kButton);
      EXPECT_TRUE(Eventually([&] { return peer_.GetScripts().size() == scripts; }));
    });
    EXPECT_FALSE(IsListening());
    const std::string script = peer_.GetScripts().at(scripts - 1);
    ASSERT_THAT(script, testing::MatchesRegex(R"(app\.emulate\('/.*\.tmp/my badge\.gif'\); )"));
    const std::string file = script.substr(script.find('/'), script.rfind('\'') - script.find('/'));
    EXPECT_EQ(DecodeGif(ReadFile(file)).frames.at(0).width, DecodePng(ReadFile(document)).width);
  }
  EXPECT_EQ(peer_.GetStarts().size(), 1u);
}

TEST_F(DeviceEmulator, SaysWhyItShowsNothing) {
  const auto expect_alert = [&](const char* sample, const std::string& text) {
    Open(home_.CopySample(sample), [&](Driver& user) {
      user.Click(kButton);
      user.WaitForDialog(text);
      EXPECT_THAT(CheckDialog(user), IsEmpty());
      user.Click("OK");
    });
  };
  expect_alert("badge.png", "is damaged. Please reinstall or repair.");
  DevicePeer::Install(data_, "/missing");
  expect_alert("badge.png", "is damaged. Please reinstall or repair.");
  DevicePeer::Install(data_);
  expect_alert("layout.json", "Artwork with slices cannot be emulated in Pocketlab.");
  {
    const ScopedVariable elsewhere("TMPDIR", "/proc");  // where nothing can be made
    expect_alert("badge.png", "Could not complete this operation. The file was not found. (/proc/Trimwell-" +
                                  std::to_string(getuid()) + "/)");
  }
  EXPECT_THAT(peer_.GetStarts(), IsEmpty());
}

TEST_F(DeviceEmulator, IsNothingToAReplay) {
  ASSERT_EQ(home_.Run({home_.CopySample("badge.png"), "--format", "gif", "--out", home_.path()}).status, 0);
  EXPECT_FALSE(fs::exists(data_ / "Orvane"));  // the first thing that messaging makes
}

}  // namespace

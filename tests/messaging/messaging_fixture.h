/*
 * Gives each messaging test a private world: a temporary root, environment variables that point
 * into it, and a clock that can be stopped. A test first puts its files in place, then calls
 * Start, which opens the main endpoint with a recorder as its handler. Messages go out through
 * that endpoint, and pumping brings the answers to the recorder, whose notes the test compares.
 */
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <atomic>
#include <filesystem>
#include <fstream>
#include <string>
#include <vector>

#include "messaging/endpoints/endpoint.h"
#include "messaging/messaging.h"
#include "messaging/shared_files.h"
#include "platform/clock.h"
#include "tests/messaging/device_peer.h"
#include "tests/scoped_variable.h"

namespace Tanager {

inline constexpr char kOwn[] = "trimwellvd-01";
inline constexpr char kPeer[] = "pocketlab-1.0";

using Texts = std::vector<std::string>;

// Notes each message as its kind and body: "result:text", "error 53:text".
class Recorder : public MsgHandler {
 public:
  using MsgHandler::MsgHandler;

  int32_t Handle(MessageKind kind, Message& message, std::string& reply) override {
    // The kind is the index, so the order must follow the values of MessageKind. The first entry
    // notes a kind without a name here by the message's type.
    const std::string names[] = {
        message.type, "request", "received", "result", "error " + message.GetHeader("Error-Code"),
        "timeout",    "log",     "idle"};
    seen.push_back(names[int(kind)] + ':' + message.body);
    // The note is already taken, so a test sees the message even when its handler throws.
    if (message.body == "throw" && kind == MessageKind::kRequest) throw 0;
    reply = "done";
    return message.body == "fail" ? 7 : 0;
  }

  Texts seen;
};

inline Message MakeScript(std::string target, std::string body, std::string answers = {}) {
  Message message;
  message.target = std::move(target);
  message.body = std::move(body);
  message.response_request = std::move(answers);
  return message;
}

// A user of its own: private data folders, and so private sockets.
class MessagingTest : public testing::Test {
 protected:
  ~MessagingTest() override {
    // The endpoint goes before the messaging it uses, and the folder last. The variables are
    // members, so they still point into the root during all of this.
    main_.reset();
    Terminate();
    SetMessageClock(platform::UnixNanoseconds, platform::SteadyNanoseconds);
    std::filesystem::remove_all(root_);
  }

  static void StopClockAt(int64_t seconds) {
    // Static, so the clock needs no capture and a later call moves the time of a clock already
    // set; atomic, as other threads may read it.
    static std::atomic<int64_t> now;
    now = seconds;
    const auto clock = [] { return now * 1'000'000'000; };
    SetMessageClock(clock, clock);
  }

  static void Put(const Path& file, const std::string& text = {}) {
    std::filesystem::create_directories(file.parent_path());
    std::ofstream(file) << text;
  }

  // Its arguments, folder and open files come to stand in the file beside it.
  static void PutScript(const Path& file) {
    // The output gets its final name only when complete, so whoever waits for that name never
    // reads half of it.
    Put(file,
        "#!/bin/bash\n{ printf '[%s]' \"$@\"; echo; pwd; ls /proc/self/fd; } > \"$0.part\"\nmv \"$0.part\" "
        "\"$0.out\"\n");
    permissions(file, std::filesystem::perms::owner_all);
  }

  static std::string AwaitOutputOf(const Path& script) {
    Eventually([&] { return FileExists(script.native() + ".out"); });
    return ReadTextFile(script.native() + ".out").value_or("");
  }

  // Not part of the construction, so that a test can set files, variables and the clock first.
  void Start() {
    ASSERT_TRUE(Initialize(kOwn));
    main_.emplace(kOwn, recorder_, Hubline::Role::kMain);
  }

  bool Send(Message message, const SendOptions& options = {}) { return (*main_)->Send(message, options); }

  bool PumpUntil(const std::function<bool()>& condition) {
    return Eventually([&] {
      Pump();
      return condition();
    });
  }

  const Texts& AwaitMessages(size_t count) {
    // The list is returned even if the wait gives up, so the caller has to compare it.
    PumpUntil([&] { return recorder_->seen.size() >= count; });
    return recorder_->seen;
  }

  static Path MakeRoot() {
    // Not const, as mkdtemp writes the real name over the six X.
    std::string name = std::filesystem::temp_directory_path() / "messaging-XXXXXX";
    return mkdtemp(name.data());
  }

  // Stays first: the members below are initialized from it.
  const Path root_ = MakeRoot();
  const Path products_ = root_ / "user/Orvane/Products";
  const ScopedVariable data_home_{"XDG_DATA_HOME", root_ / "user"};
  const ScopedVariable data_dirs_{"XDG_DATA_DIRS", root_ / "system"};
  const ScopedVariable language_{"LC_ALL", "C"};
  const std::shared_ptr<Recorder> recorder_ = std::make_shared<Recorder>();
  std::optional<StEndpoint> main_;
};

}  // namespace Tanager

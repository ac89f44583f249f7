/*
 * Tests a broadcaster and its listeners through recorders that append a character to one shared
 * log, so an expected string tells both who heard a message and in what order. A recorder can run
 * a reaction after logging, which lets a test change the list, destroy the broadcaster or throw in
 * the middle of a broadcast. The fixture adds a, b and c, while d stands by.
 */
#include "framework/core/listener.h"

#include <gtest/gtest.h>

#include <functional>
#include <memory>
#include <stdexcept>
#include <string>

#include "foundation/text/atom.h"
#include "foundation/text/four_char_code.h"

namespace {

constexpr MessageId kHello{FourCC("helo")};

// Writes its name into a shared log when it hears kHello, then does what the test wants.
class Recorder : public SListener {
 public:
  Recorder(char name, std::string& log) : name_(name), log_(log) {}
  void ListenToMessage(MessageId message, void* parameter) override {
    log_ += message == kHello ? name_ : '!';
    heard_from = parameter;
    if (reaction) reaction();
  }

  std::function<void()> reaction;
  void* heard_from = nullptr;

 private:
  char name_;
  std::string& log_;
};

class ListenerTest : public testing::Test {
 protected:
  ListenerTest() {
    for (Recorder* listener : {&a, &b, &c}) broadcaster->AddListener(listener);
  }

  std::string log;
  // The recorders are declared later and so are destroyed first, while the broadcaster that they
  // detach from and the log still live.
  std::unique_ptr<SBroadcaster> broadcaster = std::make_unique<SBroadcaster>();
  Recorder a{'a', log}, b{'b', log}, c{'c', log}, d{'d', log};
};

TEST_F(ListenerTest, ListenersMayChangeTheListWhileAMessageIsOnItsWay) {
  // Changes count for the message under way: c, removed by b before its turn, is skipped ("ab"),
  // and d, added by b, still hears it ("abcd"). Removing a comes too late for the first message.
  const struct {
    const char* what;
    std::function<void()> reaction_of_b;
    const char* first_broadcast;
    const char* second_broadcast;
  } cases[] = {
      {"removes itself", [&] { broadcaster->RemoveListener(&b); }, "abc", "ac"},
      {"removes the next", [&] { broadcaster->RemoveListener(&c); }, "ab", "ab"},
      {"removes the previous", [&] { broadcaster->RemoveListener(&a); }, "abc", "bc"},
      {"adds one", [&] { broadcaster->AddListener(&d); }, "abcd", "abcd"},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.what);
    // Each case leaves a different list behind. Removing all four, present or not, and adding
    // three again restores the order a, b, c.
    for (Recorder* listener : {&a, &b, &c, &d}) broadcaster->RemoveListener(listener);
    for (Recorder* listener : {&a, &b, &c}) broadcaster->AddListener(listener);
    b.reaction = test.reaction_of_b;
    log.clear();
    broadcaster->BroadcastMessage(kHello);
    EXPECT_EQ(log, test.first_broadcast);
    b.reaction = nullptr;
    log.clear();
    broadcaster->BroadcastMessage(kHello);
    EXPECT_EQ(log, test.second_broadcast);
  }
}

TEST_F(ListenerTest, AListenerMayDestroyTheBroadcaster) {
  b.reaction = [&] {
    b.reaction = nullptr;
    broadcaster.reset();
  };
  broadcaster->BroadcastMessage(kHello);
  EXPECT_EQ(log, "ab!!!");  // all hear of the end; the first message then goes no further
  EXPECT_EQ(c.CountBroadcasters(), 0u);
}

TEST_F(ListenerTest, AFailureEndsABroadcastUnlessItIsToBeDropped) {
  b.reaction = [] { throw std::runtime_error("b"); };
  EXPECT_THROW(broadcaster->BroadcastMessage(kHello), std::runtime_error);
  EXPECT_EQ(log, "ab");
  log.clear();
  // b still throws here, but the failure is swallowed and c gets its turn.
  broadcaster->BroadcastMessageNoThrow(kHello);
  EXPECT_EQ(log, "abc");
}

TEST_F(ListenerTest, ScopesSilenceEitherSide) {
  {
    StStopBroadcasting silent(*broadcaster);
    broadcaster->BroadcastMessage(kHello);
  }
  {
    StChangeListening deaf(b, false);
    broadcaster->BroadcastMessage(kHello);
  }
  broadcaster->BroadcastMessage(kHello);
  // Three broadcasts: the first is heard by nobody, the second by a and c while b is deaf, the
  // third by all three.
  EXPECT_EQ(log, "acabc");
}

TEST_F(ListenerTest, WhoeverIsDestroyedFirstDetachesItself) {
  SBroadcaster other;
  {
    Recorder brief('x', log);
    broadcaster->AddListener(&brief);
    // Adding the same listener again changes nothing: it counts two broadcasters, not three.
    broadcaster->AddListener(&brief);
    other.AddListener(&brief);
    EXPECT_EQ(brief.CountBroadcasters(), 2u);
  }
  EXPECT_EQ(broadcaster->CountListeners(), 3u);
  EXPECT_EQ(other.CountListeners(), 0u);
}

TEST(MessageIdTest, EqualNamesGiveEqualMessages) {
  EXPECT_EQ(MessageFromString("Change Message"), MessageFromString(std::string("Change ") + "Message"));
  EXPECT_NE(MessageFromString("Change Message"), MessageFromString("Intermediate Change Message"));
  // A message made from a name differs from the bare number of the name's atom, so one can't stand
  // in for the other.
  EXPECT_NE(MessageFromString("Change Message"), MessageId(Atom("Change Message").GetId()));
}

}  // namespace

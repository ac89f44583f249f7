#include <sys/socket.h>
#include <sys/un.h>
#include <sys/wait.h>

#include "messaging/identity.h"
#include "messaging/inter_app_stream.h"
#include "tests/messaging/messaging_fixture.h"

namespace Tanager {
namespace {

using Transport = MessagingTest;
using Prefix = InterAppStream::Prefix;
using platform::MessageSocket;

// Runs `work` in another process, and answers what it does.
bool InAnotherProcess(const std::function<bool()>& work) {
  fflush(nullptr);
  const pid_t child = fork();
  if (child == 0) _exit(work() ? 0 : 1);
  int status = -1;
  waitpid(child, &status, 0);
  return status == 0;
}

TEST_F(Transport, ATakenNameGivesEightInstances) {
  std::vector<std::unique_ptr<InterAppStream>> streams;
  while (auto stream = InterAppStream::OpenInstance("a-1")) streams.push_back(std::move(stream));
  ASSERT_EQ(streams.size(), 9u);
  EXPECT_EQ(streams[0]->GetName() + ' ' + streams[8]->GetName(), "a-1 a_8-1");
  EXPECT_TRUE(InAnotherProcess([] { return !InterAppStream("a-1").IsOpen(); }));
}

TEST_F(Transport, ABurstWaitsWholeAndInOrderAfterItsSenderHasGone) {
  InterAppStream receiver("a");
  const auto text_of = [](int number) {
    return std::to_string(number) + std::string(number == 5 ? 300'000 : number == 7 ? 20'000'000 : 1, ' ');
  };
  ASSERT_TRUE(InAnotherProcess([&] {
    for (int number = 0; number < 1000; ++number) {
      if (number % 10 == 0 && !InterAppStream::IsOwned("a", Prefix::kPerUser)) return false;
      if (!InterAppStream::SendTo("a", text_of(number), Prefix::kPerUser)) return false;
    }
    return true;
  }));
  for (int number = 0; number < 1000; ++number) {
    ASSERT_TRUE(receiver.Read());
    ASSERT_EQ(receiver.TakeBuffer(), text_of(number));
  }
  EXPECT_FALSE(receiver.HasMessage());
}

TEST_F(Transport, ACompanionIsReachedOnlyByTheFallback) {
  InterAppStream companion("b#@qv2>main");
  const InterAppStream sender("a");
  EXPECT_FALSE(sender.Send("b", "lost"));
  EXPECT_TRUE(sender.SendWithFallback("b", "found"));
  EXPECT_TRUE(companion.Read());
  EXPECT_EQ(companion.TakeBuffer(), "found");
}

TEST_F(Transport, AnotherUserIsRefusedAtBothEnds) {
  if (geteuid() != 0) GTEST_SKIP() << "only root can become another user";
  const std::string name = MakeRandomID();
  std::optional<MessageSocket> socket = MessageSocket::Open(name);
  EXPECT_TRUE(InAnotherProcess([&] {
    if (setuid(12345) != 0 || MessageSocket::IsOwned(name) || MessageSocket::SendTo(name, "polite")) return false;
    sockaddr_un address{.sun_family = AF_UNIX, .sun_path = {}};
    name.copy(address.sun_path + 1, name.size());
    const int bare = ::socket(AF_UNIX, SOCK_SEQPACKET, 0);
    return connect(bare, reinterpret_cast<sockaddr*>(&address), offsetof(sockaddr_un, sun_path) + 1 + name.size()) ==
               0 &&
           send(bare, "rude", 4, 0) == 4;
  }));
  EXPECT_FALSE(socket->HasMessage());
}

}  // namespace
}  // namespace Tanager

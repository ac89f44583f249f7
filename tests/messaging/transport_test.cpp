/*
 * Checks the sockets below the messages: who may own a name, in what order texts arrive, and what
 * a receiver refuses. A forked process plays the other program or another user, and answers with a
 * single bool, as failures noted there would be lost. Bare sockets send what the library's own
 * sender wouldn't.
 */
#include <fcntl.h>
#include <sys/mman.h>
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
  // Text still buffered at the fork could be printed by both processes.
  fflush(nullptr);
  const pid_t child = fork();
  // Unlike exit, _exit runs no exit handlers of the copied process.
  if (child == 0) _exit(work() ? 0 : 1);
  // Starts as a failure, so a wait that fails doesn't count as success.
  int status = -1;
  waitpid(child, &status, 0);
  return status == 0;
}

// Past our own code, which is always polite.
int ConnectBare(const std::string& name) {
  sockaddr_un address{.sun_family = AF_UNIX, .sun_path = {}};
  // The zero byte in front makes the name abstract, without a file. The length below ends with the
  // name, since zeros behind it would belong to it.
  name.copy(address.sun_path + 1, name.size());
  const int bare = socket(AF_UNIX, SOCK_SEQPACKET, 0);
  const auto size = socklen_t(offsetof(sockaddr_un, sun_path) + 1 + name.size());
  return connect(bare, reinterpret_cast<sockaddr*>(&address), size) == 0 ? bare : -1;
}

TEST_F(Transport, ATakenNameGivesEightInstances) {
  std::vector<std::unique_ptr<InterAppStream>> streams;
  while (auto stream = InterAppStream::OpenInstance("a-1")) streams.push_back(std::move(stream));
  // The plain name and eight instances make nine; the tenth try gives null and ends the loop.
  ASSERT_EQ(streams.size(), 9u);
  EXPECT_EQ(streams[0]->GetName() + ' ' + streams[8]->GetName(), "a-1 a_8-1");
  EXPECT_TRUE(InAnotherProcess([] { return !InterAppStream("a-1").IsOpen(); }));
}

TEST_F(Transport, ABurstWaitsWholeAndInOrderAfterItsSenderHasGone) {
  InterAppStream receiver("a");
  const auto text_of = [](int number) {
    // Numbers 5 and 7 have 300,001 and 20,000,001 characters, the others a few, so the order must
    // hold between small and very large texts.
    return std::to_string(number) + std::string(number == 5 ? 300'000 : number == 7 ? 20'000'000 : 1, ' ');
  };
  // Nobody reads until this process has ended, so sending must not wait for the receiver.
  ASSERT_TRUE(InAnotherProcess([&] {
    for (int number = 0; number < 1000; ++number) {
      // Asking for the owner in between must leave nothing in the queue; a trace of it would upset
      // the comparison below.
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
  // Nobody owns the plain name, and Send doesn't look for the companion.
  EXPECT_FALSE(sender.Send("b", "lost"));
  EXPECT_TRUE(sender.SendWithFallback("b", "found"));
  EXPECT_TRUE(companion.Read());
  EXPECT_EQ(companion.TakeBuffer(), "found");
}

TEST_F(Transport, FilesThatAreNoTextAreClosed) {
  const std::string name = MakeRandomID();
  std::optional<MessageSocket> socket = MessageSocket::Open(name);
  const platform::Descriptor endless(memfd_create("endless", MFD_ALLOW_SEALING));
  // A size of 2^50 bytes takes no memory, as nothing is written. It has to be set before the
  // seals, which forbid any change of size.
  ASSERT_EQ(ftruncate(endless.Get(), off_t{1} << 50), 0);
  ASSERT_EQ(fcntl(endless.Get(), F_ADD_SEALS, F_SEAL_SEAL | F_SEAL_SHRINK | F_SEAL_GROW | F_SEAL_WRITE), 0);
  const auto count_files = [] { return std::ranges::distance(std::filesystem::directory_iterator("/proc/self/fd")); };
  // First two files at once, then a single sealed one of impossible size.
  for (const std::vector<int>& files : {std::vector{0, 0}, {endless.Get()}}) {
    const platform::Descriptor sender(ConnectBare(name));
    // Has room for two descriptors; the packet states only the part in use.
    alignas(cmsghdr) char control[CMSG_SPACE(2 * sizeof(int))] = {};
    char byte = 'F';
    iovec bytes{&byte, 1};
    const size_t size = files.size() * sizeof(int);
    const msghdr packet{nullptr, 0, &bytes, 1, control, CMSG_SPACE(size), 0};
    *CMSG_FIRSTHDR(&packet) = {.cmsg_len = CMSG_LEN(size), .cmsg_level = SOL_SOCKET, .cmsg_type = SCM_RIGHTS};
    memcpy(CMSG_DATA(CMSG_FIRSTHDR(&packet)), files.data(), size);
    ASSERT_EQ(sendmsg(sender.Get(), &packet, 0), 1);
    // Descriptors under way aren't in the table yet. An equal count after the reading means that
    // those received were closed again.
    const auto before = count_files();
    EXPECT_FALSE(socket->HasMessage());
    EXPECT_EQ(count_files(), before);
  }
}

TEST_F(Transport, AnotherUserIsRefusedAtBothEnds) {
  if (geteuid() != 0) GTEST_SKIP() << "only root can become another user";
  const std::string name = MakeRandomID();
  std::optional<MessageSocket> socket = MessageSocket::Open(name);
  EXPECT_TRUE(InAnotherProcess([&] {
    // The change of user stays in the child. Though the name is taken, the library there must
    // neither see an owner nor send.
    if (setuid(12345) != 0 || MessageSocket::IsOwned(name) || MessageSocket::SendTo(name, "polite")) return false;
    // The bare send succeeds, so it is the receiver that has to drop these four bytes.
    return send(ConnectBare(name), "rude", 4, 0) == 4;
  }));
  EXPECT_FALSE(socket->HasMessage());
}

}  // namespace
}  // namespace Tanager

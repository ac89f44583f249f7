// One connection carries one text. A datagram socket would keep only a dozen waiting; a listener keeps thousands of
// connections, each with its text, also after the sender has gone.
#include "platform/programs/message_socket.h"

#include <poll.h>
#include <sys/socket.h>
#include <sys/un.h>

#include <algorithm>
#include <cerrno>
#include <climits>
#include <cstddef>

#include "platform/programs/large_text.h"

namespace platform {
namespace {

constexpr size_t kMostSilentConnections = 64;

Descriptor MakeSocket() { return Descriptor(socket(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC | SOCK_NONBLOCK, 0)); }

// Binds or connects. The zero in front of the name puts it into the abstract name space, where no file stays behind.
bool UseName(decltype(&connect) call, const Descriptor& socket, std::string_view name) {
  sockaddr_un address{};
  address.sun_family = AF_UNIX;
  if (name.size() >= sizeof address.sun_path) {
    errno = ENAMETOOLONG;
    return false;
  }
  name.copy(address.sun_path + 1, name.size());
  const auto size = socklen_t(offsetof(sockaddr_un, sun_path) + 1 + name.size());
  return call(socket.Get(), reinterpret_cast<const sockaddr*>(&address), size) == 0;
}

// Abstract names have no permissions, so each end looks at the other.
bool LeadsToOwnUser(const Descriptor& connection) {
  ucred peer{};
  socklen_t size = sizeof peer;
  return getsockopt(connection.Get(), SOL_SOCKET, SO_PEERCRED, &peer, &size) == 0 && peer.uid == geteuid();
}

void MakeRoomFor(const Descriptor& connection, size_t text_size) {
  constexpr size_t kAlwaysFits = 1 << 15;
  if (text_size <= kAlwaysFits) return;
  const int room = int(std::min<size_t>(text_size, INT_MAX));  // the system doubles it, up to its limit
  setsockopt(connection.Get(), SOL_SOCKET, SO_SNDBUF, &room, sizeof room);
}

// The size of the waiting text; 0 when there is none and the sender has gone. The system looks for a text and then for
// the end: if both come in between, only a second look finds the text.
ssize_t PeekAtSize(const Descriptor& connection) {
  const auto look = [&] { return recv(connection.Get(), nullptr, 0, MSG_PEEK | MSG_TRUNC); };
  const ssize_t size = look();
  return size == 0 ? look() : size;
}

}  // namespace

std::optional<MessageSocket> MessageSocket::Open(std::string_view name) {
  Descriptor listener = MakeSocket();
  if (!UseName(bind, listener, name) || listen(listener.Get(), SOMAXCONN) != 0) return {};
  return MessageSocket(std::move(listener));
}

bool MessageSocket::IsOwned(std::string_view name) {
  const Descriptor connection = MakeSocket();
  return UseName(connect, connection, name) ? LeadsToOwnUser(connection) : errno == EAGAIN;  // or its queue is full
}

bool MessageSocket::SendTo(std::string_view name, std::string_view text) {
  const Descriptor connection = MakeSocket();
  if (!UseName(connect, connection, name) || !LeadsToOwnUser(connection)) return false;
  MakeRoomFor(connection, text.size());
  const ssize_t sent = send(connection.Get(), text.data(), text.size(), MSG_NOSIGNAL);
  const bool is_too_long = sent < 0 && (errno == EMSGSIZE || errno == ENOBUFS);
  return is_too_long ? SendLargeText(connection, text) : sent == ssize_t(text.size());
}

// The older connections are asked again after each new one, so that no text overtakes one of the same sender.
bool MessageSocket::HasMessage() {
  while (!next_ && !ReadOldest()) {
    if (!AcceptOne()) return false;
  }
  return true;
}

bool MessageSocket::WaitForMessage(int milliseconds) {
  if (HasMessage()) return true;
  std::vector<pollfd> waits = {{listener_.Get(), POLLIN, 0}};
  for (const Descriptor& connection : connections_) waits.push_back({connection.Get(), POLLIN, 0});
  return poll(waits.data(), waits.size(), milliseconds) > 0 && HasMessage();
}

std::optional<std::string> MessageSocket::Receive() {
  HasMessage();
  return std::exchange(next_, std::nullopt);
}

// A connection that ends without a text only asked whether we are there.
bool MessageSocket::ReadOldest() {
  for (auto connection = connections_.begin(); connection != connections_.end() && !next_;) {
    const ssize_t size = PeekAtSize(*connection);
    if (size < 0 && errno == EAGAIN) {
      ++connection;
      continue;
    }
    if (size > 0) next_ = ReceiveText(*connection, size_t(size));
    connection = connections_.erase(connection);
  }
  return next_.has_value();
}

bool MessageSocket::AcceptOne() {
  Descriptor connection(accept4(listener_.Get(), nullptr, nullptr, SOCK_CLOEXEC | SOCK_NONBLOCK));
  if (!connection) return false;
  if (!LeadsToOwnUser(connection)) return true;
  if (connections_.size() == kMostSilentConnections) connections_.erase(connections_.begin());
  connections_.push_back(std::move(connection));
  return true;
}

}  // namespace platform

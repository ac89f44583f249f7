#include "platform/programs/large_text.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>

namespace platform {
namespace {

constexpr size_t kLongestText = 1 << 30;  // a file in memory can claim any size
constexpr int kFinalSeals = F_SEAL_SEAL | F_SEAL_SHRINK | F_SEAL_GROW | F_SEAL_WRITE;

// Some systems allow only files that can't be executed, and older ones don't know the difference.
Descriptor MakeMemoryFile() {
  constexpr unsigned kNotExecutable = 8;
  constexpr unsigned kOptions = MFD_CLOEXEC | MFD_ALLOW_SEALING;
  const int file = memfd_create("message", kOptions | kNotExecutable);
  return Descriptor(file < 0 && errno == EINVAL ? memfd_create("message", kOptions) : file);
}

Descriptor WriteMemoryFile(std::string_view text) {
  Descriptor file = MakeMemoryFile();
  while (file && !text.empty()) {
    const ssize_t size = write(file.Get(), text.data(), text.size());
    if (size <= 0) return Descriptor();
    text.remove_prefix(size_t(size));
  }
  return fcntl(file.Get(), F_ADD_SEALS, kFinalSeals) == 0 ? std::move(file) : Descriptor();
}

// The seals tell that it is a file in memory, and that its sender can't change it any more.
std::optional<std::string> ReadMemoryFile(const Descriptor& file) {
  const int seals = fcntl(file.Get(), F_GET_SEALS);
  struct stat status;
  if (seals < 0 || (seals & kFinalSeals) != kFinalSeals || fstat(file.Get(), &status) != 0) return {};
  if (size_t(status.st_size) > kLongestText) return {};
  std::string text(size_t(status.st_size), '\0');
  for (size_t done = 0; done < text.size();) {
    const ssize_t size = pread(file.Get(), text.data() + done, text.size() - done, off_t(done));
    if (size <= 0) return {};
    done += size_t(size);
  }
  return text;
}

// A packet with room for one descriptor beside its bytes.
struct Packet {
  Packet(char* start, size_t size) : bytes{start, size} {
    header.msg_iov = &bytes;
    header.msg_iovlen = 1;
    header.msg_control = control;
    header.msg_controllen = CMSG_LEN(sizeof(int));  // without the padding, which would hold a second one
  }

  iovec bytes;
  alignas(cmsghdr) char control[CMSG_SPACE(sizeof(int))] = {};
  msghdr header = {};
};

}  // namespace

bool SendLargeText(const Descriptor& connection, std::string_view text) {
  if (text.size() > kLongestText) return false;
  const Descriptor file = WriteMemoryFile(text);
  if (!file) return false;
  char mark = 'F';  // a packet without a byte would be none
  Packet packet(&mark, 1);
  cmsghdr* const attachment = CMSG_FIRSTHDR(&packet.header);
  attachment->cmsg_len = CMSG_LEN(sizeof(int));
  attachment->cmsg_level = SOL_SOCKET;
  attachment->cmsg_type = SCM_RIGHTS;
  const int number = file.Get();
  memcpy(CMSG_DATA(attachment), &number, sizeof number);
  return sendmsg(connection.Get(), &packet.header, MSG_NOSIGNAL) == 1;
}

std::optional<std::string> ReceiveText(const Descriptor& connection, size_t packet_size) {
  std::string text(packet_size, '\0');
  Packet packet(text.data(), text.size());
  if (recvmsg(connection.Get(), &packet.header, MSG_CMSG_CLOEXEC) != ssize_t(packet_size)) return {};
  const cmsghdr* const attachment = CMSG_FIRSTHDR(&packet.header);
  if (!attachment || attachment->cmsg_type != SCM_RIGHTS) return text;
  int number;
  memcpy(&number, CMSG_DATA(attachment), sizeof number);
  return ReadMemoryFile(Descriptor(number));
}

}  // namespace platform

#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/descriptor.h"

namespace platform {

// A name under which the programs of one user leave texts for its owner. Texts arrive whole, and those of one sender
// in order; other users can neither send nor receive them. The name is free as soon as its owner ends, however that
// happens. It has at most 107 bytes. Only WaitForMessage waits, and the object belongs to one thread at a time.
class MessageSocket {
 public:
  static std::optional<MessageSocket> Open(std::string_view name);  // none while somebody owns the name
  static bool IsOwned(std::string_view name);
  // All or nothing: false when nobody listens, when too many texts wait, and when memory is short.
  static bool SendTo(std::string_view name, std::string_view text);

  bool HasMessage();
  bool WaitForMessage(int milliseconds);  // may answer false sooner
  std::optional<std::string> Receive();

 private:
  explicit MessageSocket(Descriptor listener) : listener_(std::move(listener)) {}

  bool ReadOldest();
  bool AcceptOne();

  Descriptor listener_;
  std::vector<Descriptor> connections_;  // whose text hasn't been read, oldest first
  std::optional<std::string> next_;
};

}  // namespace platform

#pragma once

#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>

#include "platform/programs/message_socket.h"

namespace Tanager {

// Begins the endpoint part of a companion: "x#@qv2>ping" listens for "x#ping" under the legacy prefix, and
// "x#@qv2>main" for "x".
inline constexpr std::string_view kCompanionMark = "@qv2>";

// The name under which one endpoint receives texts, and the way to the others. Any thread may use it.
class InterAppStream {
 public:
  // The two name spaces: older programs don't know the user's identifier.
  enum class Prefix { kPerUser, kLegacy };

  explicit InterAppStream(std::string name, Prefix prefix = Prefix::kPerUser);
  // Where the name is taken and has no instance, the first free one of eight. None when nothing is free.
  static std::unique_ptr<InterAppStream> OpenInstance(const std::string& name);

  // Connects and hangs up: the name is never taken from a program that is about to start.
  static bool IsOwned(std::string_view name, Prefix prefix);
  static bool IsReachable(std::string_view name);  // somebody owns it under either prefix
  static bool SendTo(std::string_view receiver, std::string_view text, Prefix prefix);

  const std::string& GetName() const { return name_; }
  Prefix GetPrefix() const { return prefix_; }
  bool IsOpen() const;  // false when somebody else has the name
  void Close();

  bool Send(std::string_view receiver, std::string_view text) const { return SendTo(receiver, text, prefix_); }
  bool SendWithFallback(std::string_view receiver, std::string_view text) const;  // then under the legacy prefix

  bool HasMessage();
  bool WaitForMessage(int milliseconds);  // other threads wait meanwhile
  bool Read();                            // appends one waiting text to the buffer
  bool IsEmpty() const;
  std::string TakeBuffer();

 private:
  const std::string name_;
  const Prefix prefix_;
  mutable std::mutex mutex_;
  std::optional<platform::MessageSocket> socket_;
  std::string buffer_;
};

}  // namespace Tanager

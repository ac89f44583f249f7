#pragma once

#include <list>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>

#include "messaging/message.h"

namespace Tanager {

inline constexpr int64_t kDefaultTimeout = 600;  // seconds
// "SENDER" or "TARGET": who watches the time-out, where not both do.
inline constexpr char kTimeoutDetector[] = "TIMEOUT_DETECTOR";

// Messages that wait for their handler or their target, oldest first. The sender of one that waits too long is told, if
// it asked for "Timeout". Any thread may use the queue; nothing is sent under its lock.
class MessageQueue {
 public:
  // Under the path, a debugging tool hears what happens here.
  explicit MessageQueue(std::string diagnostics_path = {}) : diagnostics_path_(std::move(diagnostics_path)) {}

  const std::string& GetDiagnosticsPath() const { return diagnostics_path_; }

  bool Add(Message message);  // refuses one without sender or target
  // Passes over messages of the type "Ignore", which are only there to expire: all, or those that answer `serial`.
  std::optional<Message> Next(uint32_t serial = kAnySerial);
  void RemoveTimedOut();
  void RemoveWatch(uint32_t serial);  // messages of the type "Ignore" with that number, without a word to anybody
  void Close();                       // all that still wait expire now

  bool IsEmpty() const;
  bool HasMessageFor(std::string_view target) const;

  // The log messages below "/log", the others elsewhere. Answers how many.
  size_t AppendQueueDiagnostics(const DiagnosticsNode& node) const;

 private:
  void Expire(bool (*is_over)(const Message&));
  void Report(const Message& message, std::string_view event) const;

  const std::string diagnostics_path_;
  mutable std::mutex mutex_;
  std::list<Message> messages_;
};

bool IsTimedOut(const Message& message);

// Sends through the process's main endpoint; answers whether that worked.
bool NotifySenderOfTimeout(const Message& expired, std::string_view answer, const std::string& diagnostics_path);

}  // namespace Tanager

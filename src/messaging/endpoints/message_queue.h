#pragma once

#include <functional>
#include <limits>
#include <list>
#include <map>
#include <memory>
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
// it asked for "Timeout". Those of the type "Ignore" are watches, which are only there to expire. Any thread may use
// the queue; nothing is sent under its lock.
class MessageQueue {
 public:
  // Under the path, a debugging tool hears what happens here.
  explicit MessageQueue(std::string diagnostics_path = {}) : diagnostics_path_(std::move(diagnostics_path)) {}

  const std::string& GetDiagnosticsPath() const { return diagnostics_path_; }

  bool Add(Message message);                                  // refuses one without sender or target
  std::optional<Message> Next(uint32_t serial = kAnySerial);  // the oldest, or the oldest with that number
  void RemoveTimedOut();
  void RemoveWatch(uint32_t serial);  // without a word to anybody
  void Close();                       // all that still wait expire now

  // Removes the messages that `send` takes. The others keep their places and are tried again, for ten minutes at most;
  // their time-outs begin anew. Does nothing while another thread is at it.
  void SendAll(const std::function<bool(const Message&)>& send);

  bool IsEmpty() const;
  bool HasMessageFor(std::string_view target) const;  // also while it is being sent

  // The log messages below "/log", the others elsewhere. Answers how many.
  size_t AppendQueueDiagnostics(const DiagnosticsNode& node) const;

 private:
  struct Waiting {
    Message message;
    double last_try;  // after this one it isn't put off any more
    double deadline;
    bool has_left = false;  // expired or picked: it isn't sent any more, and mustn't change
  };
  using WaitingRef = std::shared_ptr<Waiting>;  // shared with the thread that is sending it

  void Expire(double moment);
  bool HasLeft(const Waiting& waiting) const;
  void PutOffLocked(Waiting& waiting);
  void NotifySenders(const std::list<WaitingRef>& expired) const;
  void Report(const Message& message, std::string_view event) const;

  const std::string diagnostics_path_;
  mutable std::mutex mutex_;
  std::list<WaitingRef> messages_;
  std::multimap<uint32_t, WaitingRef> watches_;  // by serial number
  double next_deadline_ = std::numeric_limits<double>::infinity();
  bool is_sending_ = false;
};

// Sends through the process's main endpoint; answers whether that worked.
bool NotifySenderOfTimeout(const Message& expired, std::string_view answer, const std::string& diagnostics_path);

}  // namespace Tanager

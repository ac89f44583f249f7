#pragma once

#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>

#include "messaging/endpoints/handler_table.h"
#include "messaging/endpoints/message_queue.h"
#include "messaging/inter_app_stream.h"

namespace Tanager {

class HublineContext;
class Specifier;
using ContextRef = std::shared_ptr<HublineContext>;

// The codes of the "Error" answers that messaging makes itself.
inline constexpr int32_t kErrorRejected = 53;
inline constexpr int32_t kErrorNotSent = 59;

struct SendOptions {
  bool may_launch = false;
  // How long to wait for the answers that the message asks for. A target that has to be launched first gets five
  // minutes more.
  uint32_t wait_seconds = 0;
  std::string launch_parameters = {};
};

// An endpoint: an address that other programs send to, with its handlers and its two queues. Received messages wait
// until somebody calls Pump. Any thread may send. A program makes its endpoints with StEndpoint.
class Hubline : public std::enable_shared_from_this<Hubline> {
 public:
  enum class Role { kOrdinary, kMain };  // the main one sends the process's launch messages, notices and logs

  // The endpoint lives in its context (none: the process's) until either is closed. Its companions, which listen
  // under the legacy prefix, stay as long as the context. A main endpoint initialises messaging if nobody has.
  static std::shared_ptr<Hubline> Open(std::string_view specifier, HandlerRef handler, Role role, ContextRef context);
  void Close();  // what still waits after a last try expires, and the address is free

  // Has an instance number where the address was taken; empty when eight of those were taken too.
  const std::string& GetStreamName() const { return name_; }
  ContextRef GetContext() const;
  void SetContext(const ContextRef& context);

  HandlerTable& GetHandlers() { return handlers_; }
  void InstallHandler(HandlerRef handler) { handlers_.AddHandler(std::move(handler)); }
  MessageQueue& GetOutgoing() { return outgoing_; }
  bool HasPendingInput() const;
  bool HasPendingOutput() const { return !outgoing_.IsEmpty(); }

  // Completes target, sender, serial number and time in `message`, so each target needs a copy of its own. True when
  // the target has it, or, with a wait, when the last answer came, be it an "Error" or a "Timeout". False is also what
  // a message gets that waits for its target to start, or to take what came before it: it leaves with a later Pump. A
  // real failure comes back as an "Error" answer, if the message asks for one.
  bool Send(Message& message, const SendOptions& options = {});
  // Answers are sent only where the question asks for them.
  bool SendResponse(const Message& question, std::string_view answer_type, Message answer = {});
  bool SendResult(const Message& question, std::string reply);
  void ReportError(const Message& question, const std::string& text, int32_t code, uint32_t wait_seconds = 0);
  bool WaitForReplies(const Message& question, uint32_t wait_seconds);  // pumps until no handler waits for it
  void SendEnqueued();

  // Lets messages expire, and queues and acknowledges what has arrived. Calls no handler.
  void ReadIncoming();
  // ReadIncoming(), and then one message goes to its handler; false when none did.
  bool ProcessIncoming(uint32_t serial = kAnySerial);
  void DeliverMessage(const Message& message);

  void AppendEndpointDiagnostics(const DiagnosticsNode& parent) const;

 private:
  enum class Fate { kDelivered, kQueued, kFailed };

  Hubline(std::unique_ptr<InterAppStream> stream, const ContextRef& context);
  void OpenCompanions(const Specifier& specifier, const MsgHandler* handler, HublineContext& context);
  void LeaveContext();

  void Stamp(Message& message, const Specifier& target);
  bool SendAndAwaitAnswers(const Message& message, const std::string& text, const SendOptions& options);
  std::shared_ptr<Hubline> GetAsker(const Message& message);
  Fate Dispatch(const Message& message, const std::string& text, const SendOptions& options);
  Fate Route(const Message& message, const std::string& text, const SendOptions& options);
  void DeliverLocally(const Message& message, Hubline& receiver);
  Fate Enqueue(const Message& message);
  bool Transmit(const std::string& target, const std::string& text) const;
  void WatchTimeout(const Message& message);

  void Accept(Message message);
  void TakeIn(Message message);
  void Conclude(const Message& message);

  const std::unique_ptr<InterAppStream> stream_;  // may be none
  const std::string name_;
  const bool is_unlisted_instance_;
  MessageQueue incoming_;
  MessageQueue outgoing_;
  HandlerTable handlers_;
  std::mutex reading_;  // two threads read the stream, and its texts must keep their order
  mutable std::mutex context_mutex_;
  std::optional<std::weak_ptr<HublineContext>> own_context_;
};

// A program's endpoint, for as long as this object lives.
class StEndpoint {
 public:
  explicit StEndpoint(std::string_view specifier, HandlerRef handler = nullptr,
                      Hubline::Role role = Hubline::Role::kOrdinary, ContextRef context = nullptr)
      : endpoint_(Hubline::Open(specifier, std::move(handler), role, std::move(context))) {}
  StEndpoint(const StEndpoint&) = delete;
  StEndpoint& operator=(const StEndpoint&) = delete;
  ~StEndpoint();

  Hubline* operator->() const { return endpoint_.get(); }
  Hubline& operator*() const { return *endpoint_; }

 private:
  std::shared_ptr<Hubline> endpoint_;
};

}  // namespace Tanager

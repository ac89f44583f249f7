#include <algorithm>
#include <chrono>
#include <thread>
#include <vector>

#include "messaging/endpoints/endpoint.h"
#include "messaging/endpoints/library_handlers.h"
#include "messaging/message_log.h"
#include "messaging/messaging.h"
#include "messaging/messaging_context.h"
#include "messaging/specifier.h"

namespace Tanager {
namespace {

using namespace std::chrono_literals;

constexpr auto kLongestLaunch = 300s;
constexpr int64_t kDefaultWatchSeconds = 60;

template <class Condition>
bool WaitUntil(std::chrono::seconds longest, Condition is_met) {
  const auto deadline = std::chrono::steady_clock::now() + longest;
  while (!is_met()) {
    std::this_thread::sleep_for(10ms);
    if (std::chrono::steady_clock::now() >= deadline) return false;
  }
  return true;
}

bool NeedsWatch(const Message& message) {
  return message.Requests("Timeout") && message.GetHeader(kTimeoutDetector) != "TARGET";
}

// The answer after which no other comes, unless it is an "Error" or a "Timeout".
std::string GetLastAnswer(const Message& message) {
  for (const char* const answer : {"Processed", "Result"}) {
    if (message.Requests(answer)) return answer;
  }
  return "Received";
}

// A second longer than the message may wait.
int64_t GetWatchSeconds(const Message& message) {
  return message.timeout > 0 ? std::min(message.timeout, INT64_MAX - 1) + 1 : kDefaultWatchSeconds;
}

}  // namespace

bool Hubline::Send(Message& message, const SendOptions& options) {
  if (message.IsBlankScript() && !message.IsAnswer()) return false;
  const Specifier target = Specifier::Completed(message.target);
  if (message.type == "Timeout" && message.target != message.sender && message.GetHeader(kTimeoutDetector) == "SENDER")
    return false;

  Stamp(message, target);
  std::string text;
  if (target.IsEmpty() || !message.WriteMessage(text)) {
    const char* const why = target.IsEmpty() ? "ERROR: INVALID SPECIFIER" : "ERROR: CAN'T STREAM MESSAGE TO STRING";
    ReportError(message, why, kErrorNotSent, options.wait_seconds);
    return false;
  }
  return options.wait_seconds == 0 ? Dispatch(message, text, options) == Fate::kDelivered
                                   : SendAndAwaitAnswers(message, text, options);
}

// A general handler doesn't tell when it has the last answer. So somebody else waits for the end.
bool Hubline::SendAndAwaitAnswers(const Message& message, const std::string& text, const SendOptions& options) {
  const std::shared_ptr<Hubline> asker = GetAsker(message);
  const std::string last = GetLastAnswer(message);
  const auto end = std::make_shared<LastAnswerMsgHandler>(last, message.serial_number, asker->GetHandlers());
  const bool is_needed = message.Requests(last) && !asker->handlers_.FindHandler("", message.serial_number);
  if (is_needed) asker->InstallHandler(end);
  const Fate fate = Dispatch(message, text, options);
  if (fate == Fate::kQueued) WaitUntil(kLongestLaunch, [&] { return Specifier(message.target).IsRunning(); });
  const bool is_answered = fate != Fate::kFailed && asker->WaitForReplies(message, options.wait_seconds);
  if (is_needed) asker->handlers_.RemoveHandler(end->GetType(), end->GetSerial());
  return is_answered;
}

// Another endpoint of this process may be named as the sender. The answers come to that one.
std::shared_ptr<Hubline> Hubline::GetAsker(const Message& message) {
  const ContextRef context = message.sender == name_ ? nullptr : GetContext();
  const auto named = context ? context->FindEndpointByName(Specifier::Completed(message.sender).GetText()) : nullptr;
  return named ? named : shared_from_this();
}

// Whoever waits for answers also wants "Processed", which says that no more will come. An answer has the number of the
// question, which says nothing about the messages that our own handlers wait for.
void Hubline::Stamp(Message& message, const Specifier& target) {
  if (const ContextRef context = GetContext(); context && message.serial_number == 0)
    message.serial_number = context->NextSerialNumber();
  if (message.sender.empty()) message.sender = name_;
  message.target = target.GetText();
  message.created = NowSeconds();
  if (message.type == "Ignore" || message.type == "Debug" || message.Requests("Processed")) return;
  if (!message.response_request.empty() || (!message.IsAnswer() && handlers_.FindHandler("", message.serial_number)))
    message.response_request += " Processed";
}

// The watch begins first, since an answer ends it.
Hubline::Fate Hubline::Dispatch(const Message& message, const std::string& text, const SendOptions& options) {
  WatchTimeout(message);
  const Fate fate = Route(message, text, options);
  if (fate == Fate::kFailed) GetAsker(message)->incoming_.RemoveWatch(message.serial_number);
  return fate;
}

Hubline::Fate Hubline::Route(const Message& message, const std::string& text, const SendOptions& options) {
  const ContextRef context = GetContext();
  if (const auto receiver = context ? context->FindEndpointByName(message.target) : nullptr) {
    DeliverLocally(message, *receiver);
    return Fate::kDelivered;
  }
  const bool is_behind_others = outgoing_.HasMessageFor(message.target);  // which it must not overtake
  if (!is_behind_others && Transmit(message.target, text)) {
    LogMessage("SEND", message, Body::kShown);
    return Fate::kDelivered;
  }

  const auto fail = [&](const char* why) {
    ReportError(message, why, kErrorNotSent, options.wait_seconds);
    return Fate::kFailed;
  };
  if (InterAppStream::IsReachable(message.target)) return Enqueue(message);  // too much waits for it already
  if (!options.may_launch) return is_behind_others ? Enqueue(message) : fail("ERROR: LAUNCHING IS SUPPRESSED");
  if (Specifier(message.target).IsRunning()) return Enqueue(message);
  LogMessage("TARGET IS NOT RUNNING", message);
  if (!Launch(message.target, options.launch_parameters, context)) return fail("ERROR: TARGET COULD NOT BE LAUNCHED");
  LogMessage("LAUNCHING TARGET", message);
  return Enqueue(message);
}

void Hubline::DeliverLocally(const Message& message, Hubline& receiver) {
  if (message.Requests("Received")) {
    Message answer = message;
    std::swap(answer.target, answer.sender);
    answer.response_request.clear();
    answer.timeout = 0;
    answer.type = "Received";
    answer.received = message.serial_number;
    GetAsker(message)->TakeIn(std::move(answer));
  }
  LogMessage("RECEIVED", message, Body::kShown);
  receiver.TakeIn(message);
}

// Where a watch tells of the time-out before the queue gives the message up, nobody else must.
Hubline::Fate Hubline::Enqueue(const Message& message) {
  Message waiting = message;
  if (NeedsWatch(message) && GetWatchSeconds(message) <= kDefaultTimeout) waiting.SetHeader(kTimeoutDetector, "SENDER");
  outgoing_.Add(std::move(waiting));
  LogMessage("ENQUEUED OUTGOING MESSAGE", message, Body::kShown);
  return Fate::kQueued;
}

bool Hubline::Transmit(const std::string& target, const std::string& text) const {
  return stream_ && stream_->SendWithFallback(target, text);
}

// A target that hangs or dies tells nobody. So a stand-in waits where the answers arrive.
void Hubline::WatchTimeout(const Message& message) {
  if (!NeedsWatch(message)) return;
  Message detector;
  detector.sender = detector.target = message.sender;
  detector.type = "Ignore";
  detector.response_request = "Timeout";
  detector.serial_number = message.serial_number;
  detector.timeout = GetWatchSeconds(message);
  GetAsker(message)->incoming_.Add(std::move(detector));
}

bool Hubline::WaitForReplies(const Message& question, uint32_t wait_seconds) {
  return wait_seconds > 0 && WaitUntil(std::chrono::seconds(wait_seconds), [&] {
           Pump(kPumpBoth, GetContext());
           return !handlers_.FindHandler("", question.serial_number);
         });
}

bool Hubline::SendResponse(const Message& question, std::string_view answer_type, Message answer) {
  if (!question.Requests(answer_type)) return false;
  answer.target = question.sender;
  answer.sender = question.target.empty() ? name_ : question.target;
  answer.response_request.clear();
  answer.timeout = 0;
  if (question.version.empty()) {  // an older program goes by the answer numbers alone
    const ContextRef context = GetContext();
    answer.type = question.type;
    answer.serial_number = context ? context->NextSerialNumber() : question.serial_number;
  } else {
    answer.type = MakeAnswerType(answer_type, question.type);
    answer.serial_number = question.serial_number;
  }
  return Send(answer);
}

bool Hubline::SendResult(const Message& question, std::string reply) {
  Message answer = question;
  answer.result = question.serial_number;
  answer.body = std::move(reply);
  return SendResponse(question, "Result", std::move(answer));
}

void Hubline::ReportError(const Message& question, const std::string& text, int32_t code, uint32_t wait_seconds) {
  Message answer;
  answer.error = question.serial_number;
  answer.body = text;
  answer.SetHeaderNumber("Error-Code", code);
  SendResponse(question, "Error", std::move(answer));
  if (handlers_.FindHandler("Error", question.serial_number)) WaitForReplies(question, wait_seconds);
  LogMessage(text, question);
  ForwardToHandler(question, kForwardErrors, outgoing_.GetDiagnosticsPath(), text);
}

void Hubline::SendEnqueued() {
  std::vector<std::string> deaf;  // whoever doesn't take a message now gets none of the later ones before it
  outgoing_.SendAll([&](const Message& message) {
    std::string text;
    if (std::ranges::count(deaf, message.target) == 0) {
      if (!message.WriteMessage(text)) return true;
      if (Transmit(message.target, text)) {
        LogMessage("SEND ENQUEUED MESSAGE", message);
        return true;
      }
      deaf.push_back(message.target);
    }
    LogMessage("REQUEUED MESSAGE ", message);
    return false;
  });
  outgoing_.RemoveTimedOut();  // only then, since our program may have been busy for long
}

}  // namespace Tanager

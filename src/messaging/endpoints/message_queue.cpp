#include "messaging/endpoints/message_queue.h"

#include <algorithm>

#include "messaging/diagnostics_tree.h"
#include "messaging/endpoints/endpoint.h"
#include "messaging/message_log.h"
#include "messaging/messaging_context.h"
#include "messaging/process_state.h"

namespace Tanager {
namespace {

bool IsPassedOver(const Message& message, uint32_t serial) {
  return message.type == "Ignore" &&
         (serial == kAnySerial || serial == message.received || serial == message.result || serial == message.error);
}

}  // namespace

bool MessageQueue::Add(Message message) {
  if (message.sender.empty() || message.target.empty()) return false;
  if (message.created == 0) message.created = NowSeconds();
  if (message.timeout == 0) message.timeout = kDefaultTimeout;
  Report(message, "added");
  const std::lock_guard lock(mutex_);
  messages_.push_back(std::move(message));
  return true;
}

std::optional<Message> MessageQueue::Next(uint32_t serial) {
  std::optional<Message> picked;
  std::list<Message> expired;
  {
    const std::lock_guard lock(mutex_);
    std::list<Message> passed;
    while (!picked && !messages_.empty()) {
      if (IsTimedOut(messages_.front())) {
        expired.splice(expired.end(), messages_, messages_.begin());
      } else if (IsPassedOver(messages_.front(), serial)) {
        passed.splice(passed.end(), messages_, messages_.begin());
      } else {
        picked = std::move(messages_.front());
        messages_.pop_front();
      }
    }
    messages_.splice(messages_.end(), passed);
  }
  for (const Message& message : expired) NotifySenderOfTimeout(message, "Timeout", diagnostics_path_);
  if (picked) Report(*picked, "picked");
  return picked;
}

void MessageQueue::RemoveTimedOut() { Expire(IsTimedOut); }

void MessageQueue::RemoveWatch(uint32_t serial) {
  const std::lock_guard lock(mutex_);
  messages_.remove_if(
      [=](const Message& message) { return message.type == "Ignore" && message.serial_number == serial; });
}

void MessageQueue::Close() {
  Expire([](const Message&) { return true; });
}

void MessageQueue::Expire(bool (*is_over)(const Message&)) {
  std::list<Message> expired;  // newest first
  {
    const std::lock_guard lock(mutex_);
    for (auto next = messages_.begin(); next != messages_.end();) {
      if (const auto message = next++; is_over(*message)) expired.splice(expired.begin(), messages_, message);
    }
  }
  for (const Message& message : expired) NotifySenderOfTimeout(message, "Timeout", diagnostics_path_);
}

bool MessageQueue::IsEmpty() const {
  const std::lock_guard lock(mutex_);
  return messages_.empty();
}

bool MessageQueue::HasMessageFor(std::string_view target) const {
  const std::lock_guard lock(mutex_);
  return std::ranges::any_of(messages_, [&](const Message& message) { return message.target == target; });
}

size_t MessageQueue::AppendQueueDiagnostics(const DiagnosticsNode& node) const {
  const bool wants_log = node.GetPath().starts_with("/log");
  const std::lock_guard lock(mutex_);
  size_t count = 0;
  for (const Message& message : messages_) {
    if ((message.type == "Log") != wants_log) continue;
    message.AppendDiagnostics(node);
    ++count;
  }
  return count;
}

void MessageQueue::Report(const Message& message, std::string_view event) const {
  if (!diagnostics_path_.empty()) ForwardToHandler(message, kForwardMessages, diagnostics_path_, event);
}

bool IsTimedOut(const Message& message) {
  if (message.timeout > 0 && message.created > 0) return NowSeconds() >= message.GetDeadline();
  return message.timeout == 0 && message.type == "Ignore";
}

bool NotifySenderOfTimeout(const Message& expired, std::string_view answer, const std::string& diagnostics_path) {
  const auto context = PeekGlobalContext();
  if (!context || !expired.Requests(answer) || expired.GetHeader(kTimeoutDetector) == "SENDER") return false;

  const bool is_legacy = expired.version.empty() || expired.version == "1.0";
  Message notice;
  notice.target = expired.sender;
  notice.sender = expired.target;
  notice.type = is_legacy ? expired.type : MakeAnswerType(answer, expired.type);
  notice.serial_number = is_legacy ? context->NextSerialNumber() : expired.serial_number;

  LogMessage("REMOVING MSG - NOTIFYING SENDER", notice);
  if (!diagnostics_path.empty()) ForwardToHandler(expired, kForwardMessages, diagnostics_path, "timed out");
  const auto main = context->GetMainEndpoint();
  return main && main->Send(notice);
}

}  // namespace Tanager

/*
 * Holds messages until they are picked, sent or out of time, and apart from them the "Ignore"
 * messages that serve as watches for missing answers. One mutex guards both collections, the
 * earliest deadline and the flags, but handlers, sending and notices run outside it, since they
 * may come back to this queue. Entries are shared, so a pass of SendAll can go on with its own
 * list while other threads take messages out. The mark has_left tells it which ones are gone.
 */
#include "messaging/endpoints/message_queue.h"

#include <algorithm>

#include "messaging/diagnostics_tree.h"
#include "messaging/endpoints/endpoint.h"
#include "messaging/message_log.h"
#include "messaging/messaging_context.h"
#include "messaging/process_state.h"

namespace Tanager {
namespace {

constexpr double kNever = std::numeric_limits<double>::infinity();
constexpr char kQueueStamp[] = "QUEUESTAMP";  // when a queued message first failed to leave

// What it took to get here counts, unless the clock was set back meanwhile.
double GetDeadlineOf(const Message& message) {
  // With a timeout of 60 and a message created 10 seconds ago, 50 seconds are left. If it is older
  // than its timeout, the deadline has passed already and the next check removes it.
  const int64_t age = message.created > 0 ? std::max<int64_t>(NowSeconds() - message.created, 0) : 0;
  return message.timeout < 0 ? kNever : MillisecondsIn(message.timeout - age);
}

}  // namespace

bool MessageQueue::Add(Message message) {
  if (message.sender.empty() || message.target.empty()) return false;
  // Both defaults must be set before the deadline is computed from them.
  if (message.created == 0) message.created = NowSeconds();
  if (message.timeout == 0) message.timeout = kDefaultTimeout;
  Report(message, "added");
  const double deadline = GetDeadlineOf(message);
  const auto waiting =
      std::make_shared<Waiting>(Waiting{std::move(message), MillisecondsIn(kDefaultTimeout), deadline});
  const std::lock_guard lock(mutex_);
  // Never later than the earliest deadline in the queue. It may be too early after a removal,
  // which costs just one needless search.
  next_deadline_ = std::min(next_deadline_, deadline);
  if (waiting->message.type == "Ignore") {
    watches_.emplace(waiting->message.serial_number, waiting);
  } else {
    messages_.push_back(waiting);
  }
  return true;
}

std::optional<Message> MessageQueue::Next(uint32_t serial) {
  // Expired messages go first, so that none of them is picked.
  RemoveTimedOut();
  std::optional<Message> picked;
  {
    const std::lock_guard lock(mutex_);
    const auto place = std::ranges::find_if(messages_, [=](const WaitingRef& waiting) {
      return serial == kAnySerial || waiting->message.serial_number == serial;
    });
    if (place == messages_.end()) return {};
    Waiting& waiting = **place;
    // Tells a running SendAll, which still has this entry in its list, to leave it alone.
    waiting.has_left = true;
    picked = is_sending_ ? Message(waiting.message) : std::move(waiting.message);  // another thread may be reading it
    messages_.erase(place);
  }
  Report(*picked, "picked");
  return picked;
}

void MessageQueue::RemoveTimedOut() { Expire(NowMilliseconds()); }
void MessageQueue::Close() { Expire(kNever); }

void MessageQueue::RemoveWatch(uint32_t serial) {
  const std::lock_guard lock(mutex_);
  watches_.erase(serial);
}

// Nearly always nothing is over, and the messages need not be looked at.
void MessageQueue::Expire(double moment) {
  std::list<WaitingRef> expired;  // newest first
  {
    const std::lock_guard lock(mutex_);
    if (moment < next_deadline_) return;
    next_deadline_ = kNever;
    const auto take_if_over = [&](const WaitingRef& waiting) {
      // Close passes infinity, and infinity <= infinity holds, so even messages without a time
      // limit are taken out.
      const bool is_over = waiting->deadline <= moment;
      if (is_over) {
        waiting->has_left = true;
        expired.push_front(waiting);
      } else {
        next_deadline_ = std::min(next_deadline_, waiting->deadline);
      }
      return is_over;
    };
    messages_.remove_if(take_if_over);
    std::erase_if(watches_, [&](const auto& watch) { return take_if_over(watch.second); });
  }
  // After the lock, because a notice is sent through an endpoint and may end up in this queue
  // again.
  NotifySenders(expired);
}

void MessageQueue::SendAll(const std::function<bool(const Message&)>& send) {
  std::list<WaitingRef> all;
  {
    const std::lock_guard lock(mutex_);
    // A second pass, from another thread or from within `send`, would send the same messages
    // twice.
    if (is_sending_) return;
    all = messages_;
    is_sending_ = true;
  }
  const auto end = [](MessageQueue* queue) {
    const std::lock_guard lock(queue->mutex_);
    queue->is_sending_ = false;
  };
  // Used as a scope guard: the deleter resets the flag even if `send` throws. Otherwise no later
  // call would send anything.
  const std::unique_ptr<MessageQueue, decltype(end)> sending(this, end);
  for (const WaitingRef& waiting : all) {
    if (HasLeft(*waiting)) continue;
    const bool is_sent = send(waiting->message);
    if (is_sent) Report(waiting->message, "picked");
    const std::lock_guard lock(mutex_);
    // While `send` ran without the lock, the message may have been picked or have expired. Then it
    // is no longer in the list, and another thread may be reading it, so it must be neither erased
    // nor changed.
    if (waiting->has_left) continue;
    if (is_sent) {
      messages_.erase(std::ranges::find(messages_, waiting));
    } else {
      PutOffLocked(*waiting);
    }
  }
}

bool MessageQueue::HasLeft(const Waiting& waiting) const {
  const std::lock_guard lock(mutex_);
  return waiting.has_left;
}

void MessageQueue::PutOffLocked(Waiting& waiting) {
  Message& message = waiting.message;
  // Written at the first failure only, since the next line overwrites the time of creation at each
  // one.
  if (message.GetHeader(kQueueStamp).empty()) message.SetHeaderNumber(kQueueStamp, message.created);
  message.created = NowSeconds();
  if (waiting.deadline == kNever) return;
  const double now = NowMilliseconds();
  // Until last_try, a failed attempt grants the full timeout again: with 60, the deadline moves to
  // 60 seconds from now. After that it becomes the present moment, and the next RemoveTimedOut
  // gives the message up.
  waiting.deadline = now < waiting.last_try ? MillisecondsIn(message.timeout) : now;
  next_deadline_ = std::min(next_deadline_, waiting.deadline);
}

bool MessageQueue::IsEmpty() const {
  const std::lock_guard lock(mutex_);
  // Watches count too: a queue without messages may still have a time-out to report.
  return messages_.empty() && watches_.empty();
}

bool MessageQueue::HasMessageFor(std::string_view target) const {
  const std::lock_guard lock(mutex_);
  return std::ranges::any_of(messages_, [&](const WaitingRef& waiting) { return waiting->message.target == target; });
}

size_t MessageQueue::AppendQueueDiagnostics(const DiagnosticsNode& node) const {
  const bool wants_log = node.GetPath().starts_with("/log");
  const std::lock_guard lock(mutex_);
  size_t count = 0;
  const auto append = [&](const Message& message) {
    // A path under "/log" gets the "Log" messages, any other path the rest, so none is listed in
    // both.
    if ((message.type == "Log") != wants_log) return;
    message.AppendDiagnostics(node);
    ++count;
  };
  for (const WaitingRef& waiting : messages_) append(waiting->message);
  for (const auto& [serial, waiting] : watches_) append(waiting->message);
  return count;
}

void MessageQueue::NotifySenders(const std::list<WaitingRef>& expired) const {
  for (const WaitingRef& waiting : expired) NotifySenderOfTimeout(waiting->message, "Timeout", diagnostics_path_);
}

void MessageQueue::Report(const Message& message, std::string_view event) const {
  if (!diagnostics_path_.empty()) ForwardToHandler(message, kForwardMessages, diagnostics_path_, event);
}

bool NotifySenderOfTimeout(const Message& expired, std::string_view answer, const std::string& diagnostics_path) {
  const auto context = PeekGlobalContext();
  // "SENDER" means that a watch on the sender's side tells of the time-out, so a notice from here
  // would be a second one.
  if (!context || !expired.Requests(answer) || expired.GetHeader(kTimeoutDetector) == "SENDER") return false;

  const bool is_legacy = expired.version.empty() || expired.version == "1.0";
  Message notice;
  notice.target = expired.sender;
  // The notice goes out through the main endpoint but names the target that didn't answer as its
  // sender.
  notice.sender = expired.target;
  notice.type = is_legacy ? expired.type : MakeAnswerType(answer, expired.type);
  notice.serial_number = is_legacy ? context->NextSerialNumber() : expired.serial_number;

  LogMessage("REMOVING MSG - NOTIFYING SENDER", notice);
  if (!diagnostics_path.empty()) ForwardToHandler(expired, kForwardMessages, diagnostics_path, "timed out");
  const auto main = context->GetMainEndpoint();
  return main && main->Send(notice);
}

}  // namespace Tanager

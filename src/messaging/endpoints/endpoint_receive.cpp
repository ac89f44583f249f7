/*
 * Takes in what other programs sent to this endpoint and has it handled one message at a time.
 * Texts from the stream are parsed, checked and put into the incoming queue, where an answer also
 * ends the watch for its time-out. ProcessIncoming then picks one message, hands a copy to a
 * handler, replies with a result or an error and closes the exchange. Delivery has to come before
 * the conclusion, which may remove the handlers that wait for the same serial number.
 */
#include <algorithm>

#include "messaging/endpoints/endpoint.h"
#include "messaging/endpoints/guarded_thread.h"
#include "messaging/message_log.h"

namespace Tanager {
namespace {

constexpr std::string_view kAnswers[] = {"Received", "Result", "Error", "Timeout", "Processed"};
constexpr int64_t kForever = -1;

// The answers after which no other comes.
struct LastAnswer {
  std::string_view type;
  std::string_view log_text;
  std::string_view note;
};
constexpr LastAnswer kLastAnswers[] = {
    {"Processed", "PROCESSED CLEANUP", "handled: Processed"},
    {"Error", "PROCESSED ERROR", "handled: error"},
    {"Timeout", "PROCESSED TIMEOUT", "handled: time out"},
};

// Handlers see an answer as older programs sent it: a script whose answer number is set.
void GiveLegacyForm(Message& message) {
  uint32_t* const number = message.type == "Received" ? &message.received
                           : message.type == "Result" ? &message.result
                           : message.type == "Error"  ? &message.error
                                                      : nullptr;
  if (!number) return;
  *number = uint32_t(message.GetKind());
  message.type = kScriptType;
}

}  // namespace

// Text by text, so that a damaged one can't take the next with it. Only then is it clear who hasn't answered.
void Hubline::ReadIncoming() {
  if (stream_) {
    const std::lock_guard lock(reading_);
    while (stream_->Read()) {
      for (Message& message : ParseMessages(stream_->TakeBuffer())) Accept(std::move(message));
    }
  }
  incoming_.RemoveTimedOut();
}

void Hubline::Accept(Message message) {
  if (message.type == "Ignore") return;
  if (!message.IsTrusted()) return ReportError(message, "ERROR: MESSAGE REJECTED", kErrorRejected);
  Message answer;
  answer.received = message.serial_number;
  SendResponse(message, "Received", std::move(answer));
  LogMessage("RECEIVE", message, Body::kShown);
  // Comes last, since it moves away the message that the answer and the log still read.
  TakeIn(std::move(message));
}

// An answer that has come is in time, however late our program looks at it.
void Hubline::TakeIn(Message message) {
  if (std::ranges::count(kAnswers, message.type) != 0) {
    if (message.type != "Received") incoming_.RemoveWatch(message.serial_number);
    // The queue would turn 0 into its default timeout. With -1 the deadline is never, so an answer
    // doesn't expire while it waits to be picked.
    if (message.timeout == 0) message.timeout = kForever;
  }
  incoming_.Add(std::move(message));
}

bool Hubline::ProcessIncoming(uint32_t serial) {
  ReadIncoming();
  const std::optional<Message> message = incoming_.Next(serial);
  if (!message) return false;
  DeliverMessage(*message);
  Conclude(*message);
  return true;
}

void Hubline::DeliverMessage(const Message& message) {
  // A copy, because the legacy form and the handler may change it, while Conclude still needs the
  // type that came.
  Message handed = message;
  if (handed.IsBlankScript() && !handed.IsAnswer()) return;
  HandlerRef handler = handlers_.FindHandler(handed.type, handed.serial_number);
  if (!handler) handler = handlers_.FindHandler(kScriptType, kAnySerial);
  if (!handler) return;
  GiveLegacyForm(handed);

  std::string reply;
  int32_t code = 0;
  if (RunGuarded([&] { code = handler->Handle(message.GetKind(), handed, reply); }) != 0) {
    code = kErrorException;
    reply = "Exception";
  }
  // A handler for one serial number serves once, even if it failed. The local reference keeps it
  // alive until the end of this method.
  if (handler->GetSerial() != kAnySerial) handlers_.RemoveHandler(handler->GetType(), handler->GetSerial());
  if (code == 0) {
    SendResult(handed, std::move(reply));
  } else if (handed.Requests("Error")) {
    ReportError(handed, reply, code);
  }
}

void Hubline::Conclude(const Message& message) {
  if (message.type == "Ignore") return;
  const auto report = [&](std::string_view log_text, std::string_view note) {
    LogMessage(log_text, message);
    ForwardToHandler(message, kForwardMessages, incoming_.GetDiagnosticsPath(), note);
  };
  for (const LastAnswer& last : kLastAnswers) {
    if (message.type != last.type) continue;
    // Removes the handlers of every type for this number. After an "Error" for message 7, a
    // "Result" handler for 7 goes too, and WaitForReplies finds nothing left to wait for.
    handlers_.RemoveHandlersBySerial(message.serial_number);
    return report(last.log_text, last.note);
  }
  SendResponse(message, "Processed");
  report("PROCESSED INCOMING MESSAGE", "processed");
}

}  // namespace Tanager

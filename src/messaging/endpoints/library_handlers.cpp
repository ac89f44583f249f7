/*
 * Implements handlers that mostly pass a message on to another handler, found at the time of the
 * call. The forwarding ones look in a named endpoint, the main endpoint or the pump thread's
 * table, and answer 0 if nobody is there. The two launch handlers work as a pair under one serial
 * number: whichever is called first removes its partner from the endpoint that the answer went to.
 * The stored launch information is cleared through the time-out handler.
 */
#include "messaging/endpoints/library_handlers.h"

#include "messaging/endpoints/endpoint.h"
#include "messaging/endpoints/ping.h"
#include "messaging/messaging.h"
#include "messaging/messaging_context.h"
#include "messaging/process_state.h"
#include "messaging/specifier.h"
#include "platform/lookup.h"

namespace Tanager {
namespace {

std::shared_ptr<Hubline> FindEndpoint(const std::string& name) {
  const ContextRef context = PeekGlobalContext();
  return context ? context->FindEndpointByName(name) : nullptr;
}

// The type that an answer had before it was given the form that handlers see.
std::string GetOriginalType(MessageKind kind, const Message& message) {
  constexpr std::pair<MessageKind, const char*> kTypes[] = {{MessageKind::kReceived, "Received"},
                                                            {MessageKind::kResult, "Result"},
                                                            {MessageKind::kError, "Error"},
                                                            {MessageKind::kTimeout, "Timeout"},
                                                            {MessageKind::kLog, "Log"}};
  return platform::LookUp(kTypes, kind, message.type.c_str());
}

void RemoveLaunchHandler(const Message& answer, std::string_view type, uint32_t serial) {
  if (const auto endpoint = FindEndpoint(answer.target)) endpoint->GetHandlers().RemoveHandler(type, serial);
}

}  // namespace

ForwardToMsgHandler::ForwardToMsgHandler(std::string target, const MsgHandler* model)
    : MsgHandler(model ? model->GetType() : kScriptType, model ? model->GetSerial() : kAnySerial),
      target_(std::move(target)) {}

int32_t ForwardToMsgHandler::Handle(MessageKind kind, Message& message, std::string& reply) {
  const auto endpoint = FindEndpoint(target_);
  if (!endpoint) return 0;
  // From the most to the least specific. A "Result" arrives here as a script, so a handler for
  // "Result" is tried before one for scripts, and the type this handler was made for comes last.
  for (const std::string& type : {GetOriginalType(kind, message), message.type, GetType()}) {
    if (const HandlerRef handler = endpoint->GetHandlers().FindHandler(type, message.serial_number))
      return handler->Handle(kind, message, reply);
  }
  return 0;
}

int32_t ForwardToMainMsgHandler::Handle(MessageKind kind, Message& message, std::string& reply) {
  const auto main = GetMainEndpointOf();
  const HandlerRef handler = main ? main->GetHandlers().FindHandler(GetType(), GetSerial()) : nullptr;
  return handler ? handler->Handle(kind, message, reply) : 0;
}

int32_t ForwardToThreadMsgHandler::Handle(MessageKind kind, Message& message, std::string& reply) {
  const ContextRef context = PeekGlobalContext();
  const HandlerRef handler = context && endpoint_ ? context->GetThread().GetTable().FindHandler(kMainKey) : nullptr;
  if (!handler) return 0;
  std::string answer;
  // An error or an empty answer goes back at once: `reply` stays as it was and no echo is sent.
  if (const int32_t code = handler->Handle(kind, message, answer); code != 0 || answer.empty()) return code;
  reply = answer;
  Message echo = MakePingReply(message, message.target, answer);
  const ContextRef home = endpoint_->GetContext();
  // The echo is a message of its own, so it gets a fresh number where there is a context to give
  // one.
  if (home) echo.serial_number = home->NextSerialNumber();
  endpoint_->Send(echo);
  return 0;
}

int32_t LastAnswerMsgHandler::Handle(MessageKind kind, Message& message, std::string& reply) {
  if (GetType() == "Processed") return 0;
  HandlerRef general = handlers_.FindHandler(GetType(), kAnySerial);
  // The same order as in DeliverMessage: the general handler of the type first, then the one for
  // scripts. Asking for kAnySerial keeps this handler from finding itself under its own number.
  if (!general) general = handlers_.FindHandler(kScriptType, kAnySerial);
  return general ? general->Handle(kind, message, reply) : 0;
}

int32_t LaunchReceivedMsgHandler::Handle(MessageKind, Message& message, std::string&) {
  // If the table held the last reference, this also destroys the time-out handler, whose
  // destructor clears the launch information.
  RemoveLaunchHandler(message, "Timeout", GetSerial());
  return 0;
}

LaunchTimeoutMsgHandler::LaunchTimeoutMsgHandler(std::string key, uint32_t serial, std::string_view marked)
    : MsgHandler("Timeout", serial), key_(std::move(key)) {
  if (!marked.empty()) marker_.emplace(Specifier(GetLaunchParamsKey(marked)).SetEndpoint("haslaunchparams").GetText());
}

// Covers the ways out without a call, such as removal by the partner or replacement. The
// information is cleared before the marker goes, since members are destroyed after this body.
LaunchTimeoutMsgHandler::~LaunchTimeoutMsgHandler() { ClearLaunchInfo(key_); }

int32_t LaunchTimeoutMsgHandler::Handle(MessageKind, Message& message, std::string& reply) {
  // Cleared now rather than left to the destructor, since the caller still holds a reference to
  // this handler.
  ClearLaunchInfo(key_);
  RemoveLaunchHandler(message, "Received", GetSerial());
  reply = "LAUNCHED";
  return 0;
}

void ClearLaunchInfo(const std::string& key) {
  if (const ContextRef context = PeekGlobalContext()) context->GetThread().GetTable().SetValue(key, "");
}

}  // namespace Tanager

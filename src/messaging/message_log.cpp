#include "messaging/message_log.h"

#include "foundation/value_restorer.h"
#include "messaging/diagnostics_tree.h"
#include "messaging/endpoints/endpoint.h"
#include "messaging/messaging_context.h"
#include "messaging/process_state.h"

namespace Tanager {
namespace {

constexpr char kFreeTextType[] = "HublineUtils::logText";

// What is sent in the course of logging isn't logged again. Other threads log on meanwhile.
thread_local bool is_inside_log_call = false;

void DescribeInHeaders(const Message& logged, std::string_view reason, Message& entry) {
  if (!reason.empty()) entry.SetHeader("Reason", reason);
  entry.SetHeader("Target", logged.target);
  entry.SetHeader("Sender", logged.sender);
  entry.SetHeader("Type", logged.type);
  entry.SetHeaderNumber("Serial Number", logged.serial_number);
  entry.SetHeaderNumber("Timestamp", logged.created);
  entry.SetHeaderNumber("Timeout", logged.timeout);
  if (logged.received != kUndefined) entry.SetHeaderNumber("Received", logged.received);
  if (logged.result != kUndefined) entry.SetHeaderNumber("Result", logged.result);
  if (logged.error != kUndefined) entry.SetHeaderNumber("Error", logged.error);
  for (const Header& header : logged.GetHeaders()) entry.SetHeader("Header_" + header.name, header.value);
}

}  // namespace

void LogMessage(std::string_view reason, const Message& message, Body body) {
  if (is_inside_log_call || message.IsBlankScript() || message.type == "Log") return;
  const ContextRef context = PeekGlobalContext();
  const auto main = context && context->IsLogging() ? context->GetMainEndpoint() : nullptr;
  if (!main) return;

  Message entry;
  entry.target = entry.sender = main->GetStreamName();
  entry.type = "Log";
  entry.body = message.type == kFreeTextType ? message.body : message.Dump(reason, body == Body::kShown);
  DescribeInHeaders(message, reason, entry);

  const StValueRestorer inside(is_inside_log_call, true);
  main->Send(entry);
  ForwardToHandler(message, kForwardLogs, "/log/" + main->GetStreamName(), reason);
}

void LogLine(std::string_view text) {
  Message line;
  line.type = kFreeTextType;
  line.body = "HL LOG ------------------\n" + std::string(text);
  LogMessage("LOG", line, Body::kShown);
}

bool ForwardToHandler(const Message& message, std::string_view handler_type, const std::string& path,
                      std::string_view note) {
  if (message.type == "Debug" || message.type == "Log" || message.IsBlankScript()) return false;
  const ContextRef context = PeekGlobalContext();
  const auto main = context ? context->GetMainEndpoint() : nullptr;
  const HandlerRef handler = main ? main->GetHandlers().FindHandler(handler_type, kAnySerial) : nullptr;
  if (!handler) return false;

  Message report;
  report.SetHeader("MsgRoot", path);
  const DiagnosticsNode root(report.body, path);
  message.AppendDiagnostics(root);
  if (!note.empty()) message.AppendDiagnosticsTitle(root, note);
  std::string reply;
  return handler->Handle(report.GetKind(), report, reply) == 0;
}

}  // namespace Tanager

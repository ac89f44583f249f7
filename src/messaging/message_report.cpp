// A message as the log and the debugging tools show it.
#include "messaging/diagnostics_tree.h"
#include "messaging/identity.h"
#include "messaging/message.h"
#include "messaging/plain_text.h"

namespace Tanager {
namespace {

using Form = DiagnosticsNode::Form;

constexpr char kNotSet[] = "undefined";

std::string DescribeAnswer(uint32_t number) { return number == kUndefined ? kNotSet : std::to_string(number); }

DiagnosticsNode GetNode(const Message& message, const DiagnosticsNode& parent) {
  return parent / ("msg" + std::to_string(message.serial_number));
}

void AppendHeaders(const Message& message, const DiagnosticsNode& node) {
  if (message.GetHeaders().empty()) return (node / "headers").Write(Form::kWithoutFlag, "Headers", "(no headers)");
  const DiagnosticsNode headers = node.Branch("headers", "Headers");
  for (const Header& header : message.GetHeaders()) headers.Leaf(header.name, header.name, header.value);
}

void AppendBody(std::string_view body, const DiagnosticsNode& node) {
  if (body.empty()) return node.Leaf("body", "Body", "(empty)");
  const DiagnosticsNode branch = node.Branch("body", "Body", std::to_string(body.size()) + " bytes");
  (branch / "text").Write(Form::kUnclosed, "Text", TakeUpTo(body, '\n'));
}

}  // namespace

std::string Message::Dump(std::string_view title, bool with_body) const {
  std::string out = "HL " + std::string(title) + "------------------\n";
  const auto line = [&](std::string_view start, std::string_view value) { out.append(start).append(value) += '\n'; };
  line("Target: ", target);
  line("Sender: ", sender);
  if (!type.empty()) line("Type: ", type);
  if (!response_request.empty()) line("Response-Request: ", response_request);
  if (timeout != 0) {
    line("Timeout: ", std::to_string(timeout));
    line("Deadline: ", std::to_string(GetDeadline()));
  }
  line("Now: ", std::to_string(NowSeconds()));
  line("Serial-Number:", std::to_string(serial_number));
  line("Version:", version);
  if (received != kUndefined) line("Received: ", std::to_string(received));
  if (result != kUndefined) line("Result: ", std::to_string(result));
  if (error != kUndefined) line("Error: ", std::to_string(error));
  line("Content-Length: ", std::to_string(body.size()));
  if (!headers_.empty()) line("Custom Headers:", "");
  for (const Header& header : headers_) line("   " + header.name + ": ", header.value);
  return out + '\n' + (with_body ? body : "<<BODY OMITTED>>") + '\n';
}

void Message::AppendDiagnosticsTitle(const DiagnosticsNode& parent, std::string_view value) const {
  GetNode(*this, parent).Write(Form::kBranch, "msg[" + FormatTime(created) + "]", value);
}

void Message::AppendDiagnostics(const DiagnosticsNode& parent) const {
  AppendDiagnosticsTitle(parent, PadWithZeros(serial_number, 8));
  const DiagnosticsNode node = GetNode(*this, parent);
  node.Leaf("version", "@HL>Version", version);
  node.Leaf("target", "Target", target);
  node.Leaf("sender", "Sender", sender);
  node.Leaf("senderid", "Sender-ID", GetLocalHostName());
  node.Leaf("timeout", "Timeout", timeout != 0 ? FormatTime(GetDeadline()) : kNotSet);
  node.Leaf("type", "Type", type.empty() ? kNotSet : type);
  if (response_request.empty()) {
    node.Leaf("request", "Response-Request", kNotSet);
  } else {
    (node / "request").Write(Form::kUnclosed, "Response-Request", response_request);
  }
  AppendHeaders(*this, node);
  if (created == 0) {
    (node / "timestamp").Write(Form::kWithoutFlag, "Timestamp", kNotSet);
  } else {
    node.Leaf("timestamp", "Timestamp", FormatTime(created));
  }
  node.Leaf("serialnumber", "Serial-Number", std::to_string(serial_number));
  node.Leaf("received", "Received", DescribeAnswer(received));
  node.Leaf("result", "Result", DescribeAnswer(result));
  node.Leaf("error", "Error", DescribeAnswer(error));
  AppendBody(body, node);
}

}  // namespace Tanager

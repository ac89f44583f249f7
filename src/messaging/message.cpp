#include "messaging/message.h"

#include <algorithm>
#include <atomic>
#include <limits>

#include "messaging/identity.h"
#include "messaging/plain_text.h"

namespace Tanager {
namespace {

constinit std::atomic<bool> is_authentication_on = true;
constinit std::atomic<bool> is_digest_on = true;

constexpr std::string_view kReservedTypes[] = {kScriptType, "Debug",   "Receive", "Received", "Result",    "Error",
                                               "Idle",      "Timeout", "Log",     "Ignore",   "Processed", "Launched"};

constexpr std::string_view kReservedHeaderNames[] = {
    "Sender",         "Sender-ID",     "Target",   "Timeout", "Type",  "Response-Request", "Timestamp",  "Version",
    "Content-Length", "Serial-Number", "Received", "Result",  "Error", "Error-Code",       "@HL>Version"};

}  // namespace

Message::Message() {
  if (const std::string machine = GetLocalID(); !machine.empty()) SetHeader("Local-ID", machine);
}

Message::Message(const Message& other)
    : MessageFields(other), headers_(other.headers_.rbegin(), other.headers_.rend()) {
  if (type.empty()) type = kScriptType;
}

void Message::SetHeader(std::string_view name, std::string_view value) {
  if (name.empty() || name.find_first_of("\n:") != name.npos) return;
  auto header = std::ranges::find(headers_, name, &Header::name);
  if (header == headers_.end()) header = headers_.insert(headers_.begin(), {std::string(name), {}});
  header->value = TakeUpTo(value, '\n');
}

void Message::RemoveHeader(std::string_view name) {
  std::erase_if(headers_, [&](const Header& header) { return header.name == name; });
}

std::string Message::GetHeader(std::string_view name) const {
  const auto header = std::ranges::find(headers_, name, &Header::name);
  return header == headers_.end() ? "" : header->value;
}

MessageKind Message::GetKind() const {
  using enum MessageKind;
  if (type == kScriptType || type == "Debug") {
    if (received != kUndefined) return kReceived;
    if (result != kUndefined) return kResult;
    return error != kUndefined ? kError : kRequest;
  }
  if (type == "Received") return kReceived;
  if (type == "Result") return kResult;
  if (type == "Error") return kError;
  if (type == "Timeout") return kTimeout;
  if (type == "Log") return kLog;
  return type == "Idle" ? kIdle : kOther;
}

int64_t Message::GetDeadline() const {
  int64_t deadline;
  return __builtin_add_overflow(created, timeout, &deadline) ? std::numeric_limits<int64_t>::max() : deadline;
}

bool Message::IsTrusted() const {
  return digest_state == DigestState::kSound || (digest_state == DigestState::kMissing && !IsAuthenticationOn());
}

std::string Message::GetDigest() const {
  if (digest_state != DigestState::kSound) return digest_state == DigestState::kMissing ? "NODIGEST" : "REJECTED";
  std::string text;
  return WriteMessageHeaders(text) ? MessageDigest(text) : "";
}

bool IsCustomType(std::string_view type) { return std::ranges::count(kReservedTypes, type) == 0; }
bool IsReservedHeaderName(std::string_view name) { return std::ranges::count(kReservedHeaderNames, name) != 0; }

std::string MakeAnswerType(std::string_view answer, std::string_view question_type) {
  return std::string(answer).append(IsCustomType(answer) ? question_type : "");
}

void SetMessageGlobals(MessageGlobals globals) {
  is_authentication_on = globals.authentication;
  is_digest_on = globals.digest;
}

bool IsAuthenticationOn() { return is_authentication_on; }
bool IsDigestOn() { return is_digest_on; }

}  // namespace Tanager

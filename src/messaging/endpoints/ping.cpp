#include "messaging/endpoints/ping.h"

#include <chrono>
#include <thread>
#include <vector>

#include "messaging/connectors/application_connector.h"
#include "messaging/specifier.h"

namespace Tanager {
namespace {

using Prefix = InterAppStream::Prefix;

constexpr int kPauseMilliseconds = 50;

std::string ExplainAbsence(const std::string& target, Prefix prefix) {
  if (!Specifier(target).IsInstalled()) return "ISNOTINSTALLED";
  return prefix == Prefix::kLegacy ? "UNDEFINED" : "ISNOTRUNNING";
}

std::optional<std::string> AwaitAnswer(const Message& ping, InterAppStream& replies) {
  if (!replies.WaitForMessage(kPauseMilliseconds) || !replies.Read()) return {};
  Message reply;
  reply.ParseMessage(replies.TakeBuffer());
  if (!reply.IsTrusted() && !MayGoUnsigned(ping)) return {};
  return GetPingAnswer(reply);
}

std::string PingOne(InterAppStream& replies, const std::string& address, const PingRequest& request) {
  const Message ping = MakePing(replies.GetName(), address, request);
  const std::string answer = SendAndWait(ping, replies, request.is_given_up);
  if (answer != "ISNOTRUNNING" || !InterAppStream::IsOwned(address, Prefix::kLegacy)) return answer;
  InterAppStream legacy_replies(replies.GetName(), Prefix::kLegacy);
  return SendAndWait(ping, legacy_replies, request.is_given_up);
}

std::vector<std::string> ListTargets(std::string_view target) {
  if (target != "allRunningApps") return {std::string(target)};
  const auto connector = GetConnector();
  return connector ? connector->GetApplicationSpecifiers() : std::vector<std::string>();
}

}  // namespace

PingResult Ping(InterAppStream& replies, std::string_view target, const PingRequest& request) {
  PingResult result;
  for (const std::string& program : ListTargets(target)) {
    const Specifier address = ThreadAddress(Specifier(program));
    result.answer = address.IsEmpty() ? "INVALIDSPEC" : PingOne(replies, address.GetText(), request);
    result.count += !address.IsEmpty() && result.answer != "ISNOTINSTALLED" && result.answer != "ISNOTRUNNING" &&
                    result.answer != "MSGTOSTRINGERROR";
  }
  return result;
}

std::string SendAndWait(const Message& message, InterAppStream& replies, const std::atomic<bool>* is_given_up) {
  using std::chrono::steady_clock;
  if (message.sender == message.target) return "UNDEFINED";
  std::string text;
  if (!message.WriteMessage(text)) return "MSGTOSTRINGERROR";
  if (!InterAppStream::IsOwned(message.target, replies.GetPrefix()))
    return ExplainAbsence(message.target, replies.GetPrefix());

  const auto start = steady_clock::now();
  const auto has_time = [&] {
    return (steady_clock::now() - start) / std::chrono::seconds(1) < message.timeout && !(is_given_up && *is_given_up);
  };
  while (!replies.Send(message.target, text)) {
    if (!has_time()) return "UNDEFINED";
    std::this_thread::sleep_for(std::chrono::milliseconds(kPauseMilliseconds));
  }
  if (message.timeout <= 0) return "NOERROR";
  while (has_time() && replies.IsOpen()) {
    if (const auto answer = AwaitAnswer(message, replies)) return *answer;
  }
  return "Timeout";
}

Message MakePing(const std::string& sender, const std::string& target, const PingRequest& request) {
  Message ping;
  ping.type = kPingType;
  ping.sender = sender;
  ping.target = target;
  ping.timeout = request.timeout;
  ping.body = request.body;
  ping.SetHeader(request.is_response ? kEchoResponse : kEchoRequest, request.key.empty() ? kEchoRequest : request.key);
  return ping;
}

Message MakePingReply(const Message& ping, const std::string& sender, std::string_view answer) {
  Message reply = MakePing(sender, ping.sender, {.key = std::string(answer), .body = ping.body});
  reply.serial_number = ping.serial_number;
  return reply;
}

std::string GetPingAnswer(const Message& reply) {
  const std::string answer = reply.GetHeader(kEchoRequest);
  return answer == kSeeBody ? reply.body : answer;
}

bool MayGoUnsigned(const Message& ping) {
  const std::string request = ping.GetHeader(kEchoRequest);
  return ping.type == kPingType && (request == kEchoRequest || request == kStatusKey);
}

}  // namespace Tanager

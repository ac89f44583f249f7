#pragma once

#include <atomic>
#include <string>
#include <string_view>

#include "messaging/inter_app_stream.h"
#include "messaging/message.h"

// A question to the pump thread of another program, which answers also while that program is busy.
//
// In place of an answer there may be "ISNOTINSTALLED", "ISNOTRUNNING", "Timeout", "INVALIDSPEC", "MSGTOSTRINGERROR",
// "UNDEFINED" (it could not be asked, or doesn't know), or "NOERROR" (it was asked, and nobody waited).
namespace Tanager {

inline constexpr char kPingType[] = "ping";
inline constexpr char kEchoRequest[] = "ECHO_REQUEST";  // the header with the question, and with the reply's answer
inline constexpr char kEchoResponse[] = "ECHO_RESPONSE";
inline constexpr char kSeeBody[] = "SEE BODY";  // an answer that doesn't fit on a line
inline constexpr char kStatusKey[] = "STATUS";

struct PingRequest {
  std::string key = {};  // empty: just an echo
  int64_t timeout = 0;   // seconds
  bool is_response = false;
  std::string body = {};
  const std::atomic<bool>* is_given_up = nullptr;  // ends the wait early
};

struct PingResult {
  std::string answer = {};  // the last one
  size_t count = 0;         // of the programs that run
};

// Asks one program, or all that are installed: "allRunningApps". The answers come to `replies`.
PingResult Ping(InterAppStream& replies, std::string_view target, const PingRequest& request);
// Waits as long as the message's time-out says.
std::string SendAndWait(const Message& message, InterAppStream& replies,
                        const std::atomic<bool>* is_given_up = nullptr);

Message MakePing(const std::string& sender, const std::string& target, const PingRequest& request);
Message MakePingReply(const Message& ping, const std::string& sender, std::string_view answer);
std::string GetPingAnswer(const Message& reply);

// Whether we are there, and whether we are busy, is told also to a program that can't sign.
bool MayGoUnsigned(const Message& ping);

}  // namespace Tanager

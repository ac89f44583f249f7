#pragma once

#include <string>
#include <string_view>

#include "messaging/message.h"

// Watching the traffic. All of this sends messages itself, so it is called outside the locks of queues and tables.
namespace Tanager {

// The types of the main endpoint's handlers that a debugging tool can have installed.
inline constexpr char kForwardMessages[] = "FWDMESSAGES";
inline constexpr char kForwardLogs[] = "FWDLOGS";
inline constexpr char kForwardErrors[] = "FWDERRORS";

enum class Body { kOmitted, kShown };

// While the context's logging is on, the main endpoint gets a "Log" message with the dump.
void LogMessage(std::string_view reason, const Message& message, Body body = Body::kOmitted);
void LogLine(std::string_view text);

// Hands the message's diagnostics to the main endpoint's handler of that type; answers whether one took them.
bool ForwardToHandler(const Message& message, std::string_view handler_type, const std::string& path,
                      std::string_view note);

}  // namespace Tanager

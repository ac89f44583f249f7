#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "messaging/connectors/application_record.h"
#include "messaging/endpoints/ping.h"

// Signed messages between the programs of one user. A program goes through these steps, on one thread:
//
//   Initialize("trimwellvd-01");
//   {
//     StEndpoint endpoint("trimwellvd-01", handler, Hubline::Role::kMain);
//     endpoint->Send(message, {.may_launch = true});
//     Pump();  // whenever it is idle
//   }
//   Terminate();
//
// Failures are answers, not exceptions. Where a context may be given, none is the process's.
namespace Tanager {

class Hubline;
class HublineContext;
using ContextRef = std::shared_ptr<HublineContext>;

enum class Setup { kInBackground, kSynchronous };

// False, and nothing changes, while messaging is initialised.
bool Initialize(std::string_view own_specifier, Setup setup = Setup::kInBackground);
// Leaves no thread and no socket, whatever Initialize answered. False when there was no context.
bool Terminate();

enum PumpFlags { kPumpIncoming = 1, kPumpOutgoing = 2, kPumpBoth = 3 };
// Hands what has arrived to the handlers, and sends what waits for its target. True when something had arrived.
bool Pump(PumpFlags flags = kPumpBoth, ContextRef context = nullptr);

bool IsRunning(std::string_view specifier);
// True when the program runs, is on its way, or has been started. The main endpoint then holds a first message for it,
// and whatever is sent to it meanwhile waits behind that.
bool Launch(std::string_view specifier, std::string_view parameters = {}, ContextRef context = nullptr);
void ActivateTarget(std::string_view specifier);  // brings its window to the front
// Waits for the answer of that program's pump thread: see ping.h. Empty when messaging isn't initialised.
std::string QueryThreadInfo(std::string_view specifier, const PingRequest& request);

// Empty before Initialize. A program that was launched is who its command line says.
std::string GetOwnSpecifier();
std::shared_ptr<Hubline> GetMainEndpointOf(ContextRef context = nullptr);

// The installed programs, as the process's connector knows them.
size_t GetApplicationCount();
std::string GetApplicationSpecifier(int index);
GroupEntry GetGroupOfApplication(std::string_view specifier);
bool RegisterApplication(std::string_view specifier, std::string_view path, std::string_view display_name = {},
                         bool is_shell_tool = false);
bool UnregisterApplication(std::string_view specifier);

}  // namespace Tanager

#include "messaging/messaging.h"

#include "messaging/connectors/application_connector.h"
#include "messaging/endpoints/endpoint.h"
#include "messaging/identity.h"
#include "messaging/messaging_context.h"
#include "messaging/process_state.h"

namespace Tanager {
namespace {

// A handler may send to its own program, and another program without end: what is left waits for the next call.
constexpr int kMostMessagesAtOnce = 1000;

// Tells those who ask that the program is pumping, until it is idle again.
class StPumping {
 public:
  StPumping() : context_(PeekGlobalContext()) { Say("PUMPING"); }
  ~StPumping() { Say("IDLE"); }

 private:
  void Say(std::string_view status) {
    if (context_) context_->GetThread().GetTable().SetValue(kStatusKey, status);
  }

  const ContextRef context_;
};

}  // namespace

bool Initialize(std::string_view own_specifier, Setup setup) {
  if (IsSetupPending() || PeekGlobalContext()) return false;
  UndoSetup();  // of one that failed
  CreatePlatformGlobals();
  if (!GetConnector()) SetConnector(CreateConnector("default", own_specifier));
  if (const auto connector = GetConnector())
    SetMessageGlobals(
        {connector->UsesMessageAuthentication(own_specifier), connector->UsesMessageDigest(own_specifier)});
  return setup == Setup::kSynchronous ? SetupSynchronously(own_specifier) : StartSetupThread(own_specifier);
}

bool Terminate() {
  const bool had_context = UndoSetup();
  SetMessageGlobals({});
  SetConnector(nullptr);
  ReleasePlatformGlobals();
  return had_context;
}

bool Pump(PumpFlags flags, ContextRef context) {
  if (!context && !IsSetupPending()) context = GetGlobalContext();
  if (!context) return false;
  const StPumping pumping;
  bool was_busy = false;
  for (size_t index = 0; const auto endpoint = context->GetEndpointAt(index); ++index) {  // handlers may add some
    int left = flags & kPumpIncoming ? kMostMessagesAtOnce : 0;
    for (; left > 0 && endpoint->ProcessIncoming(); --left) was_busy = true;
    if (flags & kPumpOutgoing) endpoint->SendEnqueued();
  }
  return was_busy;
}

bool IsRunning(std::string_view specifier) { return Specifier::Completed(specifier).IsRunning(); }

void ActivateTarget(std::string_view specifier) {
  if (const auto connector = GetConnector()) connector->ActivateApplication(Specifier::Completed(specifier).GetText());
}

std::string QueryThreadInfo(std::string_view specifier, const PingRequest& request) {
  const ContextRef context = GetGlobalContext();
  return context ? context->GetThread().SendRequest(Specifier::Completed(specifier), request) : "";
}

std::string Specifier::GetStatus() const { return QueryThreadInfo(text_, {.key = kStatusKey, .timeout = 2}); }

std::string GetOwnSpecifier() {
  const ContextRef context = GetGlobalContext();
  return context ? context->GetName() : "";
}

std::shared_ptr<Hubline> GetMainEndpointOf(ContextRef context) {
  if (!context) context = GetGlobalContext();
  return context ? context->GetMainEndpoint() : nullptr;
}

size_t GetApplicationCount() {
  const auto connector = GetConnector();
  return connector ? connector->GetApplicationCount() : 0;
}

std::string GetApplicationSpecifier(int index) {
  const auto connector = GetConnector();
  return connector ? connector->GetApplicationSpecifier(index) : "";
}

GroupEntry GetGroupOfApplication(std::string_view specifier) {
  const auto connector = GetConnector();
  return connector ? connector->GetGroupOf(specifier) : GroupEntry();
}

bool RegisterApplication(std::string_view specifier, std::string_view path, std::string_view display_name,
                         bool is_shell_tool) {
  const auto connector = GetConnector();
  return connector && connector->RegisterApplication(specifier, path, display_name, is_shell_tool);
}

bool UnregisterApplication(std::string_view specifier) {
  const auto connector = GetConnector();
  return connector && connector->UnregisterApplication(specifier);
}

}  // namespace Tanager

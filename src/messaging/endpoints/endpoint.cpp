#include "messaging/endpoints/endpoint.h"

#include "messaging/diagnostics_tree.h"
#include "messaging/endpoints/guarded_thread.h"
#include "messaging/endpoints/library_handlers.h"
#include "messaging/messaging.h"
#include "messaging/messaging_context.h"
#include "messaging/process_state.h"
#include "messaging/specifier.h"

namespace Tanager {
namespace {

std::string GetQueuePath(const std::string& name, const char* queue) {
  return "/messages/" + Specifier(name).SetEndpoint("").GetText() + '/' + name + '/' + queue;
}

// An instance that the connector knows only by its program is taken off its list in the end.
bool IsUnlistedInstance(Specifier specifier) {
  return !specifier.GetInstance().empty() && !specifier.IsInstalled() && specifier.SetInstance("").IsInstalled();
}

std::optional<std::weak_ptr<HublineContext>> UnlessGlobal(const ContextRef& context) {
  if (!context || context == PeekGlobalContext()) return {};
  return context;
}

}  // namespace

Hubline::Hubline(std::unique_ptr<InterAppStream> stream, const ContextRef& context)
    : stream_(std::move(stream)),
      name_(stream_ ? stream_->GetName() : ""),
      is_unlisted_instance_(IsUnlistedInstance(Specifier(name_))),
      incoming_(GetQueuePath(name_, "in")),
      outgoing_(GetQueuePath(name_, "out")),
      own_context_(UnlessGlobal(context)) {}

std::shared_ptr<Hubline> Hubline::Open(std::string_view specifier, HandlerRef handler, Role role, ContextRef context) {
  if (!GetGlobalContext() && role == Role::kMain && !context && Initialize(specifier, Setup::kSynchronous))
    MarkContextImplicit();

  const std::string name = Specifier::Completed(specifier).GetParts().Join();
  const std::shared_ptr<Hubline> endpoint(new Hubline(InterAppStream::OpenInstance(name), context));
  if (handler) {
    endpoint->InstallHandler(handler);
    handler->Attach(*endpoint);
  }
  if (const ContextRef home = endpoint->GetContext()) {
    home->AddEndpoint(endpoint);
    if (role == Role::kMain) home->SetMainEndpoint(endpoint);
    if (endpoint->stream_) endpoint->OpenCompanions(Specifier(endpoint->name_), handler.get(), *home);
  }
  return endpoint;
}

void Hubline::OpenCompanions(const Specifier& specifier, const MsgHandler* handler, HublineContext& context) {
  const auto open = [&](const std::string& part, HandlerRef forwarder) {
    const std::string name = Specifier(specifier).SetEndpoint(std::string(kCompanionMark) + part).GetText();
    if (!context.FindEndpointByName(name)) Open(name, std::move(forwarder), Role::kOrdinary, GetContext());
  };
  const std::string part = specifier.GetEndpoint();
  if (part.empty()) {
    open("main", std::make_shared<ForwardToMainMsgHandler>());
    open("thread", std::make_shared<ForwardToThreadMsgHandler>());
  } else if (!part.starts_with(kCompanionMark)) {
    open(part, std::make_shared<ForwardToMsgHandler>(name_, handler));
  }
}

// What can still leave does. The senders of what waits for a handler, or has only just arrived, are told first, while
// this may still be the main endpoint that tells them.
void Hubline::Close() {
  if (is_unlisted_instance_) UnregisterApplication(Specifier::Completed(name_).GetText());
  ReadIncoming();
  SendEnqueued();
  if (stream_) stream_->Close();
  incoming_.Close();
  outgoing_.Close();
  handlers_.Clear();
  LeaveContext();
}

ContextRef Hubline::GetContext() const {
  const std::lock_guard lock(context_mutex_);
  return own_context_ ? own_context_->lock() : PeekGlobalContext();
}

void Hubline::SetContext(const ContextRef& context) {
  const ContextRef home = context ? context : PeekGlobalContext();
  if (home == GetContext()) return;
  LeaveContext();
  {
    const std::lock_guard lock(context_mutex_);
    own_context_ = UnlessGlobal(context);
  }
  if (home) home->AddEndpoint(shared_from_this());
}

// A context that nobody asked for ends with its last endpoint.
void Hubline::LeaveContext() {
  const ContextRef context = GetContext();
  if (!context || !context->RemoveEndpoint(*this)) return;
  if (IsContextImplicit() && context == PeekGlobalContext() && context->GetEndpointCount() == 0) Terminate();
}

bool Hubline::HasPendingInput() const {
  return !incoming_.IsEmpty() || (stream_ && (!stream_->IsEmpty() || stream_->HasMessage()));
}

void Hubline::AppendEndpointDiagnostics(const DiagnosticsNode& parent) const {
  const ContextRef context = GetContext();
  const bool is_main = context && context->GetMainEndpoint().get() == this;
  const char* const main_note = IsContextImplicit() ? "(main, init() hasn't been called)" : "(main)";
  const DiagnosticsNode node = parent.Branch(name_, name_, is_main ? main_note : "");
  node.Branch("in", "Incoming", std::to_string(incoming_.AppendQueueDiagnostics(node / "in")));
  node.Branch("out", "Outgoing", std::to_string(outgoing_.AppendQueueDiagnostics(node / "out")));
  handlers_.AppendDiagnostics(node);
}

StEndpoint::~StEndpoint() {
  RunGuarded([this] { endpoint_->Close(); });
}

}  // namespace Tanager

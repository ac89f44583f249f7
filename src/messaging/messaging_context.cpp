#include "messaging/messaging_context.h"

#include <algorithm>
#include <random>
#include <utility>

#include "messaging/diagnostics_tree.h"
#include "messaging/endpoints/endpoint.h"
#include "messaging/messaging.h"

namespace Tanager {
namespace {

// Late answers to an earlier context must not be taken for answers to this one. So every run of a program begins
// somewhere else, and a later context counts on.
std::atomic<uint32_t>& GetFirstUnusedSerial() {
  constexpr uint32_t kHighestStart = 1 << 30;
  static std::atomic<uint32_t> serial = 1 + std::random_device()() % kHighestStart;
  return serial;
}

}  // namespace

HublineContext::HublineContext(const Specifier& program)
    : next_serial_(GetFirstUnusedSerial()), thread_(*this, program) {
  thread_.Start();
}

// The main endpoint goes last: the others tell their senders through it.
void HublineContext::Close() {
  thread_.Stop();
  const EndpointRef main = GetMainEndpoint();
  for (const EndpointRef& endpoint : GetEndpoints()) {
    if (endpoint != main) endpoint->Close();
  }
  if (main) main->Close();
}

void HublineContext::MergeFrom(HublineContext& older) {
  const std::scoped_lock lock(mutex_, older.mutex_);
  GetFirstUnusedSerial() = next_serial_ = std::max(next_serial_, older.next_serial_);
  for (EndpointRef& endpoint : std::exchange(older.endpoints_, {})) {
    if (std::ranges::count(endpoints_, endpoint) == 0) endpoints_.push_back(std::move(endpoint));
  }
  main_endpoint_ = std::move(older.main_endpoint_);
}

std::string HublineContext::GetName() const {
  const EndpointRef main = GetMainEndpoint();
  return Specifier(main ? main->GetStreamName() : thread_.GetSpecifier().GetText()).SetEndpoint("").GetText();
}

uint32_t HublineContext::NextSerialNumber() {
  const std::lock_guard lock(mutex_);
  GetFirstUnusedSerial() = next_serial_ + 1;
  return next_serial_++;
}

void HublineContext::AddEndpoint(const EndpointRef& endpoint) {
  const std::lock_guard lock(mutex_);
  endpoints_.push_back(endpoint);
}

bool HublineContext::RemoveEndpoint(const Hubline& endpoint) {
  const std::lock_guard lock(mutex_);
  if (main_endpoint_.get() == &endpoint) main_endpoint_.reset();
  return std::erase_if(endpoints_, [&](const EndpointRef& held) { return held.get() == &endpoint; }) != 0;
}

bool HublineContext::ContainsEndpoint(const Hubline& endpoint) const {
  return std::ranges::any_of(GetEndpoints(), [&](const EndpointRef& held) { return held.get() == &endpoint; });
}

std::vector<HublineContext::EndpointRef> HublineContext::GetEndpoints() const {
  const std::lock_guard lock(mutex_);
  return endpoints_;
}

HublineContext::EndpointRef HublineContext::GetEndpointAt(size_t index) const {
  const std::lock_guard lock(mutex_);
  return index < endpoints_.size() ? endpoints_[index] : nullptr;
}

HublineContext::EndpointRef HublineContext::FindEndpointByName(std::string_view name) const {
  const std::lock_guard lock(mutex_);
  const auto found = std::ranges::find(endpoints_, name, &Hubline::GetStreamName);
  return found == endpoints_.end() ? nullptr : *found;
}

HublineContext::EndpointRef HublineContext::GetMainEndpoint() const {
  const std::lock_guard lock(mutex_);
  return main_endpoint_;
}

void HublineContext::SetMainEndpoint(const EndpointRef& endpoint) {
  const std::lock_guard lock(mutex_);
  main_endpoint_ = endpoint;
}

void HublineContext::AppendContextDiagnostics(const DiagnosticsNode& parent) {
  const std::string name = GetName();
  const DiagnosticsNode node = parent.Branch("context", "Info");
  node.Leaf("name", "Name", name);
  node.Leaf("status", "Status", thread_.GetTable().GetValue(kStatusKey));
  node.Leaf("group", "Group", GetGroupOfApplication(name).group);
  node.Leaf("path", "Path", Specifier(name).GetApplicationPath());
  node.Leaf("version", "Version", "2.0");
  node.Leaf("build", "Build", "CV 3.7.46");
  {
    const std::lock_guard lock(mutex_);
    node.Leaf("nextsnr", "Next serial number", std::to_string(next_serial_ + 1));
  }
  node.Switch("logging", "Logging:", IsLogging());
  node.Leaf("now", "Now", FormatTime());
  const DiagnosticsNode messages = node.Branch("messages", "Messages");
  messages.Leaf("version", "Message Version", kMessageVersion);
  messages.Switch("authentication", "Authentication", IsAuthenticationOn());
  messages.Switch("digest", "Digest", IsDigestOn());
}

}  // namespace Tanager

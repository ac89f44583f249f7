#include "messaging/endpoints/pump_thread.h"

#include <chrono>
#include <random>

#include "messaging/diagnostics_tree.h"
#include "messaging/endpoints/endpoint.h"
#include "messaging/endpoints/thread_handlers.h"
#include "messaging/messaging_context.h"
#include "messaging/process_state.h"

namespace Tanager {
namespace {

using namespace std::chrono_literals;

constexpr auto kPumpInterval = 100ms;
constexpr auto kSetupInterval = 10ms;
constexpr int kTriesForReplyAddress = 11;

}  // namespace

HublineThread::HublineThread(HublineContext& context, const Specifier& program)
    : context_(context),
      stream_(InterAppStream::OpenInstance(ThreadAddress(program).GetText())),
      address_(stream_ ? Specifier(stream_->GetName()) : ThreadAddress(program)) {
  table_.SetValue(kEchoRequest, kEchoResponse);
  table_.SetValue(kStatusKey, "IDLE");
  InstallThreadHandlers(context, table_);
}

void HublineThread::Start() {
  if (stream_) thread_.Start([this] { Run(); });
}

void HublineThread::Stop() {
  {
    const std::lock_guard lock(sleep_mutex_);
    is_stopped_ = true;
  }
  wake_.notify_all();
  thread_.WaitForEnd();
  if (stream_) stream_->Close();
}

void HublineThread::Run() {
  while (!is_stopped_) {
    const bool is_early = IsSetupPending();
    if (!is_early) RunGuarded([this] { PumpOnce(); });  // the next turn may have more memory, or a better handler
    std::unique_lock lock(sleep_mutex_);
    wake_.wait_for(lock, is_early ? kSetupInterval : kPumpInterval, [this] { return is_stopped_.load(); });
  }
}

void HublineThread::PumpOnce() {
  while (!is_stopped_ && stream_->Read()) {
    for (Message& ping : ParseMessages(stream_->TakeBuffer())) ReplyToPing(ping);
  }
  for (const auto& endpoint : context_.GetEndpoints()) endpoint->ReadIncoming();
  table_.PurgeExpired();
  if (const HandlerRef handler = table_.FindHandler("Idle"); handler && table_.GetValue(kStatusKey) == "IDLE") {
    Message idle;
    idle.type = "Idle";
    std::string reply;
    handler->Handle(MessageKind::kIdle, idle, reply);
  }
}

std::string HublineThread::Answer(Message& ping) {
  ping.created = NowSeconds();
  const HandlerRef handler = table_.FindHandler(kMainKey);
  std::string answer;
  return handler && handler->Handle(MessageKind::kRequest, ping, answer) == 0 ? answer : "";
}

// A reply is a ping too: one to ourselves would be answered for ever.
void HublineThread::ReplyToPing(Message& ping) {
  if ((!ping.IsTrusted() && !MayGoUnsigned(ping)) || Specifier(ping.sender) == address_) return;
  const std::string answer = Answer(ping);
  std::string text;
  if (!answer.empty() && MakePingReply(ping, GetAddress(), answer).WriteMessage(text)) stream_->Send(ping.sender, text);
}

std::string HublineThread::GetAddress() const { return stream_ && stream_->IsOpen() ? address_.GetText() : ""; }

bool HublineThread::Serves(const Specifier& program) const {
  return ThreadAddress(program) == address_ || program.GetText() == context_.GetName();
}

std::string HublineThread::SendRequest(const Specifier& target, PingRequest request) {
  if (Serves(target)) {  // we may be on the very thread that would have to answer
    Message ping = MakePing(address_.GetText(), address_.GetText(), request);
    const std::string answer = Answer(ping);
    return answer == kSeeBody ? ping.body : answer;
  }
  request.is_given_up = &is_stopped_;
  std::random_device random;
  for (int tries = 0; tries < kTriesForReplyAddress; ++tries) {
    InterAppStream replies(Specifier(address_).SetEndpoint(kPingType + std::to_string(random())).GetText());
    if (replies.IsOpen()) return Ping(replies, target.GetText(), request).answer;
  }
  return "NOINTERAPPSTREAM";
}

void HublineThread::AppendDiagnostics(const DiagnosticsNode& parent) const {
  table_.AppendDiagnostics(parent.Branch("thread", "Thread", GetAddress()));
}

}  // namespace Tanager

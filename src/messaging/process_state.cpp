#include "messaging/process_state.h"

#include <chrono>
#include <condition_variable>
#include <mutex>
#include <utility>

#include "messaging/command_line.h"
#include "messaging/messaging_context.h"
#include "messaging/plain_text.h"

namespace Tanager {
namespace {

constexpr std::chrono::seconds kLongestSetup(5);

enum class Stage { kNone, kPending, kDone };

struct SetupTimes {  // in milliseconds; 0 is not yet
  double start = 0;
  double end = 0;
  double first_wait = 0;
};

struct ProcessState {
  std::mutex mutex;
  std::condition_variable setup_ended;
  Stage stage = Stage::kNone;
  SetupTimes times;
  bool is_implicit = false;
  ContextRef context;
  Thread setup_thread;
};

ProcessState& GetState() {
  static ProcessState state;
  return state;
}

// Tells a debugging tool whether setting up in the background was worth it.
void ReportSetupTime(const ProcessState& state) {
  const SetupTimes& times = state.times;
  if (times.end == 0 || !state.context) return;
  std::string report = "thread=" + FormatRounded(times.end - times.start) + "ms, ";
  if (times.first_wait == 0) {
    report += "(synchronous setup)";
  } else if (times.end < times.first_wait) {
    report += "left=" + FormatRounded(times.first_wait - times.end) + "ms";
  } else {
    report += "lost=" + FormatRounded(times.end - times.first_wait) + "ms";
  }
  state.context->GetThread().GetTable().SetValue("SETUPTIME", report);
}

bool BeginSetup() {
  ProcessState& state = GetState();
  const std::lock_guard lock(state.mutex);
  if (state.stage != Stage::kNone) return false;
  state.stage = Stage::kPending;
  state.times = {.start = NowMilliseconds()};
  return true;
}

void EndSetup() {
  ProcessState& state = GetState();
  const std::lock_guard lock(state.mutex);
  state.stage = Stage::kDone;
  state.times.end = NowMilliseconds();
  state.setup_ended.notify_all();
  ReportSetupTime(state);
}

void DoSetup(std::string_view specifier) {
  const Specifier own = Specifier::Completed(specifier);
  if (own.IsEmpty()) return;
  const std::string parameters = GetCommandLineTail();
  const auto context = std::make_shared<HublineContext>(ApplyLaunchParameters(own, parameters));
  context->GetThread().GetTable().SetValue("LAUNCHPARAMS", parameters);
  SetGlobalContext(context);
}

// However it fails, those who wait are let go, and find no context.
void RunSetup(std::string_view specifier) {
  RunGuarded([&] { DoSetup(specifier); });
  EndSetup();
}

}  // namespace

bool StartSetupThread(std::string_view specifier) {
  if (!BeginSetup()) return false;
  if (GetState().setup_thread.Start([own = std::string(specifier)] { RunSetup(own); })) return true;
  EndSetup();
  return false;
}

bool SetupSynchronously(std::string_view specifier) {
  if (!BeginSetup()) return false;
  RunSetup(specifier);
  return PeekGlobalContext() != nullptr;
}

bool IsSetupPending() {
  ProcessState& state = GetState();
  const std::lock_guard lock(state.mutex);
  return state.stage == Stage::kPending;
}

void WaitForSetup() {
  ProcessState& state = GetState();
  std::unique_lock lock(state.mutex);
  if (state.stage == Stage::kNone) return;
  if (state.times.first_wait == 0) {
    state.times.first_wait = NowMilliseconds();
    ReportSetupTime(state);
  }
  state.setup_ended.wait_for(lock, kLongestSetup, [&] { return state.stage != Stage::kPending; });
}

bool UndoSetup() {
  ProcessState& state = GetState();
  state.setup_thread.WaitForEnd();
  {
    const std::lock_guard lock(state.mutex);
    state.stage = Stage::kNone;
    state.is_implicit = false;
  }
  const bool had_context = PeekGlobalContext() != nullptr;
  SetGlobalContext(nullptr);
  return had_context;
}

ContextRef GetGlobalContext() {
  WaitForSetup();
  return PeekGlobalContext();
}

ContextRef PeekGlobalContext() {
  ProcessState& state = GetState();
  const std::lock_guard lock(state.mutex);
  return state.context;
}

// The older one is closed while it is still the process's, since its endpoints look for it there.
void SetGlobalContext(const ContextRef& context) {
  const ContextRef older = PeekGlobalContext();
  if (context == older) return;
  if (older && context) context->MergeFrom(*older);
  if (older) RunGuarded([&] { older->Close(); });
  ProcessState& state = GetState();
  const std::lock_guard lock(state.mutex);
  state.context = context;
}

void MarkContextImplicit() {
  ProcessState& state = GetState();
  const std::lock_guard lock(state.mutex);
  state.is_implicit = true;
}

bool IsContextImplicit() {
  ProcessState& state = GetState();
  const std::lock_guard lock(state.mutex);
  return state.is_implicit;
}

Specifier ApplyLaunchParameters(Specifier own, std::string_view parameters) {
  const std::vector<std::string> tokens = SplitTokens(parameters);
  for (size_t index = 0; index + 1 < tokens.size(); ++index) {
    if (tokens[index] == "-specifier") return Specifier(tokens[index + 1]);
    if (tokens[index] == "-instance") return own.SetInstance(tokens[index + 1]);
  }
  return own;
}

}  // namespace Tanager

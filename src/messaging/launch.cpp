// Whether a program runs, and starting it.
#include "messaging/connectors/application_connector.h"
#include "messaging/endpoints/endpoint.h"
#include "messaging/endpoints/library_handlers.h"
#include "messaging/messaging.h"
#include "messaging/messaging_context.h"
#include "messaging/plain_text.h"
#include "messaging/process_state.h"

namespace Tanager {
namespace {

constexpr size_t kLongestParameters = 65536;
constexpr int64_t kLaunchSeconds = 300;

std::string MakeCommandLine(const Specifier& program, std::string_view parameters) {
  std::string line = "-specifier " + program.GetText() + " -nostartupscreen";
  if (!program.GetInstance().empty()) line += " -instance " + program.GetInstance();
  if (!parameters.empty()) line.append(" ").append(parameters);
  return line;
}

// A program without arguments asks our pump thread for its command line.
bool TakesNoArguments(const Specifier& program, std::string_view parameters) {
  return Contains(parameters, "-noparam") || program.GetText() == "docwing-8.0";
}

// The message's "Received" says that the program is up.
void QueueLaunchMessage(HublineContext& context, Hubline& main, const Specifier& program, const std::string& key,
                        const std::string& arguments) {
  Message first;
  first.target = program.GetText();
  first.sender = main.GetStreamName();
  first.serial_number = context.NextSerialNumber();
  first.response_request = "Received";
  first.timeout = kLaunchSeconds;
  first.body = "// " + key + "\n// " + arguments + '\n';
  main.InstallHandler(std::make_shared<LaunchTimeoutMsgHandler>(key, first.serial_number));
  main.InstallHandler(std::make_shared<LaunchReceivedMsgHandler>(first.serial_number));
  main.GetOutgoing().Add(std::move(first));
}

}  // namespace

bool Specifier::IsRunning() const {
  if (IsEmpty()) return false;
  if (const ContextRef context = PeekGlobalContext(); context && context->GetName() == text_) return true;
  return (GetEndpoint().empty() && InterAppStream::IsReachable(ThreadAddress(*this).GetText())) ||
         InterAppStream::IsReachable(text_);
}

bool Launch(std::string_view specifier, std::string_view parameters, ContextRef context) {
  if (!context) context = GetGlobalContext();
  const auto main = context ? context->GetMainEndpoint() : nullptr;
  Specifier program = Specifier::Completed(specifier);
  if (!main || program.IsEmpty() || parameters.size() > kLongestParameters) return false;
  if (context->FindEndpointByName(program.GetText())) return false;
  if (program.SetEndpoint("").IsRunning()) return true;
  // The instance is the one part that no record vouches for: it must stay one argument.
  if (!program.IsInstalled() || program.GetInstance().find_first_of(" \"\n") != std::string::npos) return false;

  const std::string line = MakeCommandLine(program, parameters);
  const std::string key = GetLaunchInfoKey(program);
  PingTable& table = context->GetThread().GetTable();
  const bool is_on_its_way = !table.GetValue(key).empty() && main->GetOutgoing().HasMessageFor(program.GetText());
  if (is_on_its_way) return true;
  table.SetValue(key, line);
  table.SetExpiry(key, kLaunchSeconds);

  const std::string arguments = TakesNoArguments(program, parameters) ? "" : line;
  const auto connector = GetConnector();
  if (!connector || !connector->LaunchApplication(program.GetText(), arguments)) {
    table.SetValue(key, "");
    return false;
  }
  QueueLaunchMessage(*context, *main, program, key, arguments);
  return true;
}

}  // namespace Tanager

#include "messaging/endpoints/thread_handlers.h"

#include "messaging/diagnostics.h"
#include "messaging/endpoints/endpoint.h"
#include "messaging/message_log.h"
#include "messaging/messaging_context.h"
#include "messaging/plain_text.h"

namespace Tanager {
namespace {

// Lies in the main endpoint's table, and sends the reports that it is handed to a debugging tool.
class ThreadForwardMsgHandler : public MsgHandler {
 public:
  ThreadForwardMsgHandler(std::weak_ptr<Hubline> main, std::string key, std::string_view tool)
      : MsgHandler(std::move(key)), main_(std::move(main)), tool_(tool) {}

  int32_t Handle(MessageKind, Message& message, std::string&) override {
    const auto main = main_.lock();
    if (!main || !tool_.IsRunning()) return 0;
    Message report = message;
    report.target = tool_.GetText();
    report.sender = main->GetStreamName();
    report.type = "Debug";
    report.serial_number = 0;
    report.SetHeader("Command", GetType());
    main->Send(report);
    return 0;
  }

 private:
  const std::weak_ptr<Hubline> main_;
  const Specifier tool_;
};

class ThreadMainMsgHandler : public ThreadMsgHandler {
 public:
  ThreadMainMsgHandler(HublineContext& context, PingTable& table) : ThreadMsgHandler(context), table_(table) {}

  int32_t Handle(MessageKind, Message& message, std::string& reply) override {
    if (message.type != kPingType) return 0;
    const std::string request = message.GetHeader(kEchoRequest);
    if (const HandlerRef handler = request.empty() ? FindOther(message.GetHeader(kEchoResponse)) : nullptr) {
      std::string unwanted;
      return handler->Handle(MessageKind::kResult, message, unwanted);
    }
    if (const size_t sign = request.find('='); sign != request.npos) {
      reply = SwitchForwarding(request.substr(0, sign), request.substr(sign + 1));
    } else if (const HandlerRef handler = FindOther(request)) {
      return handler->Handle(MessageKind::kRequest, message, reply);
    } else {
      reply = table_.GetValue(request);
      if (reply.empty()) reply = "UNDEFINED";
    }
    return 0;
  }

 private:
  HandlerRef FindOther(std::string_view key) const { return key == kMainKey ? nullptr : table_.FindHandler(key); }

  std::string SwitchForwarding(const std::string& key, const std::string& tool) {
    if (key != kForwardMessages && key != kForwardLogs && key != kForwardErrors) return {};
    if (const auto main = context_.GetMainEndpoint(); main && tool.empty()) {
      main->GetHandlers().RemoveHandler(key, kAnySerial);
    } else if (main) {
      main->InstallHandler(std::make_shared<ThreadForwardMsgHandler>(main, key, tool));
    }
    table_.SetValue(key, tool);
    return tool;
  }

  PingTable& table_;
};

class ThreadLaunchedMsgHandler : public ThreadMsgHandler {
 public:
  explicit ThreadLaunchedMsgHandler(HublineContext& context) : ThreadMsgHandler(context, "LAUNCHED") {}

  int32_t Handle(MessageKind, Message& message, std::string& reply) override {
    context_.GetThread().GetTable().SetValue(GetLaunchInfoKey(Specifier(message.sender)), "");
    reply = GetType();
    return 0;
  }
};

class ThreadDiagnosticsMsgHandler : public ThreadMsgHandler {
 public:
  explicit ThreadDiagnosticsMsgHandler(HublineContext& context) : ThreadMsgHandler(context, "DIAGNOSTICS") {}

  int32_t Handle(MessageKind, Message& message, std::string& reply) override {
    message.body = GetDiagnostics(context_);
    reply = kSeeBody;
    return 0;
  }
};

class ThreadInfoMsgHandler : public ThreadMsgHandler {
 public:
  explicit ThreadInfoMsgHandler(HublineContext& context) : ThreadMsgHandler(context, "INFO") {}

  int32_t Handle(MessageKind, Message& message, std::string& reply) override {
    message.body = GetDiagnosticsSections(context_, message.body);
    reply = kSeeBody;
    return 0;
  }
};

}  // namespace

int32_t ThreadMsgHandler::Handle(MessageKind, Message& message, std::string& reply) {
  reply = GetType();
  const auto main = context_.GetMainEndpoint();
  if (!main) return 0;
  Message passed = message;
  passed.target = main->GetStreamName();
  passed.type = GetType();
  passed.RemoveHeader(kEchoRequest);
  passed.RemoveHeader(kEchoResponse);
  main->Send(passed);
  return 0;
}

void InstallThreadHandlers(HublineContext& context, PingTable& table) {
  table.SetHandler(kMainKey, std::make_shared<ThreadMainMsgHandler>(context, table));
  table.SetHandler("LAUNCHED", std::make_shared<ThreadLaunchedMsgHandler>(context));
  table.SetHandler("DIAGNOSTICS", std::make_shared<ThreadDiagnosticsMsgHandler>(context));
  table.SetHandler("INFO", std::make_shared<ThreadInfoMsgHandler>(context));
}

}  // namespace Tanager

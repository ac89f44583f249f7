#pragma once

#include <memory>
#include <optional>
#include <string>

#include "messaging/endpoints/handler_table.h"
#include "messaging/inter_app_stream.h"

// The handlers that messaging installs itself. They look endpoints up at every call, since they may outlive them.
namespace Tanager {

// Serves a companion: passes what it receives to the handlers of the endpoint `target`.
class ForwardToMsgHandler : public MsgHandler {
 public:
  ForwardToMsgHandler(std::string target, const MsgHandler* model);  // serves what the model serves, or every script
  int32_t Handle(MessageKind kind, Message& message, std::string& reply) override;

 private:
  const std::string target_;
};

// Serves a companion: passes what it receives to the general handler of the main endpoint.
class ForwardToMainMsgHandler : public MsgHandler {
 public:
  int32_t Handle(MessageKind kind, Message& message, std::string& reply) override;
};

// Has pings answered as the pump thread would, and sends the answer back.
class ForwardToThreadMsgHandler : public MsgHandler {
 public:
  void Attach(Hubline& endpoint) override { endpoint_ = &endpoint; }
  int32_t Handle(MessageKind kind, Message& message, std::string& reply) override;

 private:
  Hubline* endpoint_ = nullptr;
};

// Takes the last answer to a message, for whoever waits for answers that go to a general handler. "Processed" says only
// that no more will come; any other is passed on to that handler, which is one of `handlers`.
class LastAnswerMsgHandler : public MsgHandler {
 public:
  LastAnswerMsgHandler(std::string type, uint32_t serial, const HandlerTable& handlers)
      : MsgHandler(std::move(type), serial), handlers_(handlers) {}
  int32_t Handle(MessageKind kind, Message& message, std::string& reply) override;

 private:
  const HandlerTable& handlers_;
};

// These two wait for the answer to a launch message; the first that is called removes the other.
class LaunchReceivedMsgHandler : public MsgHandler {
 public:
  explicit LaunchReceivedMsgHandler(uint32_t serial) : MsgHandler("Received", serial) {}
  int32_t Handle(MessageKind kind, Message& message, std::string& reply) override;
};

// The pump thread keeps the command line under `key` no longer than this handler lives. With a `marked` specifier,
// other programs can see meanwhile that launch parameters wait for it.
class LaunchTimeoutMsgHandler : public MsgHandler {
 public:
  LaunchTimeoutMsgHandler(std::string key, uint32_t serial, std::string_view marked = {});
  ~LaunchTimeoutMsgHandler() override;
  int32_t Handle(MessageKind kind, Message& message, std::string& reply) override;

 private:
  const std::string key_;
  std::optional<InterAppStream> marker_;
};

void ClearLaunchInfo(const std::string& key);

}  // namespace Tanager

#pragma once

#include <string>

#include "messaging/endpoints/msg_handler.h"

namespace Tanager {

class HublineContext;
class PingTable;

// A handler for the pump thread's table. This one answers a ping with its type and passes it on to the main endpoint as
// a message of that type, for what only the program's own thread can do.
class ThreadMsgHandler : public MsgHandler {
 public:
  explicit ThreadMsgHandler(HublineContext& context, std::string type = kScriptType)
      : MsgHandler(std::move(type)), context_(context) {}
  int32_t Handle(MessageKind kind, Message& message, std::string& reply) override;

 protected:
  HublineContext& context_;
};

// The pings that every program answers:
//   a key of the table      its value, or what its handler says; else "UNDEFINED"
//   "LAUNCHED"              the sender needs its launch parameters no more
//   "DIAGNOSTICS", "INFO"   the whole diagnostics tree, or the sections that the body names
//   "FWDLOGS=tool"          from now on that tool hears of logs; likewise FWDMESSAGES and FWDERRORS; no tool ends it
void InstallThreadHandlers(HublineContext& context, PingTable& table);

}  // namespace Tanager

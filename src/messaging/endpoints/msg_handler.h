#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "messaging/message.h"

namespace Tanager {

class Hubline;

// Serves the messages of one type, or the one message of that type with a given serial number. It runs on the thread
// that pumps, with no lock held.
class MsgHandler {
 public:
  explicit MsgHandler(std::string type = kScriptType, uint32_t serial = kAnySerial)
      : type_(std::move(type)), serial_(serial) {}
  MsgHandler(const MsgHandler&) = delete;
  MsgHandler& operator=(const MsgHandler&) = delete;
  virtual ~MsgHandler() = default;

  const std::string& GetType() const { return type_; }
  uint32_t GetSerial() const { return serial_; }

  virtual void Attach(Hubline&) {}  // the endpoint that was made with this handler
  // Answers 0 or an error code. The sender gets `reply` with it, if it asked for "Result" or "Error".
  virtual int32_t Handle(MessageKind kind, Message& message, std::string& reply) = 0;

 private:
  const std::string type_;
  const uint32_t serial_;
};

// Shared with the call that is under way, during which a handler may be taken out of its table.
using HandlerRef = std::shared_ptr<MsgHandler>;

}  // namespace Tanager

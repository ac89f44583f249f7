#pragma once

#include <mutex>
#include <string_view>
#include <vector>

#include "messaging/endpoints/msg_handler.h"

namespace Tanager {

// The handlers of one endpoint, at most one for each type and serial number. Any thread may use it; no handler is
// destroyed under its lock.
class HandlerTable {
 public:
  // The handler for that very message, else the one for all of the type. An empty type asks only for the serial number.
  HandlerRef FindHandler(std::string_view type, uint32_t serial) const;

  HandlerRef AddHandler(HandlerRef handler);                         // answers the one that it replaces
  HandlerRef RemoveHandler(std::string_view type, uint32_t serial);  // never the one for all in place of another
  bool RemoveHandlersBySerial(uint32_t serial);                      // kAnySerial removes nothing
  void Clear();

  void AppendDiagnostics(const DiagnosticsNode& endpoint) const;

 private:
  HandlerRef TakeLocked(std::string_view type, uint32_t serial);

  mutable std::mutex mutex_;
  std::vector<HandlerRef> handlers_;
};

}  // namespace Tanager

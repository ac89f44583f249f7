/*
 * Keeps an endpoint's handlers in the order they were added and finds them by type and serial
 * number. Lookups and changes take the same mutex, which isn't recursive. Removed handlers are
 * therefore handed out or held in a local list, so that their destructors run after the lock is
 * released.
 */
#include "messaging/endpoints/handler_table.h"

#include <algorithm>
#include <iterator>

#include "foundation/exceptions.h"
#include "messaging/diagnostics_tree.h"

namespace Tanager {

HandlerRef HandlerTable::FindHandler(std::string_view type, uint32_t serial) const {
  const std::lock_guard lock(mutex_);
  HandlerRef general;
  // An exact match ends the search; a general one is only remembered. For "Result" and 7, a
  // handler for 7 wins even if the general "Result" handler was added later.
  for (auto place = handlers_.rbegin(); place != handlers_.rend(); ++place) {
    const bool has_type = (*place)->GetType() == type;
    if ((has_type || type.empty()) && (*place)->GetSerial() == serial) return *place;
    if (has_type && (*place)->GetSerial() == kAnySerial) general = *place;
  }
  return general;
}

HandlerRef HandlerTable::AddHandler(HandlerRef handler) {
  NanoTrellis::Require(handler != nullptr);
  const std::lock_guard lock(mutex_);
  // Null means either that nothing was replaced or that this very handler was there already and
  // keeps its place.
  if (std::ranges::count(handlers_, handler) != 0) return nullptr;
  HandlerRef replaced = TakeLocked(handler->GetType(), handler->GetSerial());
  handlers_.push_back(std::move(handler));
  return replaced;
}

HandlerRef HandlerTable::RemoveHandler(std::string_view type, uint32_t serial) {
  const std::lock_guard lock(mutex_);
  return TakeLocked(type, serial);
}

bool HandlerTable::RemoveHandlersBySerial(uint32_t serial) {
  if (serial == kAnySerial) return false;
  const auto waits = [&](const HandlerRef& handler) { return handler->GetSerial() == serial; };
  // Declared before the lock, so it is destroyed after it. Its references keep the handlers alive
  // through the erasure.
  std::vector<HandlerRef> removed;
  const std::lock_guard lock(mutex_);
  std::ranges::copy_if(handlers_, std::back_inserter(removed), waits);
  return std::erase_if(handlers_, waits) != 0;
}

void HandlerTable::Clear() {
  std::vector<HandlerRef> removed;
  {
    const std::lock_guard lock(mutex_);
    removed.swap(handlers_);
  }
  while (!removed.empty()) removed.pop_back();
}

void HandlerTable::AppendDiagnostics(const DiagnosticsNode& endpoint) const {
  const std::lock_guard lock(mutex_);
  const DiagnosticsNode node = endpoint.Branch("handler", "Handler", std::to_string(handlers_.size()));
  for (const HandlerRef& handler : handlers_) {
    const uint32_t serial = handler->GetSerial();
    node.Leaf(handler->GetType(), handler->GetType(),
              serial == kAnySerial ? "for all messages" : "for only msg #" + std::to_string(serial));
  }
}

HandlerRef HandlerTable::TakeLocked(std::string_view type, uint32_t serial) {
  const auto place = std::ranges::find_if(handlers_, [&](const HandlerRef& handler) {
    return handler->GetType() == type && handler->GetSerial() == serial;
  });
  if (place == handlers_.end()) return nullptr;
  HandlerRef taken = std::move(*place);
  handlers_.erase(place);
  return taken;
}

}  // namespace Tanager

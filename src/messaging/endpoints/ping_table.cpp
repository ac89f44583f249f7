#include "messaging/endpoints/ping_table.h"

#include <algorithm>
#include <utility>

#include "messaging/diagnostics_tree.h"
#include "messaging/endpoints/ping.h"
#include "messaging/plain_text.h"

namespace Tanager {
namespace {

constexpr double kShortestInterval = 10;  // milliseconds; pumps that follow closer are one burst
constexpr double kBusyFactor = 10;

template <class Entries>
auto* Find(Entries& entries, std::string_view key) {
  const auto entry = std::ranges::find_if(entries, [&](const auto& entry) { return entry.key == key; });
  return entry == entries.end() ? nullptr : &*entry;
}

}  // namespace

void PingTable::SetValue(std::string_view key, std::string_view value) {
  if (key.empty()) return;
  HandlerRef removed;  // outlives the lock
  const std::lock_guard lock(mutex_);
  if (key == kStatusKey) NoteStatus(value);
  PingData* const entry = Find(entries_, key);
  if (!entry) {
    if (!value.empty()) entries_.push_back({std::string(key), std::string(value)});
  } else if (value.empty()) {
    removed = std::move(entry->handler);
    entries_.erase(entries_.begin() + (entry - entries_.data()));
  } else {
    entry->value = value;
  }
}

void PingTable::NoteStatus(std::string_view status) {
  if (status != "PUMPING" && status != "IDLE") return;
  const double now = NowMilliseconds();
  const double last = std::exchange(last_pump_time_, now);
  const double interval = now - last;
  if (status != "PUMPING" || last <= 0 || interval <= kShortestInterval) return;
  if (average_pump_interval_ == 0) {
    average_pump_interval_ = interval;
  } else if (interval < kBusyFactor * average_pump_interval_) {
    average_pump_interval_ = (interval + average_pump_interval_) / 2;
  }
}

std::string PingTable::GetValue(std::string_view key) const {
  const std::lock_guard lock(mutex_);
  const PingData* const entry = Find(entries_, key);
  if (!entry) return {};
  const bool is_busy = key == kStatusKey && entry->value == "IDLE" && average_pump_interval_ > 0 &&
                       NowMilliseconds() - last_pump_time_ > kBusyFactor * average_pump_interval_;
  return is_busy ? "BUSY" : entry->value;
}

void PingTable::SetExpiry(std::string_view key, int64_t seconds) {
  const std::lock_guard lock(mutex_);
  if (PingData* const entry = Find(entries_, key)) entry->expiry = seconds == 0 ? 0 : MillisecondsIn(seconds);
}

void PingTable::PurgeExpired() {
  std::vector<HandlerRef> removed;
  const std::lock_guard lock(mutex_);
  const double now = NowMilliseconds();
  std::erase_if(entries_, [&](const PingData& entry) {
    const bool is_expired = entry.expiry != 0 && entry.expiry <= now;
    if (is_expired) removed.push_back(entry.handler);
    return is_expired;
  });
}

void PingTable::SetHandler(std::string_view key, HandlerRef handler) {
  const std::lock_guard lock(mutex_);
  PingData* entry = Find(entries_, key);
  if (!entry) entry = &entries_.emplace_back(PingData{std::string(key), std::string(key)});
  entry->handler.swap(handler);
}

HandlerRef PingTable::FindHandler(std::string_view key) const {
  const std::lock_guard lock(mutex_);
  const PingData* const entry = Find(entries_, key);
  return entry ? entry->handler : nullptr;
}

void PingTable::AppendDiagnostics(const DiagnosticsNode& thread) const {
  const std::lock_guard lock(mutex_);
  thread.Leaf("avgpump", "Avg. pump interval", FormatRounded(average_pump_interval_) + "ms");
  thread.Leaf("lastpump", "Last pump", FormatRounded(std::max(0.0, NowMilliseconds() - last_pump_time_)) + "ms ago");
  if (entries_.empty()) return;
  const DiagnosticsNode table = thread.Branch("ping", "Ping", std::to_string(entries_.size()));
  for (const PingData& entry : entries_) {
    const DiagnosticsNode node = table.Branch(entry.key, entry.key, entry.value);
    const auto seconds_left = int64_t((entry.expiry - NowMilliseconds()) / 1000);
    node.Leaf("timeout", "Timeout",
              entry.expiry == 0
                  ? "undefined"
                  : "in " + std::to_string(seconds_left) + "secs at " + FormatTime(NowSeconds() + seconds_left) + ';');
    node.Leaf("msghandler", "Handler", entry.handler ? "installed" : "undefined");
  }
}

}  // namespace Tanager

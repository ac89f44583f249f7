#pragma once

#include <mutex>
#include <string>
#include <string_view>
#include <vector>

#include "messaging/endpoints/msg_handler.h"

namespace Tanager {

inline constexpr char kMainKey[] = "MAIN";  // its handler gets every ping first

// What the pump thread answers pings from: values and handlers by key. Any thread may use it.
//
// "STATUS" is "PUMPING" or "IDLE", as the program sets it. It reads "BUSY" once the program has stayed away for ten
// times as long as it usually does.
class PingTable {
 public:
  void SetValue(std::string_view key, std::string_view value);  // an empty value removes the entry
  std::string GetValue(std::string_view key) const;
  void SetExpiry(std::string_view key, int64_t seconds);  // from now; 0 is never
  void PurgeExpired();

  void SetHandler(std::string_view key, HandlerRef handler);
  HandlerRef FindHandler(std::string_view key) const;

  void AppendDiagnostics(const DiagnosticsNode& thread) const;

 private:
  struct PingData {
    std::string key;
    std::string value;
    HandlerRef handler = nullptr;
    double expiry = 0;  // by NowMilliseconds; 0 is never
  };

  void NoteStatus(std::string_view status);

  mutable std::mutex mutex_;
  std::vector<PingData> entries_;
  double average_pump_interval_ = 0;  // milliseconds
  double last_pump_time_ = 0;
};

}  // namespace Tanager

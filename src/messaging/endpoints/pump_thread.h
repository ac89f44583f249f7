#pragma once

#include <atomic>
#include <condition_variable>
#include <memory>
#include <mutex>
#include <string>

#include "messaging/endpoints/guarded_thread.h"
#include "messaging/endpoints/ping.h"
#include "messaging/endpoints/ping_table.h"
#include "messaging/inter_app_stream.h"
#include "messaging/specifier.h"

namespace Tanager {

class HublineContext;

// Keeps the process answering while its program is busy. Ten times a second it answers the pings to "program#thread",
// and has the endpoints acknowledge what arrived and drop what expired. It never calls the handlers that a program
// gives its endpoints, only those of its own table; one under "Idle" is called at every turn at which the status is so.
class HublineThread {
 public:
  HublineThread(HublineContext& context, const Specifier& program);
  ~HublineThread() { Stop(); }

  void Start();
  void Stop();  // and waits for the end; the address is free afterwards
  int32_t GetErrorCode() const { return thread_.GetErrorCode(); }

  const Specifier& GetSpecifier() const { return address_; }
  std::string GetAddress() const;  // empty when it doesn't listen
  PingTable& GetTable() { return table_; }
  bool Serves(const Specifier& program) const;  // the program is this process

  // Asks the pump thread of any program, and waits for the answer: see ping.h; or "NOINTERAPPSTREAM".
  std::string SendRequest(const Specifier& target, PingRequest request);

  void AppendDiagnostics(const DiagnosticsNode& parent) const;

 private:
  void Run();
  void PumpOnce();
  std::string Answer(Message& ping);
  void ReplyToPing(Message& ping);

  HublineContext& context_;
  const std::unique_ptr<InterAppStream> stream_;  // may be none
  const Specifier address_;
  PingTable table_;
  std::mutex sleep_mutex_;
  std::condition_variable wake_;
  std::atomic<bool> is_stopped_ = false;
  Thread thread_;
};

}  // namespace Tanager

#pragma once

#include <atomic>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

#include "messaging/endpoints/pump_thread.h"

namespace Tanager {

class Hubline;

// What the endpoints of a process share: their list, the serial numbers and the pump thread, which runs from the
// constructor to Close. Any thread may use it, and an endpoint that it hands out stays valid for whoever holds it.
class HublineContext {
 public:
  using EndpointRef = std::shared_ptr<Hubline>;

  explicit HublineContext(const Specifier& program);
  void Close();  // stops the thread and closes the endpoints; its owner calls this before letting go

  // Takes over the endpoints of the context that this one replaces, and counts on from the higher serial number.
  void MergeFrom(HublineContext& older);

  std::string GetName() const;  // the program's specifier
  HublineThread& GetThread() { return thread_; }
  uint32_t NextSerialNumber();
  bool IsLogging() const { return is_logging_; }
  void SetLogging(bool is_on) { is_logging_ = is_on; }

  void AddEndpoint(const EndpointRef& endpoint);
  bool RemoveEndpoint(const Hubline& endpoint);  // false when it wasn't there
  bool ContainsEndpoint(const Hubline& endpoint) const;
  std::vector<EndpointRef> GetEndpoints() const;
  size_t GetEndpointCount() const { return GetEndpoints().size(); }
  EndpointRef GetEndpointAt(size_t index) const;  // none past the end
  EndpointRef FindEndpointByName(std::string_view name) const;
  EndpointRef GetMainEndpoint() const;
  void SetMainEndpoint(const EndpointRef& endpoint);

  void AppendContextDiagnostics(const DiagnosticsNode& parent);

 private:
  mutable std::mutex mutex_;
  uint32_t next_serial_;
  std::vector<EndpointRef> endpoints_;
  EndpointRef main_endpoint_;
  std::atomic<bool> is_logging_ = false;
  HublineThread thread_;
};

}  // namespace Tanager

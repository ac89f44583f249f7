#include <mutex>

#include "messaging/connectors/application_connector.h"
#include "messaging/connectors/installed_products.h"
#include "messaging/connectors/launch_alias_connector.h"

namespace Tanager {
namespace {

constinit std::mutex connector_mutex;
constinit std::shared_ptr<HublineConnector> process_connector;

}  // namespace

std::shared_ptr<HublineConnector> CreateConnector(std::string_view name, std::string_view owner) {
  std::shared_ptr<HublineConnector> connector;
  if (name == "WUVO") {
    connector = std::make_shared<WUVOConnector>(owner);
  } else if (name.empty() || name == "default" || name == "NBX" || name == "NBX+WUVO") {
    connector = std::make_shared<NBXConnector>(owner);
  }
  if (name == "NBX+WUVO") {
    WUVOConnector aliases(owner);
    connector->ImportFrom(aliases);
  }
  return connector && connector->IsAvailable() ? connector : nullptr;
}

std::shared_ptr<HublineConnector> GetConnector() {
  const std::lock_guard lock(connector_mutex);
  return process_connector;
}

void SetConnector(std::shared_ptr<HublineConnector> connector) {
  const std::lock_guard lock(connector_mutex);
  process_connector.swap(connector);
}

}  // namespace Tanager

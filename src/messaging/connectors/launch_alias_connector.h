#pragma once

#include "messaging/connectors/application_connector.h"

namespace Tanager {

// The programs of the user's launch folder (launch_folder.h). A member of a group is a file there,
// "Groups/qv/3/vandel-10.0". Every change is written at once; a name that would lead out of its folder is refused.
class WUVOConnector : public HublineConnector {
 public:
  using HublineConnector::HublineConnector;

  std::string GetConnectorName() const override { return "WUVO"; }
  bool AddGroupMember(const GroupEntry& entry) override;
  bool RemoveGroupMember(const GroupEntry& entry) override;

 protected:
  std::optional<ApplicationLists> LoadApplications() const override;
  bool AddApplicationRecord(HLConnectorAppInfo& record) override;
  bool RemoveApplicationRecord(const HLConnectorAppInfo& record) override;

 private:
  void Reload();  // keeps the instances, which only the lists know
};

}  // namespace Tanager

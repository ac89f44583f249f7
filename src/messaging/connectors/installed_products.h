#pragma once

#include <map>

#include "messaging/connectors/application_connector.h"
#include "messaging/connectors/product_store.h"

namespace Tanager {

// The programs that their installers have recorded in the product store. The store is theirs: what is registered here
// lasts as long as the lists, and only UnregisterAll writes. Only a master can open the store.
class NBXConnector : public HublineConnector {
 public:
  explicit NBXConnector(std::string_view owner, bool is_master = true, int scope_kind = 1);

  std::string GetConnectorName() const override;
  bool AddGroupMember(const GroupEntry& entry) override;
  bool RemoveGroupMember(const GroupEntry& entry) override;
  bool UnregisterAll() override;

 protected:
  std::optional<ApplicationLists> LoadApplications() const override;
  bool AddApplicationRecord(HLConnectorAppInfo& record) override;
  bool RemoveApplicationRecord(const HLConnectorAppInfo& record) override;
  bool ContainsApplication(const HLConnectorAppInfo& record) override;

  bool are_writes_enabled_ = false;

 private:
  using DomainIndex = std::multimap<std::string, std::string>;  // by specifier

  DomainIndex IndexDomains() const;
  bool StoreGroupEntry(const std::string& entry) const;
  bool EraseGroupEntry(const std::string& entry) const;

  const bool is_master_;
  const int scope_kind_;
  const ProductStore store_;
  std::optional<DomainIndex> known_domains_;  // while everything is unregistered
};

// Where a key is repeated, the first text counts, but the last flag or version. The domain's name serves for a missing
// specifier.
HLConnectorAppInfo ReadApplicationRecord(const std::string& domain, const ProductStore::Entries& entries);

}  // namespace Tanager

#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "messaging/connectors/application_record.h"

namespace Tanager {

// Knows which programs of the family are installed, which of them belong together, and starts them. A subclass says
// where that is kept. The lists are loaded at the first question; after a failed load the connector is unavailable, and
// answers false, nothing or the default, until InvalidateCache. Any thread may ask.
class HublineConnector {
 public:
  explicit HublineConnector(std::string_view owner) : owner_(owner) {}
  virtual ~HublineConnector() = default;

  virtual std::string GetConnectorName() const = 0;
  std::shared_ptr<const ApplicationLists> GetLists();  // as they are now; none when unavailable
  bool IsAvailable() { return GetLists() != nullptr; }
  void InvalidateCache();

  std::vector<std::string> GetApplicationSpecifiers();
  size_t GetApplicationCount() { return GetApplicationSpecifiers().size(); }
  std::string GetApplicationSpecifier(int index);  // -1 is the program that made the connector

  // Byte for byte; an instance that isn't listed is found as its program.
  std::optional<HLConnectorAppInfo> FindApplication(std::string_view specifier);
  std::string GetApplicationPath(std::string_view specifier);  // also for one of its endpoints
  std::string GetDisplayName(const std::string& name, const std::string& version, const std::string& locale);
  bool SupportsCVTK(std::string_view specifier) { return Describe(specifier).supports_cvtk; }
  bool IsShellTool(std::string_view specifier) { return Describe(specifier).is_shell_tool; }
  bool UsesMessageAuthentication(std::string_view specifier) { return Describe(specifier).message_authentication; }
  bool UsesMessageDigest(std::string_view specifier) { return Describe(specifier).message_digest; }
  std::string GetBundleIdentifier(std::string_view specifier) { return Describe(specifier).bundle_identifier; }
  std::string GetExecutableBasename(std::string_view specifier) { return Describe(specifier).executable_basename; }
  std::string GetExecutableExtension(std::string_view specifier) { return Describe(specifier).executable_extension; }
  std::string GetOMVDictionary(std::string_view specifier) { return Describe(specifier).omv_dictionary; }
  std::string GetDeveloperInstallPath(std::string_view specifier) { return Describe(specifier).developer_install_path; }

  // A shortcut "DeveloperApp.lnk" beside the program leads to a build that is started in its place.
  bool LaunchApplication(std::string_view specifier, std::string_view arguments);
  void ActivateApplication(std::string_view specifier);

  GroupEntry GetGroupOf(std::string_view member);  // the highest version that has it; empty texts when none has
  // These answer the complete specifier of an installed program, or nothing.
  std::string GetGroupMember(std::string_view name, std::string_view group, std::string_view group_version);
  // The `target` of the newest version of the group whose `anchor` isn't newer than this one; else the group's newest.
  std::string ResolveTargetInGroup(std::string_view anchor, std::string_view target, std::string_view group);

  // A shell tool gets a wrapper script beside it, which the record then names. False when nothing changes.
  bool RegisterApplication(std::string_view specifier, std::string_view path, std::string_view display_name = {},
                           bool is_shell_tool = false);
  bool RegisterApplicationInfo(HLConnectorAppInfo record);
  bool UnregisterApplication(std::string_view specifier);    // as it is listed, else in lower case
  virtual bool AddGroupMember(const GroupEntry& entry) = 0;  // the version may be empty
  virtual bool RemoveGroupMember(const GroupEntry& entry) = 0;
  // Both go on after a failure, and answer whether there was none.
  virtual bool UnregisterAll();
  bool ImportFrom(HublineConnector& other);  // of another kind

 protected:
  const std::string& GetOwner() const { return owner_; }
  bool EditLists(const std::function<bool(ApplicationLists&)>& edit);  // answers what the edit does

  virtual std::optional<ApplicationLists> LoadApplications() const = 0;
  virtual bool AddApplicationRecord(HLConnectorAppInfo& record) = 0;  // leaves the record as it is stored
  virtual bool RemoveApplicationRecord(const HLConnectorAppInfo& record) = 0;
  virtual bool ContainsApplication(const HLConnectorAppInfo&) { return false; }  // then it isn't imported

 private:
  HLConnectorAppInfo Describe(std::string_view specifier);
  std::vector<GroupEntry> GetGroupsNewestFirst();

  const std::string owner_;
  std::mutex mutex_;
  bool has_tried_loading_ = false;
  std::shared_ptr<const ApplicationLists> lists_;
};

// "NBX" (also "default" and the empty name): the installed products; "WUVO": the launch folder; "NBX+WUVO": both. None
// for another name, and for a connector that is unavailable.
std::shared_ptr<HublineConnector> CreateConnector(std::string_view name, std::string_view owner);

// The process's own, from Initialize to Terminate.
std::shared_ptr<HublineConnector> GetConnector();
void SetConnector(std::shared_ptr<HublineConnector> connector);

}  // namespace Tanager

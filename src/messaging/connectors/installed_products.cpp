#include "messaging/connectors/installed_products.h"

#include <algorithm>

#include "foundation/value_restorer.h"
#include "messaging/plain_text.h"

namespace Tanager {
namespace {

using Record = HLConnectorAppInfo;
using Entry = ProductStore::Entry;
using Entries = ProductStore::Entries;

constexpr char kGroupsDomain[] = "groups";
constexpr int kHighestScope = 4;

template <class Value>
struct Field {
  std::string_view key;
  Value Record::*member;
};

constexpr Field<std::string> kTexts[] = {
    {"Specifier", &Record::specifier},
    {"Path", &Record::path},
    {"WindowClassName", &Record::window_class_name},
    {"DisplayName", &Record::display_name},
    {"BundleIdentifier", &Record::bundle_identifier},
    {"ExecutableBasename", &Record::executable_basename},
    {"ExecutableExtensionWin", &Record::executable_extension},
    {"OMVDictionary", &Record::omv_dictionary},
    {"DeveloperInstallPath", &Record::developer_install_path},
};

constexpr Field<bool> kFlags[] = {
    {"AllowMultipleInstances", &Record::allow_multiple_instances},
    {"IsShellTool", &Record::is_shell_tool},
    {"MessageAuthentication", &Record::message_authentication},
    {"MessageDigest", &Record::message_digest},
    {"SupportsCVTK", &Record::supports_cvtk},
};

// The entries for the version and for what differs from the defaults.
Entries ToEntries(const Record& record) {
  Entries entries;
  for (const auto& text : kTexts) {
    if (!(record.*text.member).empty()) entries.push_back({std::string(text.key), record.*text.member});
  }
  entries.push_back({"HublineVersion", FormatRounded(record.hubline_version)});
  for (const auto& flag : kFlags) {
    if (record.*flag.member != Record().*flag.member)
      entries.push_back({std::string(flag.key), record.*flag.member ? "true" : "false"});
  }
  return entries;
}

std::string ReadGroupEntry(const Entry& entry) {
  const size_t root_size = std::string_view(kGroupsRoot).size();
  if (!entry.key.starts_with("Group") || entry.value.size() <= root_size) return {};
  return ToLowerASCII(entry.value.substr(root_size));
}

// The location of the package that brought a program; empty when none did.
std::string FindPayloadLocation(const std::vector<Entries>& payloads, const std::string& specifier) {
  for (const Entries& payload : payloads) {
    const std::string location = ProductStore::GetValue(payload, "Location");
    const std::string code = ProductStore::GetValue(payload, "HublineCode");
    if (!location.empty() && ToLowerASCII(code) == kConfigurationRoot + ToLowerASCII(specifier)) return location;
  }
  return {};
}

// A location with a dot is a file in a subfolder of the program's folder; another is that folder.
std::string GetPathFromPayload(const Record& record, const std::string& location) {
  const Path folder = Contains(location, ".") ? Path(location).parent_path().parent_path() : Path(location);
  if (record.executable_basename.empty() || folder.relative_path().empty()) return {};
  return folder.native() + '/' + record.GetExecutableName();
}

}  // namespace

HLConnectorAppInfo ReadApplicationRecord(const std::string& domain, const Entries& entries) {
  Record record{.omv_dictionary = ""};
  for (const Entry& entry : entries) {
    const std::string_view key = entry.key == "ProductCode" ? "Specifier" : std::string_view(entry.key);
    for (const auto& text : kTexts) {
      if (key == text.key && (record.*text.member).empty()) record.*text.member = entry.value;
    }
    for (const auto& flag : kFlags) {
      if (key == flag.key) record.*flag.member = entry.value == "true";
    }
    if (key == "HublineVersion") record.hubline_version = ReadLeadingNumber(entry.value);
  }
  record.specifier = record.specifier.empty() && domain.size() > 1 ? domain : ToLowerASCII(record.specifier);
  if (record.omv_dictionary.empty()) record.omv_dictionary = Record().omv_dictionary;
  return record;
}

NBXConnector::NBXConnector(std::string_view owner, bool is_master, int scope_kind)
    : HublineConnector(owner),
      is_master_(is_master),
      scope_kind_(scope_kind),
      store_(scope_kind >= 0 && scope_kind <= kHighestScope ? scope_kind : 1) {}

std::string NBXConnector::GetConnectorName() const {
  if (is_master_ && scope_kind_ == 1) return "NBX";
  const std::string scope = scope_kind_ == 0   ? "installer"
                            : scope_kind_ == 1 ? "quenby"
                                               : "scope" + std::to_string(scope_kind_);
  return (is_master_ ? "NBX-master-" : "NBX-cache-") + scope;
}

// A domain that can't be read costs only its own program.
std::optional<ApplicationLists> NBXConnector::LoadApplications() const {
  if (!is_master_) return {};
  const std::vector<Entries> payloads = store_.GetPayloads();
  ApplicationLists lists;
  for (const std::string& domain : store_.GetSubdomains()) {
    const std::optional<Entries> entries = store_.ReadDomain(domain);
    if (!entries) continue;
    if (domain == kGroupsDomain) {
      for (const Entry& entry : *entries) {
        if (std::string text = ReadGroupEntry(entry); !text.empty()) lists.groups.push_back(std::move(text));
      }
      continue;
    }
    Record record = ReadApplicationRecord(domain, *entries);
    if (record.path.empty()) record.path = GetPathFromPayload(record, FindPayloadLocation(payloads, record.specifier));
    if (!record.specifier.empty() && !record.path.empty()) lists.Add(record);
  }
  return lists;
}

bool NBXConnector::ContainsApplication(const Record& record) {
  return !IsAvailable() || FindApplication(record.specifier);
}

bool NBXConnector::AddApplicationRecord(Record& record) {
  if (!are_writes_enabled_) return true;
  if (record.specifier == kGroupsDomain) return false;
  Record stored = record;
  if (!FindPayloadLocation(store_.GetPayloads(), record.specifier).empty()) stored.path.clear();  // it may move
  return store_.WriteDomain(record.specifier, ToEntries(stored));
}

NBXConnector::DomainIndex NBXConnector::IndexDomains() const {
  DomainIndex domains;
  for (const std::string& domain : store_.GetSubdomains()) {
    if (const std::optional<Entries> entries = store_.ReadDomain(domain))
      domains.emplace(ReadApplicationRecord(domain, *entries).specifier, domain);
  }
  return domains;
}

// The whole domain goes, whatever it is called, so that a later program of the name inherits nothing.
bool NBXConnector::RemoveApplicationRecord(const Record& record) {
  if (!are_writes_enabled_) return true;
  const DomainIndex domains = known_domains_ ? DomainIndex() : IndexDomains();
  const auto [begin, end] = (known_domains_ ? *known_domains_ : domains).equal_range(record.specifier);
  return std::all_of(begin, end, [&](const auto& entry) { return store_.WriteDomain(entry.second, {}); });
}

bool NBXConnector::AddGroupMember(const GroupEntry& entry) {
  const auto known = GetLists();
  if (entry.group.empty() || !known) return false;
  const std::string text = entry.Join();
  if (std::ranges::count(known->groups, text) != 0) return true;
  if (are_writes_enabled_ && !StoreGroupEntry(text)) return false;
  return EditLists([&](ApplicationLists& lists) {
    lists.AddGroupEntry(text);
    return true;
  });
}

bool NBXConnector::RemoveGroupMember(const GroupEntry& entry) {
  const auto known = GetLists();
  if (entry.group.empty() || !known) return false;
  const std::string text = entry.Join();
  if (std::ranges::count(known->groups, text) == 0) return true;
  if (are_writes_enabled_ && !EraseGroupEntry(text)) return false;
  return EditLists([&](ApplicationLists& lists) { return std::erase(lists.groups, text) != 0; });
}

bool NBXConnector::StoreGroupEntry(const std::string& entry) const {
  std::optional<Entries> entries = store_.ReadDomain(kGroupsDomain);
  if (!entries) return false;
  size_t number = 0;
  while (std::ranges::count(*entries, MakeGroupKey(number), &Entry::key) != 0) ++number;
  entries->push_back({MakeGroupKey(number), kGroupsRoot + entry});
  return store_.WriteDomain(kGroupsDomain, *entries);
}

// What was only added to the lists isn't there, and needs no removal.
bool NBXConnector::EraseGroupEntry(const std::string& entry) const {
  std::optional<Entries> entries = store_.ReadDomain(kGroupsDomain);
  if (!entries) return false;
  const size_t erased = std::erase_if(*entries, [&](const Entry& line) { return ReadGroupEntry(line) == entry; });
  return erased == 0 || store_.WriteDomain(kGroupsDomain, *entries);
}

bool NBXConnector::UnregisterAll() {
  const StValueRestorer writing(are_writes_enabled_, true);
  const StValueRestorer indexing(known_domains_, std::optional(IndexDomains()));  // or each record would read them all
  return HublineConnector::UnregisterAll();
}

}  // namespace Tanager

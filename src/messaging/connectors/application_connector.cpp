#include "messaging/connectors/application_connector.h"

#include <algorithm>

#include "messaging/command_line.h"
#include "messaging/plain_text.h"
#include "messaging/shared_files.h"
#include "messaging/specifier.h"
#include "platform/programs/window_activation.h"

namespace Tanager {
namespace {

std::string GetStemOfProgram(const std::string& path) { return Contains(path, "/") ? Path(path).stem().native() : ""; }

std::string QuoteForShell(std::string_view text) {
  std::string quoted = "'";
  for (const char byte : text) quoted += byte == '\'' ? "'\\''" : std::string(1, byte);
  return quoted + '\'';
}

// An extension of three letters gives way to the script's. Answers the path to register: that of the tool itself where
// the script can't be written, or somebody's own file has its name.
std::string WriteWrapperScript(const std::string& tool) {
  constexpr size_t kDotAndThreeLetters = 4;
  Path script = tool;
  if (script.extension().native().size() == kDotAndThreeLetters) script.replace_extension();
  script += ".sh";
  const std::string text = "#!/bin/sh\nexec " + QuoteForShell(tool) + " \"$@\"\n";
  std::error_code error;
  if (exists(symlink_status(script, error)) && ReadTextFile(script) != text) return tool;
  if (!WriteTextFile(script, text)) return tool;
  using std::filesystem::perms;
  permissions(script, perms::owner_exec | perms::group_exec | perms::others_exec, std::filesystem::perm_options::add,
              error);
  return error ? tool : script.native();
}

std::string ResolveChosenSpecifier(std::string_view chosen) {
  Specifier specifier(chosen);
  specifier.Complete(Specifier::Group::kAny);
  return specifier.IsInstalled() ? specifier.GetText() : "";
}

// Goes through every well-formed entry, and counts the others as failures.
bool ForEachGroupEntry(const ApplicationLists& lists, const std::function<bool(const GroupEntry&)>& step) {
  bool has_failed = false;
  for (const std::string& text : lists.groups) {
    std::optional<GroupEntry> entry = GroupEntry::Parse(text);
    if (entry) entry->member = ToLowerASCII(entry->member);
    has_failed |= !entry || !step(*entry);
  }
  return !has_failed;
}

}  // namespace

std::shared_ptr<const ApplicationLists> HublineConnector::GetLists() {
  const std::lock_guard lock(mutex_);
  if (!has_tried_loading_) {
    if (auto loaded = LoadApplications()) lists_ = std::make_shared<ApplicationLists>(std::move(*loaded));
    has_tried_loading_ = true;
  }
  return lists_;
}

bool HublineConnector::EditLists(const std::function<bool(ApplicationLists&)>& edit) {
  const std::lock_guard lock(mutex_);
  if (!lists_) return false;
  const auto edited = std::make_shared<ApplicationLists>(*lists_);
  lists_ = edited;
  return edit(*edited);
}

void HublineConnector::InvalidateCache() {
  const std::lock_guard lock(mutex_);
  lists_.reset();
  has_tried_loading_ = false;
}

std::vector<std::string> HublineConnector::GetApplicationSpecifiers() {
  std::vector<std::string> specifiers;
  if (const auto lists = GetLists()) {
    for (const HLConnectorAppInfo& record : lists->records) specifiers.push_back(record.specifier);
  }
  return specifiers;
}

std::string HublineConnector::GetApplicationSpecifier(int index) {
  if (index == -1) return owner_;
  const std::vector<std::string> specifiers = GetApplicationSpecifiers();
  return size_t(index) < specifiers.size() ? specifiers[size_t(index)] : "";
}

std::optional<HLConnectorAppInfo> HublineConnector::FindApplication(std::string_view specifier) {
  const auto lists = GetLists();
  if (!lists || specifier.empty()) return {};
  const auto found = std::ranges::find(lists->records, specifier, &HLConnectorAppInfo::specifier);
  if (found != lists->records.end()) return *found;
  SpecifierParts parts = SpecifierParts::Of(specifier);
  if (parts.instance.empty()) return {};
  parts.instance.clear();
  return FindApplication(parts.Join());
}

HLConnectorAppInfo HublineConnector::Describe(std::string_view specifier) {
  return FindApplication(specifier).value_or(HLConnectorAppInfo{.omv_dictionary = ""});
}

std::string HublineConnector::GetApplicationPath(std::string_view specifier) {
  return Describe(TakeUpTo(specifier, '#')).path;
}

std::string HublineConnector::GetDisplayName(const std::string& name, const std::string& version,
                                             const std::string& locale) {
  const auto record = Describe(SpecifierParts{.name = name, .version = version, .locale = ToLowerASCII(locale)}.Join());
  return record.display_name.empty() ? GetStemOfProgram(record.path) : record.display_name;
}

bool HublineConnector::LaunchApplication(std::string_view specifier, std::string_view arguments) {
  const Path path = Describe(specifier).path;
  return !path.empty() &&
         StartProcess(ResolveShortcut(path.parent_path() / "DeveloperApp.lnk").value_or(path).native(), arguments);
}

void HublineConnector::ActivateApplication(std::string_view specifier) {
  platform::ActivateWindowByClass(Describe(specifier).window_class_name);
}

std::vector<GroupEntry> HublineConnector::GetGroupsNewestFirst() {
  std::vector<GroupEntry> entries;
  if (const auto lists = GetLists()) {
    for (auto text = lists->groups.rbegin(); text != lists->groups.rend(); ++text) {
      if (auto entry = GroupEntry::Parse(*text); entry && !entry->version.empty()) entries.push_back(std::move(*entry));
    }
  }
  return entries;
}

GroupEntry HublineConnector::GetGroupOf(std::string_view member) {
  SpecifierParts parts = SpecifierParts::Of(member);
  if (parts.version.empty()) parts.version = "1.0";
  GroupEntry best;
  for (const GroupEntry& entry : GetGroupsNewestFirst()) {
    if (entry.member == parts.GetNameAndVersion() && ReadLeadingNumber(entry.version) > ReadLeadingNumber(best.version))
      best = entry;
  }
  return best;
}

std::string HublineConnector::GetGroupMember(std::string_view name, std::string_view group,
                                             std::string_view group_version) {
  for (const GroupEntry& entry : GetGroupsNewestFirst()) {
    if (entry.group != group || entry.version != group_version || SpecifierParts::Of(entry.member).name != name)
      continue;
    return ResolveChosenSpecifier(Specifier::Completed(entry.member).IsInstalled() ? entry.member : name);
  }
  return ResolveChosenSpecifier(name);
}

std::string HublineConnector::ResolveTargetInGroup(std::string_view anchor, std::string_view target,
                                                   std::string_view group) {
  const SpecifierParts anchor_parts = Specifier(anchor).GetParts();
  const std::string target_name = Specifier(target).GetName();
  if (anchor_parts.name.empty() || target_name.empty()) return ResolveChosenSpecifier(target);
  const auto is_anchor = [&](const SpecifierParts& member) {
    return member.name == anchor_parts.name &&
           (anchor_parts.version.empty() ||
            ReadLeadingNumber(member.version) <= ReadLeadingNumber(anchor_parts.version));
  };

  struct Run {  // of entries with one version of the group
    std::string version = {};
    std::string target = {};
    bool has_anchor = false;
  } run;
  std::string newest;
  for (const GroupEntry& entry : GetGroupsNewestFirst()) {
    if (entry.group != group) continue;
    if (entry.version != run.version) run = {entry.version};
    const SpecifierParts member = Specifier(entry.member).GetParts();
    run.has_anchor |= is_anchor(member);
    if (member.name == target_name && run.target.empty()) run.target = entry.member;
    if (run.has_anchor && !run.target.empty()) return ResolveChosenSpecifier(run.target);
    if (newest.empty()) newest = run.target;
  }
  return ResolveChosenSpecifier(newest.empty() ? target : newest);
}

bool HublineConnector::RegisterApplication(std::string_view specifier, std::string_view path,
                                           std::string_view display_name, bool is_shell_tool) {
  return RegisterApplicationInfo({.specifier = ToLowerASCII(specifier),
                                  .path = std::string(path),
                                  .display_name = std::string(display_name),
                                  .is_shell_tool = is_shell_tool});
}

bool HublineConnector::RegisterApplicationInfo(HLConnectorAppInfo record) {
  if (record.specifier.empty() || record.path.empty() || !IsAvailable()) return false;
  if (const auto older = FindApplication(record.specifier)) {
    if (older->path == record.path) return false;
    const bool is_listed = older->specifier == record.specifier;  // or only the program of this instance is
    if (is_listed && !UnregisterApplication(record.specifier)) return false;
  }
  if (record.is_shell_tool) record.path = WriteWrapperScript(record.path);
  if (record.display_name.empty()) record.display_name = GetStemOfProgram(record.path);
  if (!AddApplicationRecord(record)) return false;
  if (!EditLists([&](ApplicationLists& lists) { return lists.Add(record); })) InvalidateCache();
  return true;
}

bool HublineConnector::UnregisterApplication(std::string_view specifier) {
  const auto record = FindApplication(specifier);
  if (!record || record->specifier != specifier) {
    const std::string registered = ToLowerASCII(specifier);
    return registered != specifier && UnregisterApplication(registered);
  }
  if (!RemoveApplicationRecord(*record)) return false;
  if (!EditLists([&](ApplicationLists& lists) { return std::erase(lists.records, *record) != 0; })) InvalidateCache();
  return true;
}

bool HublineConnector::UnregisterAll() {
  const auto lists = GetLists();
  if (!lists) return false;
  bool has_failed = false;
  for (auto record = lists->records.rbegin(); record != lists->records.rend(); ++record)
    has_failed |= !UnregisterApplication(record->specifier);
  has_failed |= !ForEachGroupEntry(*lists, [this](const GroupEntry& entry) { return RemoveGroupMember(entry); });
  InvalidateCache();
  return !has_failed;
}

bool HublineConnector::ImportFrom(HublineConnector& other) {
  if (!IsAvailable() || other.GetConnectorName() == GetConnectorName()) return false;
  const auto lists = other.GetLists();
  if (!lists) return false;
  bool has_failed = false;
  for (const HLConnectorAppInfo& record : lists->records)
    has_failed |= !ContainsApplication(record) && !RegisterApplicationInfo(record);
  has_failed |= !ForEachGroupEntry(*lists, [this](const GroupEntry& entry) { return AddGroupMember(entry); });
  return !has_failed;
}

}  // namespace Tanager

#include "messaging/connectors/launch_alias_connector.h"

#include <algorithm>

#include "messaging/connectors/launch_folder.h"
#include "messaging/plain_text.h"
#include "messaging/specifier.h"

namespace Tanager {
namespace {

using Names = std::vector<std::string>;

constexpr char kGroupsFolder[] = "Groups";

// A shortcut doesn't say what its program can do, so the older ones are listed here.
constexpr std::string_view kProgramsOfFirstProtocol[] = {
    "quay-1.0",      "weftpage-8.0", "guidepost-1.0", "larkwood-12.0", "layoutry-4.0", "layoutryserver-4.0",
    "proofhold-4.0", "vandel-9.0",   "docwing-7.0",   "cvtoolkit-1.0", "winhusk-1.0",  "husk-1.0"};
constexpr std::string_view kProgramsWithInstances[] = {"layoutryserver", "winhusk", "husk"};

double ProtocolVersionOf(const SpecifierParts& program) {
  return std::ranges::count(kProgramsOfFirstProtocol, program.GetNameAndVersion()) != 0 ? 1.0 : 2.0;
}

LaunchFolderResolver::Program ToProgram(const Specifier& specifier) {
  return {specifier.GetName(), specifier.GetVersion(), specifier.GetLocale()};
}

HLConnectorAppInfo MakeRecord(const Specifier& program, const LaunchFolderResolver::Target& target, bool is_owner) {
  const double protocol = is_owner ? 2.0 : ProtocolVersionOf(program.GetParts());
  const std::string extension = target.path.extension();
  return {.specifier = program.GetText(),
          .path = target.path,
          .window_class_name = target.window_class,
          .display_name = target.display_name,
          .hubline_version = protocol,
          .allow_multiple_instances = std::ranges::count(kProgramsWithInstances, program.GetName()) != 0,
          .message_authentication = protocol >= 2,
          .message_digest = protocol >= 2,
          .executable_basename = target.path.stem(),
          .executable_extension = extension.empty() ? extension : extension.substr(1)};
}

void CollectGroups(ApplicationLists& lists) {
  const Path root = FindEntry(GetLaunchFolder(), kGroupsFolder);
  if (!IsFolder(root)) return;
  ScanFolder(root, [&](const Path& file) {
    lists.AddGroupEntry(file.lexically_relative(root));
    return true;
  });
}

// The launch folder has no place for instances: a shortcut of theirs would take that of their program. They are known
// to this process alone.
bool IsInstance(const HLConnectorAppInfo& record) { return !SpecifierParts::Of(record.specifier).instance.empty(); }

// The folders below the launch folder, and last the file's name. A part that is optional and empty is left out.
Names GetShortcutNames(const HLConnectorAppInfo& record, const std::string& extension) {
  const SpecifierParts parts = Specifier(record.specifier).GetParts();
  Names names = {parts.name, parts.version.empty() ? "1.0" : parts.version};
  if (!parts.locale.empty()) names.push_back(parts.locale);
  const std::string stem = Contains(record.path, "/") ? Path(record.path).stem().native() : "";
  const std::string link = record.display_name.empty() ? stem : record.display_name;
  names.push_back(link.empty() ? link : link + extension);
  return names;
}

Names GetMemberNames(const GroupEntry& entry) {
  Names names = {kGroupsFolder, ToLowerASCII(entry.group)};
  if (!entry.version.empty()) names.push_back(entry.version);
  names.push_back(SpecifierParts::Of(entry.member).GetNameAndVersion());
  return names;
}

// Takes what is there in any letter case. None when a name, or a link in the place of a folder, would lead elsewhere.
std::optional<Path> Locate(const Names& names) {
  Path path = GetLaunchFolder();
  if (path.empty()) return {};
  for (const std::string& name : names) {
    if (!IsEntryName(name)) return {};
    const Path present = FindEntry(path, name);
    if (&name != &names.back() && !present.empty() && !IsFolder(present)) return {};
    path = present.empty() ? path / name : present;
  }
  return path;
}

bool DeleteWithEmptiedFolders(const Names& names) {
  std::optional<Path> path = Locate(names);
  if (!path || !DeleteFileIfExists(*path)) return false;
  for (size_t level = 1; level < names.size() && RemoveFolder(path->parent_path()); ++level) path = path->parent_path();
  return true;
}

}  // namespace

std::optional<ApplicationLists> WUVOConnector::LoadApplications() const {
  ApplicationLists lists;
  LaunchFolderResolver resolver(GetLaunchFolder());
  for (const std::string& text : resolver.ListLaunchApplications()) {
    const Specifier program(text);
    if (const auto target = resolver.ResolveLaunchTarget(ToProgram(program), ToProgram(Specifier(GetOwner()))))
      lists.Add(MakeRecord(program, *target, program.GetText() == GetOwner()));
  }
  CollectGroups(lists);
  return lists;
}

bool WUVOConnector::AddApplicationRecord(HLConnectorAppInfo& record) {
  record.hubline_version = 1.0;
  if (IsInstance(record)) return true;
  const std::optional<Path> link = Locate(GetShortcutNames(record, ""));
  return link && EnsureFolder(link->parent_path()) && CreateShortcut(*link, record.path);
}

bool WUVOConnector::RemoveApplicationRecord(const HLConnectorAppInfo& record) {
  return IsInstance(record) || (!record.path.empty() && DeleteWithEmptiedFolders(GetShortcutNames(record, ".LNK")));
}

bool WUVOConnector::AddGroupMember(const GroupEntry& entry) {
  const std::optional<Path> file = Locate(GetMemberNames(entry));
  if (!file || !EnsureFolder(file->parent_path())) return false;
  if (ResolveShortcut(*file) || !WriteTextFile(*file, "\n")) return false;  // never through a link
  Reload();
  return true;
}

bool WUVOConnector::RemoveGroupMember(const GroupEntry& entry) {
  if (!DeleteWithEmptiedFolders(GetMemberNames(entry))) return false;
  Reload();
  return true;
}

void WUVOConnector::Reload() {
  EditLists([this](ApplicationLists& lists) {
    ApplicationLists loaded = *LoadApplications();
    for (const HLConnectorAppInfo& record : lists.records) {
      if (IsInstance(record)) loaded.Add(record);
    }
    lists = std::move(loaded);
    return true;
  });
}

}  // namespace Tanager

#include "messaging/connectors/connector_report.h"

#include "foundation/markup/value_markup_writer.h"
#include "messaging/connectors/application_connector.h"
#include "messaging/diagnostics_tree.h"
#include "messaging/messaging_context.h"
#include "messaging/plain_text.h"

namespace Tanager {
namespace {

constexpr int64_t kStatusSeconds = 2;
constexpr int64_t kInfoSeconds = 10;

constexpr std::string_view kDefaultMembers[] = {"quay-2.0",      "larkwood-13.0", "layoutry-5.0", "layoutryserver-5.0",
                                                "proofhold-5.0", "vandel-10.0",   "docwing-8.0",  "cvtoolkit-2.0",
                                                "weftpage-9.0",  "winhusk-2.0",   "husk-2.0"};

// An empty value gets no line.
std::string DataLine(const std::string& key, std::string_view value) {
  return value.empty() ? "" : "\t\t<Data key=\"" + key + "\">" + EscapeMarkup(value) + "</Data>\n";
}

std::string MakeConfiguration(const std::string& payload, const std::string& code, const std::string& lines) {
  return "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<Configuration>\n" + payload + "\t<Other orvaneCode=\"" +
         EscapeMarkup(code) + "\">\n" + lines + "\t</Other>\n</Configuration>\n";
}

std::string DescribeGroups(std::vector<std::string> entries) {
  if (entries.empty()) {
    for (const std::string_view member : kDefaultMembers) entries.push_back("qv/3/" + std::string(member));
  }
  std::string lines;
  for (size_t index = 0; index < entries.size(); ++index)
    lines += DataLine(MakeGroupKey(index), kGroupsRoot + Specifier(entries[index]).GetParts().GetNameAndVersion());
  return MakeConfiguration("", kConfigurationRoot + std::string("groups"), lines);
}

std::string DescribeApplication(const HLConnectorAppInfo& record) {
  std::string lines = DataLine("Specifier", record.specifier);
  lines += DataLine("WindowClassName", record.window_class_name);
  lines += DataLine("BundleIdentifier", record.bundle_identifier);
  lines += DataLine("DisplayName", record.display_name);
  if (record.hubline_version != 1.0) lines += DataLine("HublineVersion", FormatRounded(record.hubline_version));
  if (record.allow_multiple_instances) lines += DataLine("AllowMultipleInstances", "true");
  if (record.is_shell_tool) lines += DataLine("IsShellTool", "true");
  if (!record.message_authentication) lines += DataLine("MessageAuthentication", "false");
  if (!record.message_digest) lines += DataLine("MessageDigest", "false");
  if (!record.supports_cvtk) lines += DataLine("SupportsCVTK", "false");
  lines += DataLine("ExecutableBasename", record.executable_basename);
  if (!record.executable_basename.empty()) lines += DataLine("ExecutableExtensionWin", record.executable_extension);
  if (record.omv_dictionary != "none") lines += DataLine("OMVDictionary", record.omv_dictionary);
  lines += DataLine("DeveloperInstallPath", record.developer_install_path);
  const std::string code = kConfigurationRoot + record.specifier;
  return MakeConfiguration("\t<Payload>\n" + DataLine("HublineCode", code) + "\t</Payload>\n\n", code, lines);
}

std::string GetSection(HublineContext& context, const Specifier& program, const std::string& section) {
  HublineThread& thread = context.GetThread();
  if (!thread.Serves(program)) return thread.SendRequest(program, {"INFO", kInfoSeconds, false, section});
  std::string tree;
  const DiagnosticsNode root(tree, '/' + program.GetText());
  section == "context" ? context.AppendContextDiagnostics(root) : thread.AppendDiagnostics(root);
  return tree;
}

// What a program says of itself, without what its record has shown. A word like "Timeout" is no line.
void AppendSections(HublineContext& context, const Specifier& program, const DiagnosticsNode& running) {
  for (const std::string section : {"context", "thread"}) {
    const std::string tree = GetSection(context, program, section);
    for (std::string_view rest = tree; !rest.empty();) {
      const std::string_view text = TakeUpTo(rest, '\n');
      const DiagnosticsLine line = ParseDiagnosticsLine(text);
      const bool is_shown = line.path == '/' + program.GetText() || line.label == "Name" || line.label == "Path" ||
                            line.label == "Status";
      if (line.path.starts_with('/') && !(is_shown && section == "context")) running.Adopt(text);
    }
  }
}

// Answers whether the program runs.
bool AppendApplication(HublineConnector& connector, HublineContext& context, const HLConnectorAppInfo& record,
                       const DiagnosticsNode& targets) {
  const Specifier program(record.specifier);
  const bool is_running = program.IsRunning();
  const std::string status = is_running ? context.GetThread().SendRequest(program, {kStatusKey, kStatusSeconds}) : "";
  const DiagnosticsNode list = targets / (is_running ? "running" : "installed");
  const DiagnosticsNode node = list.Branch(program.GetText(), program.GetText(), status);
  const auto leaf_if_any = [&](const std::string& name, std::string_view label, const std::string& value) {
    if (!value.empty()) node.Leaf(name, label, value);
  };
  leaf_if_any("group", "Group", connector.GetGroupOf(program.GetText()).group);
  node.Leaf("path", "Path", record.path);
  leaf_if_any("displayname", "Display Name",
              connector.GetDisplayName(program.GetName(), program.GetVersion(), program.GetLocale()));
  node.Switch("authentication", "MsgAuthentication", record.message_authentication);
  node.Switch("digest", "MsgDigest", record.message_digest);
  node.Switch("cvtk", "CVTK", record.supports_cvtk);
  leaf_if_any("bundleid", "BundleID", record.bundle_identifier);
  node.Leaf("status", "Status", is_running ? status : "(not running)");
  if (is_running) AppendSections(context, program, list);
  if (!record.executable_basename.empty()) node.Leaf("exename", "ExeName", record.GetExecutableName());
  return is_running;
}

void AppendGroups(const std::vector<std::string>& entries, const DiagnosticsNode& targets) {
  if (entries.empty()) return targets.Leaf("groups", "Groups", "(no groups defined)");
  const DiagnosticsNode groups = targets.Branch("groups", "Groups", std::to_string(entries.size()));
  std::optional<std::string> last_branch;
  for (const std::string& entry : entries) {
    const size_t member_start = entry.rfind('/') + 1;
    const std::string member = entry.substr(member_start);
    std::string branch = entry.substr(0, member_start);
    std::erase(branch, '/');
    if (branch != last_branch) groups.Branch(branch, branch, ';' + member);
    (groups / branch).Leaf(member, member, "");
    last_branch = branch;
  }
}

}  // namespace

std::string BuildConfigurationXML(HublineConnector& connector, std::string_view key) {
  if (key == "groups") {
    const auto lists = connector.GetLists();
    return lists ? DescribeGroups(lists->groups) : "";
  }
  const auto record = connector.FindApplication(key);
  return record ? DescribeApplication(*record) : "";
}

void AppendConnectorDiagnostics(HublineConnector& connector, HublineContext& context, const DiagnosticsNode& parent) {
  const auto loaded = connector.GetLists();
  const ApplicationLists lists = loaded ? *loaded : ApplicationLists();
  const DiagnosticsNode targets = parent.Branch("targets", "Targets", std::to_string(lists.records.size()));
  const auto write_counts = [&](size_t installed, size_t running) {
    targets.Branch("installed", "Installed", std::to_string(installed));
    targets.Branch("running", "Running", std::to_string(running));
  };
  targets.Leaf("connector", "Connector", connector.GetConnectorName());
  write_counts(0, 0);  // a tool needs the branches before their children
  size_t running = 0;
  for (const HLConnectorAppInfo& record : lists.records)
    running += AppendApplication(connector, context, record, targets);
  write_counts(lists.records.size() - running, running);
  AppendGroups(lists.groups, targets);
}

}  // namespace Tanager

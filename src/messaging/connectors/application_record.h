#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Tanager {

inline constexpr char kConfigurationRoot[] = "/orvane/hubline/";  // with a specifier behind it, a program's code
inline constexpr char kGroupsRoot[] = "/orvane/hubline/groups/";

// What is known of one installed program.
struct HLConnectorAppInfo {
  std::string specifier = {};
  std::string path = {};
  std::string window_class_name = {};
  std::string bundle_identifier = {};
  std::string display_name = {};
  double hubline_version = 2.0;  // of the protocol that it speaks
  bool allow_multiple_instances = false;
  bool is_shell_tool = false;
  bool supports_cvtk = true;  // the script editor can drive it
  bool message_authentication = true;
  bool message_digest = true;
  std::string executable_basename = {};
  std::string executable_extension = {};
  std::string omv_dictionary = "none";  // the script editor's description of its objects
  std::string developer_install_path = {};

  std::string GetExecutableName() const;

  friend bool operator==(const HLConnectorAppInfo&, const HLConnectorAppInfo&) = default;
};

// A group is a suite of programs that belong together. "qv/3/vandel-10.0": version 3 of qv has vandel-10.0.
struct GroupEntry {
  // Splits the text at the first and the last slash; none without one. With a single slash there is no version.
  static std::optional<GroupEntry> Parse(std::string_view text);
  std::string Join() const;  // the group in lower case; of the member, name and version

  std::string group = {};
  std::string version = {};
  std::string member = {};
};

std::string MakeGroupKey(size_t number);  // "Group007"

struct ApplicationLists {
  bool Add(const HLConnectorAppInfo& record);    // false when an equal one is there
  void AddGroupEntry(const std::string& entry);  // once, and at its place in byte order

  std::vector<HLConnectorAppInfo> records;
  std::vector<std::string> groups;  // those of a group stand together, the newest last
};

}  // namespace Tanager

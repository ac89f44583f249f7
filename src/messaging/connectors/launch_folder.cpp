#include "messaging/connectors/launch_folder.h"

#include <algorithm>

#include "messaging/identity.h"
#include "messaging/plain_text.h"

namespace Tanager {
namespace {

using Program = LaunchFolderResolver::Program;

// A whole locale before its language.
constexpr std::pair<std::string_view, std::string_view> kLocales[] = {
    {"zh_tw", "zh_TW"}, {"zh", "zh_CN"}, {"da", "da_DK"}, {"de", "de_DE"}, {"en_us", "en_US"}, {"en", "en_IE"},
    {"es", "es_ES"},    {"fi", "fi_FI"}, {"fr", "fr_FR"}, {"it", "it_IT"}, {"ja", "ja_JP"},    {"ko", "ko_KR"},
    {"nl", "nl_NL"},    {"no", "no_NO"}, {"nb", "no_NO"}, {"nn", "no_NO"}, {"pt", "pt_BR"},    {"sv", "sv_SE"},
};

bool HasExtension(const Path& file, std::string_view extension) {
  return ToLowerASCII(file.filename().native()).ends_with(extension);
}

bool IsOverride(const Path& shortcut) {
  const std::string name = shortcut.filename();
  const std::string end = name.substr(name.size() - std::min(name.size(), std::string_view("override.lnk").size()));
  return end.starts_with("override") || end.starts_with("OVERRIDE");
}

bool IsOrdinaryShortcut(const Path& file) { return HasExtension(file, ".lnk") && !IsOverride(file); }

// The paths below are empty where there is nothing; nothing is found in an empty one.

Path FindFile(const Path& folder, const FileFilter& is_wanted) {
  for (const Path& entry : ListFolder(folder)) {
    if (!IsFolder(entry) && is_wanted(entry)) return entry;
  }
  return {};
}

Path FindSubfolder(const Path& folder, std::string_view name) {
  const Path entry = FindEntry(folder, name);
  return IsFolder(entry) ? entry : Path();
}

Path FindHighestVersion(const Path& folder) {
  const auto version_of = [](const Path& path) { return ReadLeadingNumber(path.filename().native()); };
  Path highest;
  for (const Path& entry : ListFolder(folder)) {
    if (IsFolder(entry) && version_of(entry) > version_of(highest)) highest = entry;
  }
  return highest;
}

struct Finding {
  Path shortcut;
  Path alias = {};
};

// The shallowest shortcut wins: the name's folder, then the version's, then the locale's.
Finding SearchLaunchLevels(const Path& name_folder, const Program& program, const FileFilter& is_wanted) {
  if (Path shortcut = FindFile(name_folder, is_wanted); !shortcut.empty()) return {shortcut};
  const Path version_folder =
      program.version.empty() ? FindHighestVersion(name_folder) : FindSubfolder(name_folder, program.version);
  Finding finding{FindFile(version_folder, is_wanted),
                  FindFile(version_folder, [](const Path& file) { return HasExtension(file, ".wcl"); })};
  if (finding.shortcut.empty()) {
    const std::string locale = program.locale.empty() ? LocaleOfLanguage(GetSystemLocale()) : program.locale;
    finding.shortcut = FindFile(FindSubfolder(version_folder, locale), is_wanted);
  }
  return finding;
}

}  // namespace

std::vector<std::string> LaunchFolderResolver::ListLaunchApplications() const {
  std::vector<std::string> specifiers;
  ScanFolder(folder_, [&](const Path& file) {
    const bool is_shortcut = file.native().ends_with(".lnk") || file.native().ends_with(".LNK");
    if (is_shortcut && !IsOverride(file) && file.parent_path() != folder_) {
      std::string& specifier = specifiers.emplace_back(file.parent_path().lexically_relative(folder_));
      std::ranges::replace(specifier, '/', '-');
    }
    return true;
  });
  return specifiers;
}

auto LaunchFolderResolver::ResolveLaunchTarget(const Program& wanted, const Program& owner) -> std::optional<Target> {
  if (wanted.name.empty()) return {};
  if (const auto known = cache_.find({wanted, owner}); known != cache_.end()) return known->second;
  const std::optional<Target> target = Search(wanted, owner);
  if (target) cache_.insert({{wanted, owner}, *target});
  return target;
}

// An override that is there but leads to no program is not passed over: its owner wants no other.
auto LaunchFolderResolver::Search(const Program& wanted, const Program& owner) const -> std::optional<Target> {
  const std::string override_name = ToLowerASCII(wanted.name) + " override.lnk";
  const auto is_override = [&](const Path& file) { return ToLowerASCII(file.filename().native()) == override_name; };
  const Path owner_folder = owner.name.empty() ? folder_ : FindSubfolder(folder_, owner.name);
  if (const Finding found = SearchLaunchLevels(owner_folder, owner, is_override); !found.shortcut.empty()) {
    const std::optional<Path> program = ResolveShortcut(found.shortcut);
    if (!program || IsFolder(*program / "")) return {};
    return Target{*program, wanted.name, ""};
  }

  const Finding found = SearchLaunchLevels(FindSubfolder(folder_, wanted.name), wanted, IsOrdinaryShortcut);
  const std::optional<Path> program = ResolveShortcut(found.shortcut);
  if (!program) return {};
  return Target{*program, found.alias.empty() ? wanted.name : found.alias.stem().native(), found.shortcut.stem()};
}

std::string LocaleOfLanguage(std::string_view user_locale) {
  const std::string locale = ToLowerASCII(user_locale);
  for (const auto& [spoken, folder] : kLocales) {
    if (spoken == locale || spoken == locale.substr(0, locale.find('_'))) return std::string(folder);
  }
  return {};
}

}  // namespace Tanager

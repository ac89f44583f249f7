#include "platform/programs/installed_browsers.h"

#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <map>
#include <sstream>

#include "platform/standard_folders.h"
#include "platform/text/ascii.h"
#include "platform/text/text_cutting.h"

namespace platform {
namespace {

namespace fs = std::filesystem;
using Texts = std::vector<std::string>;

constexpr char kWebAddresses[] = "x-scheme-handler/http";

// Leaves out empty parts.
Texts Split(std::string_view text, char separator) {
  Texts parts;
  std::istringstream in{std::string(text)};
  for (std::string part; std::getline(in, part, separator);) {
    if (!part.empty()) parts.push_back(part);
  }
  return parts;
}

Texts SplitVariable(const char* name, const char* missing) {
  const char* value = std::getenv(name);
  return Split(value && *value ? value : missing, ':');
}

// The user's own, then the system's. Relative ones are to be ignored.
Texts ListFolders(const std::string& own, const char* variable, const char* missing) {
  Texts folders = SplitVariable(variable, missing);
  folders.insert(folders.begin(), own);
  std::erase_if(folders, [](const std::string& folder) { return !folder.starts_with('/'); });
  return folders;
}

// Empty for what can't be read, or is too large to be an entry.
std::string ReadText(const fs::path& file) {
  constexpr uintmax_t kLargest = 1 << 20;
  std::error_code error;
  if (fs::file_size(file, error) > kLargest) return {};  // also when it is no regular file
  std::ostringstream text;
  text << std::ifstream(file).rdbuf();
  return text.str();
}

// The "key=value" lines below the line "[group]".
std::map<std::string, std::string> ReadGroup(std::string_view text, std::string_view heading) {
  std::map<std::string, std::string> values;
  bool inside = false;
  for (const std::string& line : Split(text, '\n')) {
    const size_t equals = line.find('=');
    if (line.starts_with('[')) {
      inside = TrimLine(line) == heading;
    } else if (inside && equals != line.npos) {
      values.emplace(TrimLine(line.substr(0, equals)), TrimLine(line.substr(equals + 1)));
    }
  }
  return values;
}

// A value has escapes of its own ("\s", "\\"), below those of the command's quotes.
std::string Unescape(std::string_view value) {
  std::string text;
  for (size_t i = 0; i < value.size(); ++i) {
    const bool escape = value.substr(i).starts_with("\\s") || value.substr(i).starts_with("\\\\");
    if (escape) ++i;
    text += escape && value[i] == 's' ? ' ' : value[i];
  }
  return text;
}

Texts SplitCommand(std::string_view command) {
  Texts words(1);
  bool quoted = false;
  for (size_t i = 0; i < command.size(); ++i) {
    if (command[i] == '"') {
      quoted = !quoted;
    } else if (command[i] == ' ' && !quoted) {
      words.emplace_back();
    } else {
      if (quoted && command[i] == '\\' && i + 1 < command.size()) ++i;
      words.back() += command[i];
    }
  }
  std::erase(words, "");
  return words;
}

// Empty when there is none that can be run.
std::string FindProgram(const std::string& name) {
  if (name.find('/') != name.npos) return name.starts_with('/') && IsRunnableFile(name) ? name : "";
  for (const std::string& folder : ListFolders({}, "PATH", "/usr/local/bin:/usr/bin:/bin")) {
    if (const std::string path = fs::path(folder) / name; IsRunnableFile(path)) return path;
  }
  return {};
}

// Entries by their IDs, where "-" stands for the step into a folder. An earlier folder's entry hides a later one's.
std::map<std::string, fs::path> ListEntries(const Texts& folders) {
  std::map<std::string, fs::path> entries;
  for (const std::string& folder : folders) {
    std::error_code error;
    fs::recursive_directory_iterator file(folder, fs::directory_options::skip_permission_denied, error);
    for (; !error && file != fs::end(file); file.increment(error)) {
      std::string id = file->path().lexically_relative(folder);
      std::ranges::replace(id, '/', '-');
      if (id.ends_with(".desktop")) entries.emplace(id, file->path());
    }
  }
  return entries;
}

// The IDs of the entries that user, desktop and system prefer, in this order.
Texts ListPreferredEntries(const Texts& entry_folders) {
  Texts names;
  for (const std::string& desktop : SplitVariable("XDG_CURRENT_DESKTOP", "")) {
    names.push_back(ToLowerASCII(desktop) + "-mimeapps.list");
  }
  names.push_back("mimeapps.list");

  Texts folders = ListFolders(GetConfigurationFolder(), "XDG_CONFIG_DIRS", "/etc/xdg");
  folders.insert(folders.end(), entry_folders.begin(), entry_folders.end());
  std::string ids;
  for (const std::string& folder : folders) {
    for (const std::string& name : names)
      ids += ReadGroup(ReadText(fs::path(folder) / name), "[Default Applications]")[kWebAddresses] + ';';
  }
  return Split(ids, ';');
}

}  // namespace

bool IsRunnableFile(const std::string& path) {
  std::error_code error;
  return fs::is_regular_file(path, error) && access(path.c_str(), X_OK) == 0;
}

std::string GetBrowserOfDesktopEntry(std::string_view text) {
  std::map<std::string, std::string> entry = ReadGroup(text, "[Desktop Entry]");
  if (entry["Hidden"] == "true" || entry["NoDisplay"] == "true" || entry["Terminal"] == "true") return {};
  if (std::ranges::count(Split(entry["MimeType"], ';'), kWebAddresses) == 0) return {};
  const Texts words = SplitCommand(Unescape(entry["Exec"]));
  const auto is_field_code = [](const std::string& word) { return word.size() == 2 && word[0] == '%'; };
  return !words.empty() && std::all_of(words.begin() + 1, words.end(), is_field_code) ? words[0] : "";
}

std::vector<std::string> FindInstalledBrowsers() {
  Texts folders = ListFolders(GetDataFolder(), "XDG_DATA_DIRS", "/usr/local/share:/usr/share");
  for (std::string& folder : folders) folder += "/applications";
  std::map<std::string, fs::path> entries = ListEntries(folders);
  Texts ids = ListPreferredEntries(folders);
  for (const auto& [id, file] : entries) ids.push_back(id);

  Texts browsers;
  for (const std::string& id : ids) {
    const std::string program = FindProgram(GetBrowserOfDesktopEntry(ReadText(entries[id])));
    if (!program.empty() && std::ranges::count(browsers, program) == 0) browsers.push_back(program);
  }
  return browsers;
}

}  // namespace platform

#include "platform/standard_folders.h"

#include <dlfcn.h>
#include <pwd.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iomanip>
#include <sstream>

namespace platform {

namespace {

// A folder from the environment; relative ones are to be ignored.
std::string FolderFromEnvironment(const char* name) {
  const char* value = std::getenv(name);
  if (!value || value[0] != '/') return {};
  std::string folder = value;
  while (folder.size() > 1 && folder.back() == '/') folder.pop_back();
  return folder;
}

std::string GetHomeFolder() {
  std::string home = FolderFromEnvironment("HOME");
  if (!home.empty()) return home;
  const passwd* user = getpwuid(geteuid());
  return user && user->pw_dir ? user->pw_dir : "";
}

std::string GetBaseFolder(const char* variable, const char* below_home) {
  std::string folder = FolderFromEnvironment(variable);
  if (!folder.empty()) return folder;
  std::string home = GetHomeFolder();
  return home.empty() ? home : home + below_home;
}

// The file has lines like XDG_PICTURES_DIR="$HOME/Pictures"; a backslash protects the character behind it.
std::string GetUserFolder(const std::string& name) {
  std::ifstream file(GetConfigurationFolder() + "/user-dirs.dirs");
  const std::string start = "XDG_" + name + "_DIR=";
  for (std::string line; std::getline(file, line);) {
    if (!line.starts_with(start)) continue;
    std::string folder;
    std::istringstream(line.substr(start.size())) >> std::quoted(folder);
    if (folder.starts_with("$HOME")) folder.replace(0, 5, GetHomeFolder());
    if (folder.size() > 1 && folder.ends_with('/')) folder.pop_back();
    if (folder.starts_with('/')) return folder;
  }
  return GetHomeFolder();
}

}  // namespace

std::string GetConfigurationFolder() { return GetBaseFolder("XDG_CONFIG_HOME", "/.config"); }
std::string GetDataFolder() { return GetBaseFolder("XDG_DATA_HOME", "/.local/share"); }
std::string GetDocumentsFolder() { return GetUserFolder("DOCUMENTS"); }
std::string GetPicturesFolder() { return GetUserFolder("PICTURES"); }

std::vector<std::string> GetSystemDataFolders() {
  const char* const value = std::getenv("XDG_DATA_DIRS");
  std::istringstream list(value && *value ? value : "/usr/local/share:/usr/share");
  std::vector<std::string> folders;
  for (std::string folder; std::getline(list, folder, ':');) {
    if (folder.starts_with('/')) folders.push_back(folder);
  }
  return folders;
}

std::string GetTemporaryFolder() {
  std::string folder = FolderFromEnvironment("TMPDIR");
  return folder.empty() ? "/tmp" : folder;
}

std::string GetProgramFolder() { return std::filesystem::path(GetProgramPath()).parent_path().string(); }

std::string GetProgramPath() {
  std::error_code error;
  return std::filesystem::read_symlink("/proc/self/exe", error).string();
}

std::string GetLibraryPath() {
  static const char anchor = 0;
  Dl_info library;
  std::error_code error;
  return dladdr(&anchor, &library) ? std::filesystem::absolute(library.dli_fname, error).string() : "";
}

}  // namespace platform

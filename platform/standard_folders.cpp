#include "platform/standard_folders.h"

#include <pwd.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>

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

}  // namespace

std::string GetConfigurationFolder() {
  std::string folder = FolderFromEnvironment("XDG_CONFIG_HOME");
  if (!folder.empty()) return folder;
  std::string home = GetHomeFolder();
  return home.empty() ? home : home + "/.config";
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

}  // namespace platform

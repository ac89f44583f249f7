#include "host/user_settings.h"

#include <unistd.h>

#include <cerrno>
#include <filesystem>

#include "host/failure.h"
#include "host/file_bytes.h"
#include "platform/standard_folders.h"

namespace fs = std::filesystem;

namespace {

fs::path GetFolder() {
  return fs::path(platform::GetConfigurationFolder()) / "Orvane/Orvane Vandel QV3 XJ/Orvane Vandel QV3 XJ Settings";
}

}  // namespace

void MakeUserSettingsFolder() {
  const fs::path folder = GetFolder();
  if (!folder.is_absolute()) throw Failure("your settings can't be kept: you have no home folder");
  std::error_code error;
  fs::create_directories(folder, error);
  if (!error && access(folder.c_str(), W_OK) != 0) error.assign(errno, std::generic_category());
  if (error) throw Failure("your settings can't be kept: " + folder.string() + ": " + SystemReason(error));
}

#include "host/user_settings.h"

#include <filesystem>

#include "platform/standard_folders.h"

void MakeUserSettingsFolder() {
  const std::filesystem::path parent = platform::GetConfigurationFolder();
  std::error_code ignored;
  if (!parent.empty())
    create_directories(parent / "Orvane/Orvane Vandel QV3 XJ/Orvane Vandel QV3 XJ Settings", ignored);
}

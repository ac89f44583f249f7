#include "document/settings/plugin_folders.h"

#include "document/host_services.h"

namespace {

DirectoryPath Ask(DirectoryPath (HostServices::*get_folder)(bool) const, bool create) {
  const HostServices* services = HostServices::GetInstance();
  return services ? (services->*get_folder)(create) : DirectoryPath();
}

}  // namespace

DirectoryPath GetPluginSettingsFolder(bool create) { return Ask(&HostServices::GetSettingsFolder, create); }
DirectoryPath GetOptimizedSettingsFolder(bool create) { return Ask(&HostServices::GetOptimizedSettingsFolder, create); }
DirectoryPath GetOptimizedColorsFolder(bool create) { return Ask(&HostServices::GetOptimizedColorsFolder, create); }
DirectoryPath GetSharedSettingsFolder(bool create) { return Ask(&HostServices::GetSharedSettingsFolder, create); }
DirectoryPath GetUserSettingsFolder(bool create) { return Ask(&HostServices::GetUserSettingsFolder, create); }
DirectoryPath GetSharedColorsFolder(bool create) { return Ask(&HostServices::GetSharedColorsFolder, create); }
DirectoryPath GetUserColorsFolder(bool create) { return Ask(&HostServices::GetUserColorsFolder, create); }

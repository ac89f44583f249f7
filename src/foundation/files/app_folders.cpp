#include "foundation/files/app_folders.h"

#include <algorithm>
#include <filesystem>

#include "foundation/files/file_system.h"
#include "foundation/text/native_text.h"
#include "foundation/text/text_comparison.h"

namespace {

// The same in every language, so that settings are found again when it changes.
constexpr std::string_view kPresets = "Presets";
constexpr std::string_view kOutputSettings = "Optimized Output Settings";
constexpr std::string_view kColorSwatches = "Color Swatches";
constexpr std::string_view kMaker = "Orvane";
constexpr std::string_view kHost = "Orvane Vandel QV3 XJ";

// The name as the disk spells it; empty when the folder has no such entry.
std::string FindName(const DirectoryPath& folder, std::string_view name) {
  if (ContainsEntry(folder, name)) return std::string(name);
  if (!Exists(folder)) return {};
  std::u16string wanted = NativeToWString(name);
  std::vector<std::string> names = ListFolder(folder);
  auto found = std::ranges::find_if(
      names, [&](const std::string& entry) { return EqualsIgnoreCase(NativeToWString(entry), wanted); });
  return found != names.end() ? *found : std::string();
}

// A new user may not even have a configuration folder. One that another program has just made is the one we want.
DirectoryPath CreateSubfolder(const DirectoryPath& parent, std::string_view name) {
  DirectoryPath folder(parent, name);
  WithFileErrors(FileUse::kWriting, folder.GetText(),
                 [&] { std::filesystem::create_directories(folder.GetEntryText()); });
  return folder;
}

}  // namespace

DirectoryPath FindOrCreateSubfolder(const DirectoryPath& parent, std::string_view name, bool create) {
  if (parent.IsEmpty()) return {};
  std::string found = FindName(parent, name);
  if (found.empty()) return create ? CreateSubfolder(parent, name) : DirectoryPath();
  DirectoryPath folder(parent, found);
  std::error_code no_matter;
  if (std::filesystem::is_directory(folder.GetEntryText(), no_matter)) return folder;
  if (create) throw FileNotFoundException(folder.GetUnicodePath());  // a file, or a link that leads nowhere
  return {};
}

DirectoryPath GetPresetsFolder(const DirectoryPath& application_folder, bool create) {
  return FindOrCreateSubfolder(application_folder, kPresets, create);
}

DirectoryPath GetOutputSettingsFolder(const DirectoryPath& application_folder, bool create) {
  return FindOrCreateSubfolder(GetPresetsFolder(application_folder, create), kOutputSettings, create);
}

DirectoryPath GetColorSwatchesFolder(const DirectoryPath& application_folder, bool create) {
  return FindOrCreateSubfolder(GetPresetsFolder(application_folder, create), kColorSwatches, create);
}

DirectoryPath GetUserAppDataFolder() { return GetStandardFolder(StandardFolder::kApplicationData); }

DirectoryPath GetHostSettingsRoot(bool create) {
  DirectoryPath maker = FindOrCreateSubfolder(GetUserAppDataFolder(), kMaker, create);
  return FindOrCreateSubfolder(maker, kHost, create);
}

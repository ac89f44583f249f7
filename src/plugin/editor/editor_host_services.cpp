#include "plugin/editor/editor_host_services.h"

#include "foundation/files/app_folders.h"
#include "foundation/files/file_system.h"
#include "framework/core/framework_host.h"

NanoTrellis::UnicodeString EditorHostServices::GetHostName() const {
  return NanoTrellis::LocalizeStringKey("$$$/Trimwell/VandelHostName=Orvane Vandel");
}

// Folder names don't follow the language, or the user's presets would stay behind.
DirectoryPath EditorHostServices::GetOptimizedSettingsFolder(bool create) const {
  return GetPresetFolder("Optimized Settings", create);
}

DirectoryPath EditorHostServices::GetOptimizedColorsFolder(bool create) const {
  return GetPresetFolder("Optimized Colors", create);
}

void EditorHostServices::ShowMessage(const NanoTrellis::UnicodeString& text) const { DisplayAlert(text, false); }

// Files that the user has already aren't replaced by those of the application.
DirectoryPath EditorHostServices::GetPresetFolder(std::string_view name, bool create) const {
  const DirectoryPath of_editor = FindOrCreateSubfolder(GetPresetsFolder(GetHostFolder(), false), name, false);
  const DirectoryPath of_user = FindOrCreateSubfolder(GetHostSettingsRoot(create), name, create);
  if (of_user.IsEmpty()) return of_editor;
  return of_editor.IsEmpty() || CopyFilesTo(of_user, of_editor) ? of_user : of_editor;
}

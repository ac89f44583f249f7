#pragma once

#include <map>
#include <optional>

#include "foundation/files/file_path.h"
#include "foundation/initializer.h"
#include "framework/core/properties/property_scope.h"
#include "target_settings/target_settings.h"

// Carries the last-used settings of each format, and the last format, from one run to the next. Trouble with the file
// stops nothing: formats that can't be read start with their defaults, and a damaged file is kept under another name.
class PersistLastUsedSettings {
 public:
  void Load(const FilePath& file);  // which may be missing, or the empty path
  bool HasChanged() const;          // since then
  void Save(const FilePath& file);  // what hasn't changed stays as the file had it

 private:
  void LoadProperties(const FilePath& file);

  PropertyScope properties_{"RecentlyUsedSettings"};
  std::map<FileFormat, TargetSettings> loaded_;
  std::optional<FileFormat> loaded_format_;
  bool may_save_ = false;
};

// Loads them at the start of a run, from the application's settings folder, and saves them at its end if they changed.
SInitializer MakeLastUsedSettingsInitializer();

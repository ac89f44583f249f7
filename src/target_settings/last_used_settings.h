#pragma once

#include <map>

#include "target_settings/target_settings.h"

// The settings that each format was last used with, for as long as the program runs. A format that wasn't used yet has
// its default ones. Not for several threads at once.

TargetSettings GetLastUsedTargetSettings(FileFormat format);
TargetSettings GetLastUsedTargetSettings();  // of the format stored last

FileFormat GetLastFileFormat();
void SetLastFileFormat(FileFormat format);

// Remembers the settings without the edits and channels that belong to one picture. A custom palette isn't remembered
// at all.
void StoreLastUsedTargetSettings(const TargetSettings& settings);

// For the length of a block nothing was used yet, so that what happens there is the same for every user. Formats that
// are stored in the block stay so afterwards; the others come back.
class StFreshLastUsedSettings {
 public:
  StFreshLastUsedSettings();
  ~StFreshLastUsedSettings();
  StFreshLastUsedSettings(const StFreshLastUsedSettings&) = delete;
  StFreshLastUsedSettings& operator=(const StFreshLastUsedSettings&) = delete;

 private:
  std::map<FileFormat, TargetSettings> settings_before_;
  FileFormat format_before_;
};

// Changes to another format: what both use stays, the rest becomes as the new format was last used.
void ConvertTargetSettingsToFormat(TargetSettings& settings, FileFormat format);

#pragma once

#include <map>
#include <optional>

#include "target_settings/target_settings.h"

// The settings that each format was last used with, for as long as the program runs. A format that wasn't used yet has
// its default ones. Not for several threads at once.

TargetSettings GetLastUsedTargetSettings(FileFormat format);
TargetSettings GetLastUsedTargetSettings();  // of the format stored last

// Nothing until the user has chosen one.
std::optional<FileFormat> GetLastFileFormat();
void SetLastFileFormat(std::optional<FileFormat> format);

void ForgetLastUsedSettings();

// Remembers the settings without the edits and channels that belong to one picture. A custom palette isn't remembered
// at all.
void StoreLastUsedTargetSettings(const TargetSettings& settings);

struct LastUsedSettings {
  std::map<FileFormat, TargetSettings> settings;
  std::optional<FileFormat> format;
};

// For the length of a block nothing was used yet, so that what happens there is the same for every user, and leaves no
// trace.
class StFreshLastUsedSettings {
 public:
  StFreshLastUsedSettings();
  ~StFreshLastUsedSettings();
  StFreshLastUsedSettings(const StFreshLastUsedSettings&) = delete;
  StFreshLastUsedSettings& operator=(const StFreshLastUsedSettings&) = delete;

 private:
  LastUsedSettings before_;
};

// For the length of a window. What was used there to look at it is gone at the end of the block, and only what the user
// chose counts.
class StChosenLastUsedSettings {
 public:
  StChosenLastUsedSettings();
  ~StChosenLastUsedSettings();
  StChosenLastUsedSettings(const StChosenLastUsedSettings&) = delete;
  StChosenLastUsedSettings& operator=(const StChosenLastUsedSettings&) = delete;

  // Settings that the user has left as he found them say nothing about other documents.
  void Choose(const TargetSettings& found, const TargetSettings& left);

 private:
  LastUsedSettings next_;
};

// Changes to another format: what both use stays, the rest becomes as the new format was last used.
void ConvertTargetSettingsToFormat(TargetSettings& settings, FileFormat format);

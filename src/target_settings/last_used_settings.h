#pragma once

#include <initializer_list>
#include <map>
#include <optional>

#include "target_settings/target_settings.h"

// The settings that each format was last used with, for as long as the program runs. A format that wasn't used yet has
// its default ones. Not for several threads at once.

TargetSettings GetLastUsedTargetSettings(FileFormat format);
TargetSettings GetLastUsedTargetSettings();  // of the format stored last

FileFormat GetLastFileFormat();
void SetLastFileFormat(FileFormat format);

bool HasLastUsedSettings();  // of any format
void ForgetLastUsedSettings();

// Remembers the settings without the edits and channels that belong to one picture. A custom palette isn't remembered
// at all.
void StoreLastUsedTargetSettings(const TargetSettings& settings);

struct LastUsedSettings {
  std::map<FileFormat, TargetSettings> settings;
  FileFormat format = FileFormat::kGIF;
};

// For the length of a block nothing was used yet, so that what happens there is the same for every user. Formats that
// are stored in the block stay so afterwards; the others come back.
class StFreshLastUsedSettings {
 public:
  StFreshLastUsedSettings();
  ~StFreshLastUsedSettings();
  StFreshLastUsedSettings(const StFreshLastUsedSettings&) = delete;
  StFreshLastUsedSettings& operator=(const StFreshLastUsedSettings&) = delete;

 private:
  LastUsedSettings before_;
};

// For the length of a run that the user may give up. What he has only looked at then doesn't count as used: the format
// is that of before the run again, and so are the settings of each format, but for those that he has left otherwise.
class StRevocableLastUsedSettings {
 public:
  StRevocableLastUsedSettings();
  ~StRevocableLastUsedSettings();
  StRevocableLastUsedSettings(const StRevocableLastUsedSettings&) = delete;
  StRevocableLastUsedSettings& operator=(const StRevocableLastUsedSettings&) = delete;

  void GiveUp(std::initializer_list<TargetSettings> only_seen);  // takes effect at the end of the block

 private:
  LastUsedSettings before_;
  std::optional<LastUsedSettings> only_seen_;
};

// Changes to another format: what both use stays, the rest becomes as the new format was last used.
void ConvertTargetSettingsToFormat(TargetSettings& settings, FileFormat format);

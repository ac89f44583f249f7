#pragma once

#include <optional>
#include <span>

#include "target_settings/target_settings.h"

// The settings that each format was last used with, for as long as the program runs. A format that wasn't used yet has
// its default ones. Not for several threads at once.

TargetSettings GetLastUsedTargetSettings(FileFormat format);
TargetSettings GetLastUsedTargetSettings();  // of the format stored last

// Nothing until the user has chosen one.
std::optional<FileFormat> GetLastFileFormat();
void SetLastFileFormat(std::optional<FileFormat> format);

void ForgetLastUsedSettings();

// The settings for other documents: without channels, edits of colours and a custom palette, in whose place they get
// what it was before.
TargetSettings WithoutPicture(const TargetSettings& settings);
void StoreLastUsedTargetSettings(const TargetSettings& settings);  // without the picture's own

// The next document begins with what the user has `left`; but where that is still what this one has brought along, with
// his own settings as before. `found` is what it had for its slices, and both are without the picture's own.
void KeepTargetSettings(std::span<const TargetSettings> found, const TargetSettings& left);

// Changes to another format: what both use stays, the rest becomes as the new format was last used.
void ConvertTargetSettingsToFormat(TargetSettings& settings, FileFormat format);
// The same, with `next` in place of those settings.
TargetSettings ContinueWith(TargetSettings next, const TargetSettings& before);

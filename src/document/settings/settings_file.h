#pragma once

#include "foundation/files/file_path.h"
#include "target_settings/target_settings.h"

// The settings of one target as a file of their own (.cps): big-endian, behind a version.
bool IsSettingsFile(const FilePath& file);                                    // by its name
void SaveSettingsFile(const FilePath& file, const TargetSettings& settings);  // an old one stays until the new is whole
TargetSettings LoadSettingsFile(const FilePath& file);

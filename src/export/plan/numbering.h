#pragma once

#include "html/text/name_suffixes.h"
#include "webdoc/output/output_settings.h"

// How numbers are written that make names different; a stored choice that has no meaning counts as the default.
inline int32_t GetNumbering(const FileSavingSettings& settings) {
  const int32_t behavior = settings.duplicate_file_name_behavior;
  return behavior >= 0 && behavior <= 6 ? behavior : 1;
}

// Behaviours 0 and 1 replace files that exist, 1 after a question; the others find a free name.
inline bool AvoidsExistingFiles(const FileSavingSettings& settings) { return GetNumbering(settings) > 1; }
inline bool AsksBeforeReplacing(const FileSavingSettings& settings) { return GetNumbering(settings) == 1; }

#pragma once

#include "target_settings/target_settings.h"

// What settings need to know of a format that isn't built in.
struct AddedFormat {
  FormatCapabilities capabilities = {};
  TargetSettings default_settings = MakeDefaultSettings(FileFormat::kJPEG);
};

// Whoever keeps such formats says at start-up how they are found: null for an unknown code. What is found must stay
// where it is.
using AddedFormatFinder = const AddedFormat* (*)(FileFormat format);
void SetAddedFormatFinder(AddedFormatFinder finder);

const AddedFormat* FindAddedFormat(FileFormat format);  // null when there is none

#pragma once

#include "foundation/text/unicode_string.h"
#include "target_settings/target_settings.h"

// What a file that was just read is like: the settings that would write it again, and the texts that it holds.
struct CFileFormatInfo {
  TargetSettings settings;
  NanoTrellis::UnicodeString caption;
  NanoTrellis::UnicodeString copyright;
};

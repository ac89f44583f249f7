// What settings are called beneath a preview.
#pragma once

#include "framework/core/texts/zstring.h"
#include "target_settings/target_settings.h"

ZString GetUnknownText();  // "--"

ZString GetFormatName(FileFormat format);                // unknown for kNone, empty for a number that is no format
ZString GetPaletteName(const TargetSettings& settings);  // empty when it has none, or nobody knows the named one

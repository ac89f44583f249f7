#pragma once

#include "target_settings/color_tables/color_table.h"

// Palettes that everybody knows. Calls return handles on one shared body.
ColorTable MakeMacOSSystemColorTable();
ColorTable MakeWindowsSystemColorTable();
ColorTable MakeWebColorTable();  // the 216 colours whose channels are multiples of 51, white first
ColorTable MakeBlackWhiteColorTable();

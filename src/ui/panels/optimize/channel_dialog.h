#pragma once

#include "target_settings/zoned_settings.h"

class DialogContext;

// Lets the user choose what steers a setting pixel by pixel, and between which values. `zones` and `setting` change
// only with OK, which answers true. Previews are made by changing the settings of the document's selected slices: the
// caller stores what is to hold afterwards, whatever the answer.
bool RunOptimizationChannelDialog(DialogContext& context, Zone zone, ZonedSettings& zones, int32_t& setting);

#pragma once

#include "imaging/pixels/tiles/channel.h"
#include "target_settings/color_tables/color_table.h"

// Leaves in `colors` only the entries that `indexes` show inside `cell`, in their order, and answers the indexes of the
// shorter table there. A palette may serve many slices, of which each file needs a part.
Tamarind::Channel KeepUsedColors(const Tamarind::Channel& indexes, const GRect& cell, ColorTable& colors);

// Says in words how a channel steers a setting.
#pragma once

#include "framework/core/texts/zstring.h"
#include "target_settings/mixed_settings.h"

class CImage;

ZString ChannelNameForID(const CImage& image, int32_t id);  // empty when there is no such channel

// The setting where the channel is white; 0 for the weight of colours, which has none.
int32_t GetZoneSetting(const TargetSettings& settings, Zone zone);
// Slices that differ keep what they have, unless it was changed for the first.
void ChangeZone(Zone zone, int32_t setting, const ZonedInfo& info, CMixedOptimizationSettings& mixed);

// Describes the settings of the first slice. Channel and range are named only when they are the whole truth.
ZString MakeZoneCaption(const CMixedOptimizationSettings& mixed, Zone zone, const ZString& channel_name);

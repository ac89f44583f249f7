#pragma once

#include <optional>

#include "imaging/core/pixels/channel.h"
#include "optimise/settings/zoned_settings.h"

class CImage;

// The channel that steers a setting pixel by pixel, over the whole image; nothing when the zone isn't active. A channel
// that the image doesn't have raises an OperationFailedException.
std::optional<Tamarind::Channel> MakeZoneChannel(const ZonedSettings& settings, Zone zone, const CImage& image);

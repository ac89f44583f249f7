#pragma once

#include <optional>
#include <utility>

#include "imaging/pixels/tiles/channel.h"
#include "optimise/keyed_cache.h"
#include "target_settings/zoned_settings.h"

class CImage;
class CImageDocData;

// The channel that steers a setting pixel by pixel, over the whole image. Nothing when the setting holds for all of it:
// the zone isn't active, or the image has none of the texts and shapes that it emphasises. A channel that the image
// doesn't have raises an OperationFailedException. `spread` is how far the emphasis of texts and vectors
// reaches beyond them, if not as far as an export has it for the zone.
std::optional<Tamarind::Channel> MakeZoneChannel(const ZonedInfo& info, Zone zone, const CImage& image,
                                                 std::optional<int32_t> spread = {});

// Keeps such channels. Several threads may ask for what was asked for before; the first time belongs to the thread that
// owns the document.
class ZoneChannelCache {
 public:
  explicit ZoneChannelCache(const CImageDocData& document) : document_(document) {}

  // Null when the setting holds for the whole image; good until the cache is next changed.
  const Tamarind::Channel* Get(Zone zone, const ZonedInfo& info);

  void InvalidateEmphasis();  // after a change of the layers
  void Trim();
  void Clear() { channels_.Clear(); }

 private:
  const CImageDocData& document_;
  KeyedCache<std::pair<Zone, ZonedInfo>, std::optional<Tamarind::Channel>> channels_;
};

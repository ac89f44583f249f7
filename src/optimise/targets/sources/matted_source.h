#pragma once

#include "foundation/regions/gregion.h"
#include "imaging/pixels/tiles/image_tile_array.h"
#include "target_settings/target_settings.h"

class LProgressScope;

// The pixels of a region as a full-colour format encodes them: with their transparency when the settings keep it, else
// opaque over the matte colour.
Tamarind::ImageTileArray MakeMattedSource(const Tamarind::ImageTileArray& source, const GRegion& region,
                                          const TargetSettings& settings, LProgressScope* progress = nullptr);

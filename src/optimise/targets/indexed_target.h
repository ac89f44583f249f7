#pragma once

#include <memory>
#include <optional>

#include "foundation/regions/gregion.h"
#include "imaging/core/pixels/image_tile_array.h"
#include "optimise/palette/matte_spec.h"
#include "optimise/palette/nearest_color_cache.h"
#include "target_settings/apply_color_table_control.h"
#include "target_settings/target_settings.h"

class LProgressScope;

// What a lossy frame follows.
struct PreviousFrame {
  Tamarind::ImageTileArray pixels;
  Tamarind::Channel indexes;   // what became of them
  bool shows_through = false;  // the file writes transparent pixels where nothing changes
};

// Everything that an indexed picture is made of. Making it touches nothing else, so that many pictures can be made side
// by side.
struct IndexedTargetSource {
  Tamarind::ImageTileArray pixels;
  GRegion region;
  TargetSettings settings;
  EditedColorTable tables;
  std::shared_ptr<const CNearestColorCache> search;   // over the generated table
  const Tamarind::Channel* dither_weights = nullptr;  // of the zone that steers the dithering
  const Tamarind::Channel* lossy_weights = nullptr;   // of the zone that steers the loss
  std::optional<PreviousFrame> previous;              // for frames with loss
};

// How the pixels of a target count when a palette is made for it; `is_animation` when frames that differ go into one
// file.
MatteSpec MakeMatteSpec(const TargetSettings& settings, bool is_animation);

// The picture as entries of the final table, over the bounds of the region.
Tamarind::Channel MakeIndexedTarget(const IndexedTargetSource& source, LProgressScope* progress = nullptr);

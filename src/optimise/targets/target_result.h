#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "foundation/regions/gregion.h"
#include "imaging/pixels/tiles/image_tile_array.h"
#include "target_settings/color_tables/color_table.h"

class LProgressScope;

// What the file of one cell holds of a frame with loss.
struct FrameArea {
  GRect rect = {};           // in image coordinates
  bool is_restored = false;  // to the background, before the next frame is drawn
  int64_t bytes = 0;         // as counted while the entries were chosen
};

// An optimised picture over the bounds of its target, in image coordinates: entries of a palette, or pixels.
struct TargetResult {
  Tamarind::Channel indexes = {};
  ColorTable colors = {};             // the final table that they were made for
  std::vector<FrameArea> areas = {};  // with loss: one for each cell of the request
  std::optional<Tamarind::ImageTileArray> pixels = {};

  // Puts what it shows in a region into the same place of RGB pixels with transparency.
  void CopyTo(Tamarind::ImageTileArray& destination, const GRegion& region, LProgressScope* progress) const;
};

using TargetResultRef = std::shared_ptr<const TargetResult>;

// RGB pixels with every channel 0, which take no memory until they are written to.
Tamarind::ImageTileArray MakeTransparentPixels(const GRect& bounds);

#pragma once

#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "foundation/regions/gregion.h"
#include "imaging/core/animation/frame_info.h"
#include "imaging/pixels/tiles/image_tile_array.h"
#include "optimise/dither/quantizer.h"
#include "optimise/palette/inverse_color_map.h"
#include "optimise/palette/matte_spec.h"
#include "optimise/palette/nearest_color_cache.h"
#include "optimise/targets/target_result.h"
#include "target_settings/color_tables/apply_color_table_control.h"
#include "target_settings/target_settings.h"

class LProgressScope;

// What a frame follows.
struct PreviousFrame {
  Tamarind::ImageTileArray pixels;
  TargetResultRef result;  // what became of them
};

// The place of a frame with loss in its animation, and how the file will hold it.
struct AnimationContext {
  std::optional<PreviousFrame> previous = {};
  std::optional<Tamarind::ImageTileArray> next = {};
  FrameDisposal disposal = FrameDisposal::kLeave;
  bool crop_to_changes = false;
  bool shows_through = false;  // the file writes transparent pixels where nothing changes
};

// Everything that an indexed picture is made of. Making it touches nothing else, so that many pictures can be made side
// by side.
struct IndexedTargetSource {
  Tamarind::ImageTileArray pixels;
  GRegion region;
  std::span<const GRect> cells;  // with loss: the files that the region is cut into
  TargetSettings settings;
  EditedColorTable tables;
  std::shared_ptr<const CNearestColorCache> search;     // over the generated table;
  std::shared_ptr<const CInverseColorMap> inverse_map;  // for fast diffusion this in its place
  const Tamarind::Channel* dither_weights = nullptr;    // of the zone that steers the dithering
  const Tamarind::Channel* lossy_weights = nullptr;     // of the zone that steers the loss
  std::vector<NativeQuad> flat_colors;                  // with loss: those of large areas
  AnimationContext animation;
};

// How the pixels of a target count when a palette is made for it; `is_animation` when frames that differ go into one
// file.
MatteSpec MakeMatteSpec(const TargetSettings& settings, bool is_animation);

// The picture without loss, as entries of the final table.
TargetResult MakeIndexedTarget(const IndexedTargetSource& source, LProgressScope* progress = nullptr);

// The steps of making it, which pictures with loss share: how pixels that aren't opaque are settled, what a quantizer
// for rows of this width needs, and the entries that it finds for a region, over the bounds of that.
MatteSpec MakeQuantizerMatte(const IndexedTargetSource& source);
QuantizerTarget MakeQuantizerTarget(const IndexedTargetSource& source, int32_t width);
Tamarind::Channel QuantizeToIndexes(const IndexedTargetSource& source, const GRegion& region, CQuantizer& quantizer,
                                    LProgressScope* progress);

#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "foundation/regions/gregion.h"
#include "imaging/core/animation/frame_info.h"
#include "imaging/core/image_ids.h"
#include "optimise/source_dependence.h"
#include "target_settings/target_settings.h"

// The rectangles that a target is cut into, a file each. All requests for a group share them.
using TargetCells = std::shared_ptr<const std::vector<GRect>>;

// What an optimised picture depends on. Requests for the same picture are equal, whatever they were asked for:
// TargetRequestMaker makes them so that they hold only what counts, and of equal frames the first stands for all.
struct TargetRequest {
  TargetSettings settings;
  FrameSetID frame_set;
  int32_t frame = 0;
  GRegion region;
  TargetCells cells = {};                     // null when the pixels are the same however the region is cut
  std::vector<FrameDisposal> disposals = {};  // of all frames, for an animation with loss
  std::vector<FrameDisposal> trail = {};      // the same, for a picture with what earlier frames have left behind
  std::vector<FrameSetID> palette_sets = {};  // all that share one palette, when they do
  bool browser_dither = false;                // as a display of 216 colours shows it

  std::span<const GRect> GetCells() const { return cells ? *cells : std::span<const GRect>(); }
  SourceDependence GetDependence() const;

  friend bool operator<(const TargetRequest& a, const TargetRequest& b);
};

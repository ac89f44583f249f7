#pragma once

#include <cstdint>
#include <tuple>

#include "foundation/regions/gregion.h"
#include "imaging/core/image_ids.h"
#include "target_settings/target_settings.h"

// What an optimised picture depends on. Requests for the same picture are equal, whatever they were asked for:
// CTargetManager makes them so that settings hold what the format uses, and of equal frames the first stands for all.
struct TargetRequest {
  TargetSettings settings;
  FrameSetID frame_set;
  int32_t frame = 0;
  GRegion region;

  friend bool operator<(const TargetRequest& a, const TargetRequest& b) {
    const auto order = [](const TargetRequest& request) {
      return std::tie(request.frame_set, request.frame, request.region, request.settings);
    };
    return order(a) < order(b);
  }
};

// A frame of a GIF that is left in place shows through the transparent pixels of those after it.
#pragma once

#include <span>
#include <vector>

#include "optimise/targets/target_request.h"
#include "optimise/targets/target_result.h"

// What a viewer shows at each frame of `played`, given the frames as they go into its files. It follows the writer's
// own plan, since what a frame takes away is the rectangle that it was cropped to.
std::vector<TargetResult> PlayFrames(const TargetRequest& played, std::span<const TargetResultRef> frames,
                                     LProgressScope& progress);

#pragma once

#include <cstdint>
#include <functional>
#include <memory>

#include "imaging/pixels/tiles/channel.h"

namespace Tamarind {

// Makes a channel from a function that computes its rows. The work is cut into bands of one row of tiles, which are
// spread over the cores: `compute` is called on several threads and may only read what they share. Rows lie one behind
// the other. Progress is reported, and the user's cancel noticed, on the calling thread.
using BandProcedure = std::function<void(const GRect& band, uint8_t* pixels)>;
Channel MakeChannelInBands(const GRect& bounds, const BandProcedure& compute, LProgressScope* progress = nullptr);

// The pixels of a rectangle, one row behind the other. The user can cancel on the way.
std::unique_ptr<uint8_t[]> ReadChannelInBands(const Channel& channel, const GRect& rect, EdgeMode edge,
                                              LProgressScope& progress);

}  // namespace Tamarind

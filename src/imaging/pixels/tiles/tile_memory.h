#pragma once

#include <cstddef>
#include <cstdint>

// Memory for the pixels of one tile. A picture has thousands of them, so they are cut out of large blocks, which the
// system hands over much faster than many small ones. A block goes back when none of its tiles is in use.
namespace TileMemory {

inline constexpr size_t kTileBytes = 128 * 128;

uint8_t* Take();  // its bytes are not set
void GiveBack(uint8_t* tile);

}  // namespace TileMemory

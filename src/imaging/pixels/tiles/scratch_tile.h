#pragma once

#include "foundation/memory/scratch_memory.h"
#include "imaging/pixels/tiles/image_tile.h"

namespace Tamarind {

// A tile with memory of its own, taken from the scratch pool for as long as the object lives.
class StScratchImageTile : private StScratchBuffer, public ImageTile {
 public:
  StScratchImageTile(const GRect& bounds, const ColorSpace* space, bool with_mask);
};

// The same for the first piece of a large rectangle (see GetTileChunkRect). Walk the rest in pieces of this size, with
// SetBoundsAndRelayout() for each.
class StScratchImageSubTile : public StScratchImageTile {
 public:
  StScratchImageSubTile(const GRect& whole, const ColorSpace* space, bool with_mask);
};

}  // namespace Tamarind

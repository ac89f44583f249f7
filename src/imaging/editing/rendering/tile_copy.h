#pragma once

#include "imaging/core/pixels/scratch_tile.h"

// The pixels that a tile has now, in scratch memory.
class StTileCopy : public Tamarind::StScratchImageTile {
 public:
  explicit StTileCopy(const ImageTile& source)
      : StScratchImageTile(source.GetBounds(), source.GetColorSpace(), source.HasMask()) {
    CopyPixelsFrom(source);
  }
};

#pragma once

#include <optional>

#include "imaging/pixels/tiles/scratch_tile.h"

// The pixels that a tile has now, in scratch memory.
class StTileCopy : public Tamarind::StScratchImageTile {
 public:
  explicit StTileCopy(const ImageTile& source)
      : StScratchImageTile(source.GetBounds(), source.GetColorSpace(), source.HasMask()) {
    CopyPixelsFrom(source);
  }
};

// The same only if it is wanted; else it takes no memory, and there is no tile.
class StOptionalImageTile {
 public:
  StOptionalImageTile(bool wanted, const Tamarind::ImageTile& source) {
    if (wanted) copy_.emplace(source);
  }

  Tamarind::ImageTile* Get() { return copy_ ? &*copy_ : nullptr; }

 private:
  std::optional<StTileCopy> copy_;
};

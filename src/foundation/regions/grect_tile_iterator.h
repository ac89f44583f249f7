#pragma once

#include <algorithm>
#include <cstdint>

#include "foundation/regions/grect.h"
#include "foundation/rounding.h"

// Walks a rectangle in tiles, row by row from the top left. The last tiles of a row and a column may be smaller:
//   for (GRectTileIterator tile(bounds, 128, 128); tile.More(); tile.Next()) Work(*tile);
class GRectTileIterator {
 public:
  GRectTileIterator(const GRect& bounds, int32_t tile_width, int32_t tile_height)
      : bounds_(bounds), width_(tile_width), height_(tile_height), tile_(TileAt(bounds.left, bounds.top)) {}

  bool More() const { return tile_.left < bounds_.right && tile_.top < bounds_.bottom; }
  const GRect& operator*() const { return tile_; }
  void Next() {
    tile_ = tile_.right < bounds_.right ? TileAt(tile_.right, tile_.top) : TileAt(bounds_.left, tile_.bottom);
  }

  int64_t CountTiles() const {
    if (bounds_.IsEmpty()) return 0;
    return DivideUp(int64_t(bounds_.right) - bounds_.left, width_) *
           DivideUp(int64_t(bounds_.bottom) - bounds_.top, height_);
  }

 private:
  GRect TileAt(int32_t left, int32_t top) const {
    return {left, top, int32_t(std::min(int64_t(left) + width_, int64_t(bounds_.right))),
            int32_t(std::min(int64_t(top) + height_, int64_t(bounds_.bottom)))};
  }

  GRect bounds_;
  int32_t width_;
  int32_t height_;
  GRect tile_;
};

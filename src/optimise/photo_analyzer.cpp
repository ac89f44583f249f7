#include "optimise/photo_analyzer.h"

#include <algorithm>
#include <cstdint>

#include "imaging/core/image/image.h"
#include "imaging/pixels/tiles/image_tile_array.h"

namespace {

// The mean difference of neighbours that differ but little.
class SmallDifferences {
 public:
  void Add(const Tamarind::ImageTile& tile, int32_t rows, int32_t columns, ptrdiff_t to_neighbour) {
    for (int32_t y = 0; y < rows; ++y) {
      const ptrdiff_t row = y * tile.GetRowBytes();
      const uint8_t *red = tile.GetPlane(0) + row, *green = tile.GetPlane(1) + row, *blue = tile.GetPlane(2) + row;
      int32_t sum = 0, count = 0;
      for (int32_t x = 0; x < columns; ++x) {
        const auto square = [&](const uint8_t* plane) {
          const int difference = plane[x] - plane[x + to_neighbour];
          return difference * difference;
        };
        const int difference = square(red) + square(green) + square(blue);
        const bool is_small = difference < 144;
        sum += is_small ? difference : 0;
        count += is_small;
      }
      sum_ += sum;
      count_ += count;
    }
  }

  bool LooksLikePhoto() const { return count_ > 0 && sum_ >= 7 * count_; }

 private:
  int64_t sum_ = 0;
  int64_t count_ = 0;
};

bool HasTransparentPixel(const Tamarind::ImageTile& tile) {
  if (!tile.HasMask()) return false;
  for (int32_t y = 0; y < tile.GetHeight(); ++y) {
    const uint8_t* row = tile.GetMask() + y * tile.GetRowBytes();
    if (std::find(row, row + tile.GetWidth(), 0) != row + tile.GetWidth()) return true;
  }
  return false;
}

}  // namespace

CPhotoAnalyzer::Result CPhotoAnalyzer::Analyze(const CImage& image, LProgressScope* progress) {
  SmallDifferences across, down;
  bool has_transparency = false;
  const auto add_tile = [&](const Tamarind::ImageTile& tile) {
    has_transparency = HasTransparentPixel(tile);
    if (has_transparency) return false;
    across.Add(tile, tile.GetHeight(), tile.GetWidth() - 1, 1);
    down.Add(tile, tile.GetHeight() - 1, tile.GetWidth(), tile.GetRowBytes());
    return true;
  };
  image.GetCompositeArea(image.GetBounds()).ProcessTilesConst(image.GetBounds(), add_tile, progress);
  return {across.LooksLikePhoto() && down.LooksLikePhoto(), has_transparency};
}

#include "optimise/photo_analyzer.h"

#include <algorithm>
#include <cstdint>

#include "imaging/colors/srgb_converter.h"
#include "imaging/core/image/image.h"
#include "imaging/pixels/tiles/image_tile_array.h"

namespace {

// The mean difference of neighbours that differ but little.
class SmallDifferences {
 public:
  // Compares the first pixels of a row with their neighbours.
  void AddRow(const Tamarind::ImageTile& tile, int32_t y, int32_t count, ptrdiff_t to_neighbour) {
    const ptrdiff_t row = y * tile.GetRowBytes();
    const uint8_t *red = tile.GetPlane(0) + row, *green = tile.GetPlane(1) + row, *blue = tile.GetPlane(2) + row;
    int32_t sum = 0, small = 0;
    for (int32_t x = 0; x < count; ++x) {
      const auto square = [&](const uint8_t* plane) {
        const int difference = plane[x] - plane[x + to_neighbour];
        return difference * difference;
      };
      const int difference = square(red) + square(green) + square(blue);
      const bool is_small = difference < 144;
      sum += is_small ? difference : 0;
      small += is_small;
    }
    sum_ += sum;
    count_ += small;
  }

  bool LooksLikePhoto() const { return count_ > 0 && sum_ >= 7 * count_; }

 private:
  int64_t sum_ = 0;
  int64_t count_ = 0;
};

// How many pixels of a row come before one that is transparent.
int32_t CountShown(const Tamarind::ImageTile& tile, int32_t y) {
  if (!tile.HasMask()) return tile.GetWidth();
  const uint8_t* row = tile.GetMask() + y * tile.GetRowBytes();
  return int32_t(std::find(row, row + tile.GetWidth(), 0) - row);
}

}  // namespace

CPhotoAnalyzer::Result CPhotoAnalyzer::Analyze(const CImage& image, LProgressScope* progress) {
  SmallDifferences across, down;
  bool has_transparency = false;
  const auto add_tile = [&](const Tamarind::ImageTile& tile) {
    for (int32_t y = 0; y < tile.GetHeight() && !has_transparency; ++y) {
      const int32_t shown = CountShown(tile, y);
      across.AddRow(tile, y, std::min(shown, tile.GetWidth() - 1), 1);
      if (y + 1 < tile.GetHeight()) down.AddRow(tile, y, shown, tile.GetRowBytes());
      has_transparency = shown < tile.GetWidth();
    }
    return !has_transparency;
  };
  ConvertToRGB(image.GetCompositeArea(image.GetBounds())).ProcessTilesConst(image.GetBounds(), add_tile, progress);
  return {across.LooksLikePhoto() && down.LooksLikePhoto(), has_transparency};
}

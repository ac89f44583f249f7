#include "imaging/core/image/composite_cache.h"

#include <algorithm>
#include <mutex>
#include <vector>

#include "foundation/parallel.h"
#include "framework/core/progress_scope.h"
#include "imaging/core/pixels/scratch_tile.h"

namespace Tamarind {

namespace {

constexpr int64_t kLargestCache = 400'000'000;  // bytes
constexpr size_t kTilesAStep = 256;             // between two looks at progress and cancelling

// The region in pieces along the tiles of the channels, so that each write concerns one of them.
std::vector<GRect> CutIntoTiles(const GRegion& region, GPoint origin) {
  std::vector<GRect> tiles;
  const auto next_line = [](int32_t position, int32_t start) {
    return position + Channel::kTileSize - (position - start) % Channel::kTileSize;
  };
  for (const GRect& rect : region.GetRects())
    for (int32_t top = rect.top, bottom; top < rect.bottom; top = bottom) {
      bottom = std::min(next_line(top, origin.y), rect.bottom);
      for (int32_t left = rect.left, right; left < rect.right; left = right) {
        right = std::min(next_line(left, origin.x), rect.right);
        tiles.push_back({left, top, right, bottom});
      }
    }
  return tiles;
}

}  // namespace

void FillTiles(ImageTileArray& pixels, const GRegion& region, const TileFiller& fill, LProgressScope* progress) {
  const std::vector<GRect> tiles = CutIntoTiles(region & pixels.GetBounds(), pixels.GetBounds().Origin());
  std::mutex writing;
  const auto fill_tile = [&](const GRect& bounds) {
    StScratchImageTile tile(bounds, pixels.GetColorSpace(), pixels.HasAlpha());
    fill(tile);
    const std::lock_guard lock(writing);
    pixels.WriteTile(tile);
  };
  for (size_t first = 0; first < tiles.size(); first += kTilesAStep) {
    const size_t count = std::min(kTilesAStep, tiles.size() - first);
    ParallelFor(int64_t(count), [&](int64_t index) { fill_tile(tiles[first + size_t(index)]); });
    if (progress) progress->SetProgress(double(first + count) / double(tiles.size()));
  }
  if (progress && tiles.empty()) progress->SetProgress(1);
}

bool ImageCompositeCache::ReadTile(ImageTile& tile) const {
  const GRect& bounds = tile.GetBounds();
  if (!pixels_ || tile.GetColorSpace() != pixels_->GetColorSpace() || !pixels_->GetBounds().Contains(bounds) ||
      stale_.Intersects(bounds))
    return false;
  pixels_->ReadTile(tile);
  return true;
}

GRegion ImageCompositeCache::GetStaleRegion(const GRect& bounds) const {
  return pixels_ && pixels_->GetBounds() == bounds ? stale_ : GRegion(bounds);
}

void ImageCompositeCache::SetComposite(const ImageTileArray& pixels) {
  pixels_ = pixels;
  stale_ = {};
}

void ImageCompositeCache::InvalidateRect(const GRect& rect) {
  if (pixels_) stale_ |= GRegion(rect) & pixels_->GetBounds();
}

void ImageCompositeCache::Purge() {
  pixels_.reset();
  stale_ = {};
}

ImageTileArray ImageCompositeCache::Complete(const GRect& bounds, const ColorSpace* space, const TileFiller& fill,
                                             LProgressScope* progress) {
  const GRegion missing = GetStaleRegion(bounds);
  ImageTileArray pixels = missing == GRegion(bounds) ? ImageTileArray(bounds, space, 255, 0, true) : *pixels_;
  FillTiles(pixels, missing, fill, progress);
  if (bounds.Area() * pixels.GetChannelCount() < kLargestCache)
    SetComposite(pixels);
  else
    Purge();
  return pixels;
}

}  // namespace Tamarind

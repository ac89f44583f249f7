/*
 * Builds pictures and channels out of small pieces that a filler draws, and offers the layers of
 * an image as such a filler. Whole pictures are cut along the tile grid, drawn in parallel and
 * written one tile at a time; channels are walked piece by piece on the calling thread with one
 * scratch buffer. The layer source keeps no pixels and passes its list to the layer renderer on
 * each request. It holds the image by reference and the layers by pointer, so both must outlive
 * it.
 */
#include "imaging/core/image/cache_source.h"

#include <algorithm>
#include <mutex>

#include "foundation/parallel.h"
#include "foundation/regions/grect_tile_iterator.h"
#include "framework/core/progress_scope.h"
#include "imaging/core/image/image.h"
#include "imaging/pixels/tiles/channel_buffer.h"
#include "imaging/pixels/tiles/scratch_tile.h"

namespace Tamarind {

namespace {

constexpr int64_t kTooLargeToCache = 400'000'000;  // bytes
constexpr size_t kPixelsAStep = 1024 * 1024;       // between two looks at progress and cancelling
constexpr size_t kFewestTilesAStep = 16;           // to keep the cores busy

// The region in pieces along the tiles of the channels, so that no two writes concern the same one.
std::vector<GRect> CutIntoTiles(const GRegion& region, GPoint origin, int32_t side) {
  std::vector<GRect> tiles;
  // Answers the next grid line after a position, counted from the start of the picture and not
  // from zero: with side 100 and start 10, position 150 leads to 150 + 100 - 40 = 210. The
  // position must not lie before the start, which FillTiles() ensures by clipping the region.
  const auto next_line = [side](int32_t position, int32_t start) {
    return position + side - (position - start) % side;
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

void FillTiles(ImageTileArray& pixels, const GRegion& region, const TileWork& work, LProgressScope* progress) {
  const std::vector<GRect> tiles =
      CutIntoTiles(region & pixels.GetBounds(), pixels.GetBounds().Origin(), work.tile_side);
  // Larger tiles make for fewer in a step, down to the minimum: side 128 gives 64 tiles, side 256
  // gives 16, and side 512 would give 4 but is raised to 16.
  const size_t tiles_a_step = std::max(kPixelsAStep / size_t(work.tile_side * work.tile_side), kFewestTilesAStep);
  std::mutex writing;
  const auto fill_tile = [&](const GRect& bounds) {
    StScratchImageTile tile(bounds, pixels.GetColorSpace(), pixels.HasAlpha());
    work.fill(tile);
    // Taken only after the drawing, so that the tiles are drawn side by side and just the writing
    // waits.
    const std::lock_guard lock(writing);
    pixels.WriteTile(tile);
  };
  for (size_t first = 0; first < tiles.size(); first += tiles_a_step) {
    const size_t count = std::min(tiles_a_step, tiles.size() - first);
    ParallelFor(int64_t(count), [&](int64_t index) { fill_tile(tiles[first + size_t(index)]); });
    if (progress) progress->SetProgress(double(first + count) / double(tiles.size()));
  }
  // With nothing to draw the loop never reports, so the end is reported here.
  if (progress && tiles.empty()) progress->SetProgress(1);
}

Channel MakeChannel(const GRect& area, const std::function<void(ChannelBuffer& piece)>& fill) {
  if (area.IsEmpty()) return {};
  Channel channel(area);
  const GRect chunk = GetChunkRect(area);
  StScratchChannelBuffer buffer(chunk);
  for (GRectTileIterator piece(area, chunk.Width(), chunk.Height()); piece.More(); piece.Next()) {
    // The same buffer serves every piece, so `fill` must not hold on to it after returning.
    buffer.SetBounds(*piece);
    fill(buffer);
    channel.WriteBuffer(buffer);
  }
  return channel;
}

void FillChannelFromTiles(ChannelBuffer& buffer, int channel, const ColorSpace* space, const TileFiller& fill) {
  if (buffer.GetBounds().IsEmpty()) return;
  StScratchImageSubTile tile(buffer.GetBounds(), space, true);
  for (GRectTileIterator piece(buffer.GetBounds(), tile.GetWidth(), tile.GetHeight()); piece.More(); piece.Next()) {
    // The last piece of a row or column can be smaller than the scratch tile, so the tile takes on
    // the bounds of each piece.
    tile.SetBoundsAndRelayout(*piece);
    fill(tile);
    ChannelBuffer part = buffer.GetPartForWriting(*piece);
    tile.CopyChannelToBuffer(part, channel);
  }
}

// The fallback has nothing to share between tiles and keeps the default side. It captures this
// source, which must live until the work is done.
TileWork ImageCacheSource::PrepareTiles(const GRect& /*area*/) const {
  return {[this](ImageTile& tile) { GetTile(tile); }};
}

LayerCompositeSource::LayerCompositeSource(const CImage& image) : LayerCompositeSource(image, image.GetLayerStack()) {}

LayerCompositeSource::LayerCompositeSource(const CImage& image, std::vector<const CLayer*> layers)
    : image_(image), layers_(std::move(layers)) {}

GRect LayerCompositeSource::GetBounds() const { return image_.GetBounds(); }

const ColorSpace* LayerCompositeSource::GetColorSpace() const { return image_.GetColorSpace(); }

bool LayerCompositeSource::CanCache() const { return !IsLarge() && !GetLayerRenderer().IsSingleSimpleLayer(layers_); }

bool LayerCompositeSource::IsLarge() const {
  // The limit itself counts as large: 10,000 by 10,000 pixels with 4 channels make exactly
  // 400,000,000.
  return GetBounds().Area() * image_.GetCompositeChannelCount() >= kTooLargeToCache;
}

void LayerCompositeSource::GetTile(ImageTile& tile) const { GetLayerRenderer().RenderTile(layers_, tile); }

void LayerCompositeSource::GetChannelBuffer(ChannelBuffer& buffer, int channel) const {
  GetLayerRenderer().RenderChannel(layers_, buffer, channel);
}

TileWork LayerCompositeSource::PrepareTiles(const GRect& area) const {
  return GetLayerRenderer().PrepareTiles(layers_, area);
}

std::optional<ImageTileArray> LayerCompositeSource::FindReadyPixels() const {
  std::optional<ImageTileArray> pixels = GetLayerRenderer().FindPlainPixels(layers_);
  // The pixels stand in for the whole composite, so they must cover the canvas exactly. Those of a
  // layer that is smaller or reaches beyond it are turned down.
  return pixels && pixels->GetBounds() == GetBounds() ? pixels : std::nullopt;
}

}  // namespace Tamarind

/*
 * Hands the pixels of one channel, or of all channels of an array together, to a callback one tile
 * at a time. The public walks differ in whether they fetch tiles through readers or writers.
 * WalkWithProgress drives them all, and MakeTile gathers the planes of an array into one
 * ImageTile. A callback that returns false ends the walk.
 */
#include "framework/core/progress_scope.h"
#include "imaging/pixels/tiles/image_tile_array.h"
#include "imaging/pixels/tiles/tile_walk.h"

namespace Tamarind {
namespace {

// Visits the tiles of a rectangle and reports how many are done.
template <class Visit>
void WalkWithProgress(const GRect& bounds, const GRect& rect, LProgressScope* progress, Visit visit) {
  int64_t total = 0, done = 0;
  if (progress) {
    // A first walk only counts, so that progress can be a share: the first of four tiles gives
    // 0.25. With nothing to visit, no progress is reported.
    WalkTiles(bounds, rect, [&](const TilePiece&) { return ++total, true; });
    if (total == 0) return;
  }
  WalkTiles(bounds, rect, [&](const TilePiece& piece) {
    if (!visit(piece)) return false;
    if (progress) progress->SetProgress(double(++done) / double(total));
    return true;
  });
  // Also reached when `visit` has ended the walk early.
  if (progress) progress->SetProgress(1);
}

// The tile of a picture: the planes of all its channels, which have the same bounds and so the same grid.
template <class Access>
ImageTile MakeTile(std::vector<Access>& channels, const ColorSpace* space, const TilePiece& piece) {
  // The channels must be in the order of the colour space, with an alpha channel behind them, and
  // `space` must not be null.
  ImageTile::Planes planes{};
  const size_t color_count = size_t(space->GetChannelCount());
  // Tiles of the reading walk are handed out as const, so that nobody writes to these addresses.
  const auto get = [&](size_t i) { return const_cast<uint8_t*>(channels[i].GetPixels(piece)); };
  for (size_t i = 0; i < color_count; ++i) planes[i] = get(i);
  return ImageTile(piece.rect, space, planes, channels.size() > color_count ? get(color_count) : nullptr,
                   kTileRowBytes);
}

}  // namespace

void Channel::VisitTiles(const GRect& rect, const ChannelConstTileProcessor& processor,
                         LProgressScope* progress) const {
  TileReader reader(*this);
  WalkWithProgress(bounds_, rect, progress, [&](const TilePiece& piece) {
    return processor(piece.rect, reader.GetPixels(piece), kTileRowBytes);
  });
}

void Channel::ProcessTiles(const GRect& rect, const ChannelTileProcessor& processor, LProgressScope* progress) {
  TileWriter writer(*this);
  WalkWithProgress(bounds_, rect, progress, [&](const TilePiece& piece) {
    // A tile is fetched for writing when its turn comes, so those after an early end aren't
    // requested.
    return processor(piece.rect, writer.GetPixels(piece), kTileRowBytes);
  });
}

void ImageTileArray::ProcessTilesConst(const GRect& rect, const ConstImageTileProcessor& processor,
                                       LProgressScope* progress) const {
  if (GetChannelCount() == 0) return;
  std::vector<TileReader> readers;
  // Each channel gets a reader of its own, while one piece serves them all because their grids
  // agree.
  for (const Channel& channel : channels_) readers.emplace_back(channel);
  WalkWithProgress(GetBounds(), rect, progress, [&](const TilePiece& piece) {
    const ImageTile tile = MakeTile(readers, space_, piece);
    return processor(tile);
  });
}

void ImageTileArray::ProcessTiles(const GRect& rect, const ImageTileProcessor& processor, LProgressScope* progress) {
  if (GetChannelCount() == 0) return;
  std::vector<TileWriter> writers;
  for (Channel& channel : channels_) writers.emplace_back(channel);
  WalkWithProgress(GetBounds(), rect, progress, [&](const TilePiece& piece) {
    ImageTile tile = MakeTile(writers, space_, piece);
    return processor(tile);
  });
}

}  // namespace Tamarind

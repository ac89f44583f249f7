#pragma once

#include <algorithm>
#include <array>
#include <cstring>
#include <memory>
#include <optional>

#include "imaging/pixels/tiles/channel.h"
#include "imaging/pixels/tiles/tile_memory.h"

// How the operations of Channel get at its tiles.
namespace Tamarind {

// The part of a rectangle that lies in one tile, and that tile's place in the grid.
struct TilePiece {
  GRect rect;  // in the coordinates of the channel
  int32_t column;
  int32_t row;
};

inline constexpr ptrdiff_t kTileRowBytes = Channel::kTileSize;
inline constexpr size_t kTileBytes = size_t{Channel::kTileSize} * Channel::kTileSize;
static_assert(kTileBytes == TileMemory::kTileBytes);

// Where the piece's first pixel lies in its tile.
inline ptrdiff_t OffsetInTile(const TilePiece& piece, GPoint origin) {
  return (ptrdiff_t{piece.rect.top} - origin.y - ptrdiff_t{piece.row} * Channel::kTileSize) * kTileRowBytes +
         (ptrdiff_t{piece.rect.left} - origin.x - ptrdiff_t{piece.column} * Channel::kTileSize);
}

// Calls `visit` for each tile of a channel that meets `rect`, row by row, until it answers false; answers whether all
// of them were visited.
template <class Visit>
bool WalkTiles(const GRect& bounds, const GRect& rect, Visit visit) {
  const GRect area = bounds.Intersection(rect);
  if (area.IsEmpty()) return true;
  constexpr int64_t kSize = Channel::kTileSize;
  const auto cell = [](int64_t position, int64_t start) { return int32_t((position - start) / kSize); };
  for (int32_t row = cell(area.top, bounds.top); row <= cell(int64_t{area.bottom} - 1, bounds.top); ++row) {
    const int64_t top = bounds.top + row * kSize;
    for (int32_t column = cell(area.left, bounds.left); column <= cell(int64_t{area.right} - 1, bounds.left);
         ++column) {
      const int64_t left = bounds.left + column * kSize;
      const GRect piece{int32_t(std::max<int64_t>(left, area.left)), int32_t(std::max<int64_t>(top, area.top)),
                        int32_t(std::min<int64_t>(left + kSize, area.right)),
                        int32_t(std::min<int64_t>(top + kSize, area.bottom))};
      if (!visit(TilePiece{piece, column, row})) return false;
    }
  }
  return true;
}

// Gives the pixels of a channel's tiles for reading, also of those that take no memory.
class TileReader {
 public:
  explicit TileReader(const Channel& channel) : channel_(channel) {}

  // The value of the whole tile when it is known, else nothing.
  std::optional<uint8_t> GetKnownValue(const TilePiece& piece) const {
    const Channel::Tile& tile = GetTile(piece);
    return tile.page ? std::nullopt : std::optional(tile.value);
  }

  // The piece's first pixel; rows are kTileRowBytes apart. Valid until the next call.
  const uint8_t* GetPixels(const TilePiece& piece) {
    const Channel::Tile& tile = GetTile(piece);
    const ptrdiff_t offset = OffsetInTile(piece, channel_.GetOrigin());
    return (tile.page ? tile.page->GetData() : GetConstantTile(tile.value)) + offset;
  }

 private:
  const Channel::Tile& GetTile(const TilePiece& piece) const {
    return channel_.body_->GetTile(piece.column, piece.row);
  }
  const uint8_t* GetConstantTile(uint8_t value) {
    if (!constant_) constant_ = std::make_unique_for_overwrite<uint8_t[]>(kTileBytes);
    if (constant_value_ != value) std::memset(constant_.get(), value, kTileBytes);
    constant_value_ = value;
    return constant_.get();
  }

  const Channel& channel_;
  std::unique_ptr<uint8_t[]> constant_;
  int constant_value_ = -1;  // none yet
};

// Gives the pixels of a channel's tiles for writing; makes the channel's body its own.
class TileWriter {
 public:
  explicit TileWriter(Channel& channel) : channel_(channel), body_(channel.body_.Write()) {}

  // Whether the piece holds every pixel that the channel has in this tile.
  bool CoversTile(const TilePiece& piece) const {
    const GRect& bounds = channel_.GetBounds();
    const auto is_end = [](int64_t end, int64_t start, int32_t cell, int32_t limit) {
      return end == limit || end == start + (cell + int64_t{1}) * Channel::kTileSize;
    };
    return OffsetInTile(piece, bounds.Origin()) == 0 &&
           is_end(piece.rect.right, bounds.left, piece.column, bounds.right) &&
           is_end(piece.rect.bottom, bounds.top, piece.row, bounds.bottom);
  }

  void SetConstant(const TilePiece& piece, uint8_t value) { GetTile(piece) = {std::nullopt, value}; }

  // The piece's first pixel; rows are kTileRowBytes apart. With `overwrite` the tile's other pixels may get lost.
  uint8_t* GetPixels(const TilePiece& piece, bool overwrite = false) {
    Channel::Tile& tile = GetTile(piece);
    uint8_t* pixels;
    if (tile.page) {
      pixels = overwrite ? tile.page->GetDataForOverwriting() : tile.page->GetDataForWriting();
    } else {
      pixels = tile.page.emplace(kTileBytes).GetDataForWriting();
      if (!overwrite) std::memset(pixels, tile.value, kTileBytes);
    }
    return pixels + OffsetInTile(piece, channel_.GetOrigin());
  }

  void CopyTile(const TilePiece& piece, const Channel& source, const TilePiece& source_piece) {
    GetTile(piece) = source.body_->GetTile(source_piece.column, source_piece.row);
  }

 private:
  Channel::Tile& GetTile(const TilePiece& piece) { return body_.GetTileForWriting(piece.column, piece.row); }

  Channel& channel_;
  Channel::Body& body_;
};

}  // namespace Tamarind

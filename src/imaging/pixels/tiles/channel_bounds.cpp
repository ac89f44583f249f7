/*
 * Answers questions about a channel's pixels within a rectangle: where content lies, whether one
 * value fills it, and whether two channels agree. Each answer comes from a walk over the tiles
 * that the rectangle touches. The searches for bounds and for a single value first ask a
 * TileReader what is already known of a tile, and read pixels only where that isn't enough. A
 * visitor that returns false ends the walk, and WalkTiles hands that on as its own result.
 */
#include "foundation/memory/scratch_memory.h"
#include "imaging/pixels/tiles/channel_buffer.h"
#include "imaging/pixels/tiles/tile_walk.h"
#include "imaging/suites/blend/blend_suite.h"
#include "imaging/suites/memory/memory_suite.h"

namespace Tamarind {
namespace {

// The union of what `find` finds in each tile; `counts` tells whether a whole tile of one value does.
template <class Counts, class Find>
GRect FindContent(const Channel& channel, const GRect& rect, Counts counts, Find find) {
  TileReader reader(channel);
  GRect found;
  WalkTiles(channel.GetBounds(), rect, [&](const TilePiece& piece) {
    // A piece inside the bounds found so far can't enlarge them, so its pixels needn't be looked
    // at.
    if (found.Contains(piece.rect)) return true;
    if (const auto value = reader.GetKnownValue(piece)) {
      if (counts(*value)) found.UnionWith(piece.rect);
      return true;
    }
    const MemorySuite::CRect content = find(reader.GetPixels(piece), piece.rect.Height(), piece.rect.Width());
    if (!content.IsEmpty()) {
      // `find` counts from the piece's own corner: content from column 3 of a piece that starts at
      // x = 100 begins at x = 103.
      found.UnionWith(GRect{content.left, content.top, content.right, content.bottom}.MovedBy(piece.rect.Origin()));
    }
    return true;
  });
  return found;
}

// Whether two pieces of a tile's size hold the same pixels, where `mask`, if there is one, isn't 0.
bool PiecesMatch(const uint8_t* a, const uint8_t* b, const uint8_t* mask, int32_t rows, int32_t columns,
                 ptrdiff_t b_row_bytes) {
  if (!mask) return MemorySuite::RectsEqual(a, b, rows, columns, kTileRowBytes, b_row_bytes);
  for (int32_t y = 0; y < rows; ++y, a += kTileRowBytes, b += b_row_bytes, mask += kTileRowBytes) {
    uint8_t differences = 0;
    // XOR gives 0 only for equal pixels, and OR keeps a difference to the end of the row: 80
    // against 81 leaves 1.
    for (int32_t x = 0; x < columns; ++x) differences |= mask[x] != 0 ? a[x] ^ b[x] : 0;
    if (differences != 0) return false;
  }
  return true;
}

}  // namespace

GRect Channel::FindBoundsNotEqual(const GRect& rect, uint8_t value) const {
  return FindContent(
      *this, rect, [value](uint8_t tile_value) { return tile_value != value; },
      [value](const uint8_t* pixels, int32_t rows, int32_t columns) {
        return MemorySuite::FindBoundsRect(pixels, rows, columns, kTileRowBytes, value);
      });
}

GRect Channel::FindBoundsAbove(const GRect& rect, uint8_t threshold) const {
  if (threshold == 0) return FindBoundsNotEqual(rect, 0);
  // No byte is above 255, and leaving here keeps `threshold + 1` below within a byte.
  if (threshold == 255) return {};
  StScratchBuffer above(kTileBytes);
  return FindContent(
      *this, rect, [threshold](uint8_t tile_value) { return tile_value > threshold; },
      [&](const uint8_t* pixels, int32_t rows, int32_t columns) {
        BlendSuite::Threshold8(pixels, above.data(), rows, columns, kTileRowBytes, kTileRowBytes, threshold + 1, false);
        return MemorySuite::FindBoundsRect(above.data(), rows, columns, kTileRowBytes, 0);
      });
}

std::optional<uint8_t> Channel::FindUniformValue(const GRect& rect) const {
  TileReader reader(*this);
  std::optional<uint8_t> common;
  const bool alike = WalkTiles(bounds_, rect, [&](const TilePiece& piece) {
    std::optional<uint8_t> value = reader.GetKnownValue(piece);
    if (!value) {
      const uint8_t* pixels = reader.GetPixels(piece);
      // One pixel that differs from the earlier tiles settles the matter before the whole piece is
      // scanned.
      if (common && *pixels != *common) return false;
      value = MemorySuite::UniformValue(pixels, piece.rect.Height(), piece.rect.Width(), kTileRowBytes);
    }
    if (!value || (common && *common != *value)) return false;
    common = value;
    return true;
  });
  if (!alike) return std::nullopt;
  // Without a visited piece, as for an empty rectangle, the answer is 0.
  return common.value_or(0);
}

// Unlike FindUniformValue, this reads no pixels. No value therefore means that the answer isn't
// known without looking, not that the pixels differ.
std::optional<uint8_t> Channel::GetKnownValue(const GRect& rect) const {
  const TileReader reader(*this);
  std::optional<uint8_t> common;
  const bool alike = WalkTiles(bounds_, rect, [&](const TilePiece& piece) {
    const std::optional<uint8_t> value = reader.GetKnownValue(piece);
    if (!value || (common && *common != *value)) return false;
    common = value;
    return true;
  });
  if (!alike) return std::nullopt;
  return common.value_or(0);
}

bool Channel::Equals(const Channel& other, const GRect& rect, const Channel* mask) const {
  if (!bounds_.Contains(rect) || !other.bounds_.Contains(rect)) return false;
  // A common body is enough only with equal bounds: shifted bounds put different pixels at the
  // same coordinates.
  if (rect.IsEmpty() || (SharesBodyWith(other) && bounds_ == other.bounds_)) return true;

  const GPoint shift = GetOrigin() - other.GetOrigin();
  // Tiles can be paired only if the origins lie whole tiles apart. If this channel starts one tile
  // to the right of `other`, its column 0 is column 1 there. Otherwise the pixels are copied to
  // line up.
  const bool grids_match = shift.x % kTileSize == 0 && shift.y % kTileSize == 0;
  TileReader reader(*this);
  TileReader other_reader(other);
  StScratchBuffer other_pixels(kTileBytes);
  StScratchBuffer mask_pixels(mask ? kTileBytes : 0);
  return WalkTiles(bounds_, rect, [&](const TilePiece& piece) {
    // No value means that the mask varies and its pixels decide. A known 0 leaves the piece out;
    // another known value, or having no mask, compares it whole.
    const std::optional<uint8_t> mask_value =
        mask ? mask->ReadPixels(piece.rect, mask_pixels.data(), kTileRowBytes, 1, EdgeMode::kDefault, 0) : 255;
    if (mask_value == 0) return true;

    const uint8_t* pixels = reader.GetPixels(piece);
    const uint8_t* others = other_pixels.data();
    if (grids_match) {
      others =
          other_reader.GetPixels({piece.rect, piece.column + shift.x / kTileSize, piece.row + shift.y / kTileSize});
    } else {
      other.ReadPixels(piece.rect, other_pixels.data(), kTileRowBytes);
    }
    return pixels == others ||  // a tile that both share
           PiecesMatch(pixels, others, mask_value ? nullptr : mask_pixels.data(), piece.rect.Height(),
                       piece.rect.Width(), kTileRowBytes);
  });
}

}  // namespace Tamarind

/*
 * Stores a plane of bytes as square tiles and moves pixels between them and the caller's memory.
 * Each read or write is cut into pieces by WalkTiles(), one for each tile touched, and a
 * TileReader or TileWriter gives access to the tile behind a piece. Tiles of one value are filled
 * or set as such, without going through pixels. Bounds are kept apart from the tiles, whose grid
 * starts at the top-left corner, so moving a channel or copying a whole one touches no pixels.
 */
#include "imaging/pixels/tiles/channel.h"

#include "foundation/rounding.h"
#include "imaging/pixels/tiles/channel_buffer.h"
#include "imaging/pixels/tiles/pixel_exceptions.h"
#include "imaging/pixels/tiles/tile_walk.h"
#include "imaging/suites/memory/memory_suite.h"

namespace Tamarind {
namespace {

// The memory that a read fills: its first byte belongs to the top-left pixel of `rect`.
struct Destination {
  GRect rect;
  uint8_t* base;
  ptrdiff_t row_bytes;
  ptrdiff_t column_bytes;

  uint8_t* At(int32_t x, int32_t y) const {
    // Offsets are widened before they are multiplied. With 400 bytes a row, 4 a column and a
    // rectangle starting at (10, 20), the pixel (12, 21) lies at base + 400 + 8.
    return base + (ptrdiff_t{y} - rect.top) * row_bytes + (ptrdiff_t{x} - rect.left) * column_bytes;
  }
  void Fill(const GRect& part, uint8_t value) const {
    // FillAround() and RepeatEdges() count on this: a side with nothing to fill gives them an
    // empty part.
    if (part.IsEmpty()) return;
    MemorySuite::FillStrided(At(part.left, part.top), part.Height(), part.Width(), row_bytes, column_bytes, value);
  }
  void Copy(const GRect& part, const uint8_t* pixels) const {
    MemorySuite::CopyStrided(pixels, At(part.left, part.top), part.Height(), part.Width(), kTileRowBytes, row_bytes, 1,
                             column_bytes);
  }
};

// The value that all pixels met so far have.
class CommonValue {
 public:
  void Add(std::optional<uint8_t> value) {
    // Once reset, the value stays away, since an empty optional differs from every value. Adding 7
    // and 7 gives 7; a 9 after them gives nothing, and further values don't bring it back.
    if (!value || (met_ && value_ != value)) {
      value_.reset();
    } else if (!met_) {
      value_ = value;
    }
    met_ = true;
  }
  std::optional<uint8_t> Get() const { return value_; }

 private:
  bool met_ = false;
  std::optional<uint8_t> value_ = 0;  // of no pixels at all
};

std::optional<uint8_t> ReadInside(const Channel& channel, const GRect& rect, const Destination& destination) {
  TileReader reader(channel);
  CommonValue common;
  WalkTiles(channel.GetBounds(), rect, [&](const TilePiece& piece) {
    // A known tile is filled from its value alone. One tile without a known value is enough to
    // leave the whole result empty, even if its pixels happen to be alike.
    const std::optional<uint8_t> value = reader.GetKnownValue(piece);
    if (value) {
      destination.Fill(piece.rect, *value);
    } else {
      destination.Copy(piece.rect, reader.GetPixels(piece));
    }
    common.Add(value);
    return true;
  });
  return common.Get();
}

void FillAround(const GRect& inside, const Destination& destination, uint8_t value) {
  const GRect& rect = destination.rect;
  if (inside.IsEmpty()) return destination.Fill(rect, value);
  // The strips above and below take the full width, those at the sides only the rows of `inside`,
  // so no pixel is filled twice. For 0 to 10 both ways around columns 3 to 6 and rows 4 to 8, the
  // left strip is columns 0 to 3, rows 4 to 8.
  destination.Fill({rect.left, rect.top, rect.right, inside.top}, value);
  destination.Fill({rect.left, inside.top, inside.left, inside.bottom}, value);
  destination.Fill({inside.right, inside.top, rect.right, inside.bottom}, value);
  destination.Fill({rect.left, inside.bottom, rect.right, rect.bottom}, value);
}

// The part of [from, to) inside [low, high), or the one pixel next to it.
std::pair<int32_t, int32_t> NearestInside(int32_t from, int32_t to, int32_t low, int32_t high) {
  // Needs low < high, and then never gives an empty range. Within [0, 10), [-5, 3) becomes [0, 3),
  // [12, 15) becomes [9, 10) and [-5, -2) becomes [0, 1).
  const int32_t first = std::clamp(from, low, high - 1);
  return {first, std::clamp(to, first + 1, high)};
}

// Repeats the pixels of `core` to all sides, where `core` is a part of the destination that has been filled.
void RepeatEdges(const GRect& core, const Destination& destination) {
  const GRect& rect = destination.rect;
  // The sides go first, so that the rows copied up and down afterwards are complete and bring the
  // corners with them.
  for (int32_t y = core.top; y < core.bottom; ++y) {
    destination.Fill({rect.left, y, core.left, y + 1}, *destination.At(core.left, y));
    destination.Fill({core.right, y, rect.right, y + 1}, *destination.At(core.right - 1, y));
  }
  const auto copy_row = [&](int32_t from, int32_t to) {
    MemorySuite::CopyStrided(destination.At(rect.left, from), destination.At(rect.left, to), 1, rect.Width(), 0, 0,
                             destination.column_bytes, destination.column_bytes);
  };
  for (int32_t y = rect.top; y < core.top; ++y) copy_row(core.top, y);
  for (int32_t y = core.bottom; y < rect.bottom; ++y) copy_row(core.bottom - 1, y);
}

std::optional<uint8_t> ReadRepeated(const Channel& channel, const Destination& destination) {
  const GRect& bounds = channel.GetBounds();
  // There is no nearest pixel in an empty channel, and NearestInside() couldn't clamp to such a
  // range.
  if (bounds.IsEmpty()) throw OutOfImageBounds();
  const GRect& rect = destination.rect;
  const auto [left, right] = NearestInside(rect.left, rect.right, bounds.left, bounds.right);
  const auto [top, bottom] = NearestInside(rect.top, rect.bottom, bounds.top, bounds.bottom);
  const GRect nearest{left, top, right, bottom};
  // A rectangle beside the channel takes one line or pixel of it, which is read into its own first line or pixel.
  const GPoint shift{std::clamp(left, rect.left, rect.right - 1) - left,
                     std::clamp(top, rect.top, rect.bottom - 1) - top};
  Destination shifted = destination;
  // Moving the rectangle but not `base` makes the pixels of `nearest` land in the destination's
  // own memory: in the first example it becomes 9 to 12, so column 9 goes to the first byte of a
  // row.
  shifted.rect = rect.MovedBy(GPoint{} - shift);
  const std::optional<uint8_t> value = ReadInside(channel, nearest, shifted);
  RepeatEdges(nearest.MovedBy(shift), destination);
  // Repeating adds no new values, so what holds for the pixels inside holds for the whole
  // destination.
  return value;
}

}  // namespace

Channel::Body::Body(const GRect& bounds, uint8_t value) {
  if (bounds.IsEmpty()) return;
  const auto count_tiles = [](int64_t extent) { return int32_t(DivideUp(extent, kTileSize)); };
  columns = count_tiles(int64_t{bounds.right} - bounds.left);
  rows = count_tiles(int64_t{bounds.bottom} - bounds.top);
  // A single tile stands for the whole plane, whatever its size, until GetTileForWriting() needs
  // them apart.
  tiles.push_back({std::nullopt, value});
}

Channel::Tile& Channel::Body::GetTileForWriting(int32_t column, int32_t row) {
  const size_t count = size_t(columns) * size_t(rows);
  // The first write to a plane of several tiles gives each its own entry, all starting as copies
  // of the shared one. Afterwards the size tells GetTile() to index by row and column.
  if (tiles.size() < count) tiles.resize(count, Tile(tiles[0]));
  return tiles[size_t(row) * size_t(columns) + size_t(column)];
}

Channel::Channel(const GRect& bounds, uint8_t value)
    : bounds_(bounds.IsEmpty() ? GRect{} : bounds), body_(std::in_place, bounds, value) {}

// Rounds outwards to the tile grid, so the result can reach beyond the bounds. With the left bound
// at -10, a left of 150 is 160 from it, goes down to 128 and gives 118; a right of 200 is 210 from
// it, goes up to 256 and gives 246. The mask also rounds negative distances down, and needs a tile
// size that is a power of two.
GRect Channel::GetTileAlignedRect(const GRect& rect) const {
  const auto align = [](int32_t position, int32_t start, int32_t up) {
    const int64_t distance = int64_t{position} - start + up;
    return int32_t(start + (distance & -int64_t{kTileSize}));
  };
  return {align(rect.left, bounds_.left, 0), align(rect.top, bounds_.top, 0),
          align(rect.right, bounds_.left, kTileSize - 1), align(rect.bottom, bounds_.top, kTileSize - 1)};
}

// Tiles are addressed from the corner, so only the bounds change and copies go on sharing the
// body.
void Channel::SetOrigin(GPoint origin) { bounds_.Offset(origin - GetOrigin()); }

void Channel::SetBounds(const GRect& bounds, uint8_t fill) {
  if (bounds == bounds_) return;
  // The tile grid starts at the new corner, so the pixels kept may fall into other tiles and have
  // to be copied into a new channel.
  Channel resized(bounds, fill);
  const GRect kept = bounds_.Intersection(bounds);
  if (!kept.IsEmpty()) resized.CopyFrom(*this, kept, kept.Origin());
  *this = std::move(resized);
}

std::optional<uint8_t> Channel::ReadPixels(const GRect& rect, uint8_t* destination, ptrdiff_t row_bytes,
                                           ptrdiff_t column_bytes, EdgeMode edge, uint8_t default_value) const {
  // An empty rectangle comes back before the edge mode is looked at, so even kFail doesn't fail
  // for it.
  if (rect.IsEmpty()) return 0;
  const Destination target{rect, destination, row_bytes, column_bytes};
  if (bounds_.Contains(rect)) return ReadInside(*this, rect, target);
  if (edge == EdgeMode::kFail) throw OutOfImageBounds();
  if (edge == EdgeMode::kRepeat) return ReadRepeated(*this, target);

  const GRect inside = bounds_.Intersection(rect);
  const std::optional<uint8_t> value = ReadInside(*this, inside, target);
  // Pixels outside keep values that nobody has looked at here, so no common value can be promised.
  if (edge == EdgeMode::kLeave) return std::nullopt;
  FillAround(inside, target, default_value);
  // All pixels are alike only when those inside, if there are any, are known to have the default
  // value as well.
  return inside.IsEmpty() || value == default_value ? std::optional(default_value) : std::nullopt;
}

void Channel::ReadBuffer(ChannelBuffer& buffer, EdgeMode edge, uint8_t default_value) const {
  // The buffer needs its memory before GetBase() is used as the destination.
  buffer.Materialize();
  const std::optional<uint8_t> value =
      ReadPixels(buffer.GetBounds(), buffer.GetBase(), buffer.GetRowBytes(), 1, edge, default_value);
  if (value) buffer.SetConstant(*value, true);
}

uint8_t Channel::GetPixel(GPoint point, EdgeMode edge, uint8_t default_value) const {
  // Starting from the default makes kLeave give it for a point outside.
  uint8_t pixel = default_value;
  ReadPixels({point.x, point.y, point.x + 1, point.y + 1}, &pixel, 1, 1, edge, default_value);
  return pixel;
}

void Channel::WritePixels(const GRect& rect, const uint8_t* source, ptrdiff_t row_bytes, ptrdiff_t column_bytes) {
  if (!bounds_.Overlaps(rect)) return;
  TileWriter writer(*this);
  WalkTiles(bounds_, rect, [&](const TilePiece& piece) {
    // Counted from the corner of `rect`, not of its part inside the bounds, so the source is read
    // at the right place when `rect` sticks out of the channel.
    const uint8_t* pixels = source + (ptrdiff_t{piece.rect.top} - rect.top) * row_bytes +
                            (ptrdiff_t{piece.rect.left} - rect.left) * column_bytes;
    const int32_t rows = piece.rect.Height(), columns = piece.rect.Width();
    const bool covers_tile = writer.CoversTile(piece);
    // Whole tiles of one value are common, above all in alpha: noticing them here spares memory and later work.
    if (covers_tile && column_bytes == 1) {
      if (const auto value = MemorySuite::UniformValue(pixels, rows, columns, row_bytes)) {
        writer.SetConstant(piece, *value);
        return true;
      }
    }
    MemorySuite::CopyStrided(pixels, writer.GetPixels(piece, covers_tile), rows, columns, row_bytes, kTileRowBytes,
                             column_bytes, 1);
    return true;
  });
}

void Channel::WriteBuffer(ChannelBuffer& buffer) {
  if (buffer.IsConstant()) return FillRect(buffer.GetBounds(), buffer.GetValue());
  buffer.Materialize();
  WritePixels(buffer.GetBounds(), buffer.GetBase(), buffer.GetRowBytes());
}

void Channel::SetPixel(GPoint point, uint8_t value) {
  // The bounds are checked first, because GetPixel() fails outside them. Leaving out a write that
  // changes nothing keeps the pixels shared with copies.
  if (!bounds_.Contains(point) || GetPixel(point) == value) return;
  WritePixels({point.x, point.y, point.x + 1, point.y + 1}, &value, 1);
}

void Channel::FillRect(const GRect& rect, uint8_t value) {
  if (!bounds_.Overlaps(rect) || (body_->IsConstant() && body_->tiles[0].value == value)) return;
  if (rect.Contains(bounds_)) {
    // A new body of one tile replaces the old one, so the old pixels aren't copied first; channels
    // that share them keep them.
    body_ = SharedHandle<Body>(std::in_place, bounds_, value);
    return;
  }
  TileWriter writer(*this);
  WalkTiles(bounds_, rect, [&](const TilePiece& piece) {
    if (writer.CoversTile(piece)) {
      writer.SetConstant(piece, value);
    } else {
      MemorySuite::FillRect(writer.GetPixels(piece), piece.rect.Height(), piece.rect.Width(), kTileRowBytes, value);
    }
    return true;
  });
}

void Channel::CopyFrom(const Channel& source, const GRect& source_rect, GPoint destination) {
  if (&source == this) {
    // The copy shares the pixels and keeps the old ones while this channel is written, so
    // overlapping areas come out right.
    const Channel original = source;
    return CopyFrom(original, source_rect, destination);
  }
  const GPoint offset = destination - source_rect.Origin();
  // In the coordinates of the source: the pixels that it has and that also land inside this
  // channel.
  const GRect area = source_rect.Intersection(source.bounds_).Intersection(bounds_.MovedBy(GPoint{} - offset));
  if (area.IsEmpty()) return;
  // The whole source covers the whole channel, so both can share one body.
  if (area == source.bounds_ && area.MovedBy(offset) == bounds_) {
    body_ = source.body_;
    return;
  }

  // How far the source's tile grid lies from this one after the move. When both parts are
  // multiples of 128, tiles fall on tiles: with a shift of 256 columns, the source's column 0
  // becomes column 2 here.
  const GPoint grid_shift = source.GetOrigin() + offset - GetOrigin();
  const bool grids_match = grid_shift.x % kTileSize == 0 && grid_shift.y % kTileSize == 0;
  TileReader reader(source);
  WalkTiles(source.bounds_, area, [&](const TilePiece& piece) {
    const GRect target = piece.rect.MovedBy(offset);
    if (grids_match) {
      const TilePiece target_piece{target, piece.column + grid_shift.x / kTileSize,
                                   piece.row + grid_shift.y / kTileSize};
      TileWriter writer(*this);
      // Tiles covered only in part, and grids that don't match, go on to the pixel copy below,
      // which cuts `target` along this channel's own grid.
      if (writer.CoversTile(target_piece)) {
        writer.CopyTile(target_piece, source, piece);
        return true;
      }
    }
    if (const auto value = reader.GetKnownValue(piece)) {
      FillRect(target, *value);
    } else {
      WritePixels(target, reader.GetPixels(piece), kTileRowBytes);
    }
    return true;
  });
}

}  // namespace Tamarind

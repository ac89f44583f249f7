#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <vector>

#include "foundation/regions/grect.h"
#include "foundation/shared_handle.h"
#include "imaging/pixels/tiles/tile_processors.h"
#include "imaging/pixels/tiles/vm_page.h"

class LProgressScope;

// Largest width and height of a layer or an image.
inline constexpr int32_t kMaxImageSide = 30000;

namespace Tamarind {

class ChannelBuffer;

// What reading gives for pixels outside a channel.
enum class EdgeMode {
  kLeave = 0,    // the destination keeps what it had
  kRepeat = 1,   // the nearest pixel inside
  kDefault = 2,  // the default value of the call
  kFail = 3,     // an OutOfImageBounds failure
};

// One plane of 8-bit pixels over a rectangle: a colour, a mask, an alpha channel.
//
// Copies share their pixels until one of them is written to, and then all but the tiles that were touched. Tiles of one
// value take no memory, so that a fresh or empty channel costs next to nothing, whatever its size. Writing never
// reaches beyond the bounds. Several threads may read one channel at a time; queries change nothing, not even a cache.
class Channel {
 public:
  static constexpr int32_t kTileSize = 128;  // tiles start at the channel's own top-left corner

  Channel() = default;  // without pixels
  explicit Channel(const GRect& bounds, uint8_t value = 0);

  const GRect& GetBounds() const { return bounds_; }
  GPoint GetOrigin() const { return bounds_.Origin(); }
  bool IsEmpty() const { return bounds_.IsEmpty(); }
  bool SharesBodyWith(const Channel& other) const { return body_.SharesBodyWith(other.body_); }
  GRect GetTileAlignedRect(const GRect& rect) const;

  void SetOrigin(GPoint origin);                          // moves the pixels along
  void SetBounds(const GRect& bounds, uint8_t fill = 0);  // keeps the pixels in place; new ones are `fill`

  // Reading. The pixel at the top-left corner of `rect` goes to `destination`. The result is the value of all pixels
  // read when the channel knows that they are alike without looking at them.
  std::optional<uint8_t> ReadPixels(const GRect& rect, uint8_t* destination, ptrdiff_t row_bytes,
                                    ptrdiff_t column_bytes = 1, EdgeMode edge = EdgeMode::kFail,
                                    uint8_t default_value = 0) const;
  void ReadBuffer(ChannelBuffer& buffer, EdgeMode edge, uint8_t default_value = 0) const;  // over its bounds
  uint8_t GetPixel(GPoint point, EdgeMode edge = EdgeMode::kFail, uint8_t default_value = 0) const;

  // Writing. What lies outside the bounds is ignored.
  void WritePixels(const GRect& rect, const uint8_t* source, ptrdiff_t row_bytes, ptrdiff_t column_bytes = 1);
  void WriteBuffer(ChannelBuffer& buffer);  // over its bounds
  void SetPixel(GPoint point, uint8_t value);
  void FillRect(const GRect& rect, uint8_t value);
  // Copies the source's pixels inside `source_rect` so that its top-left corner comes to `destination`.
  void CopyFrom(const Channel& source, const GRect& source_rect, GPoint destination);

  // Walks over the tiles of a rectangle, row by row. A processor that returns false ends the walk.
  void VisitTiles(const GRect& rect, const ChannelConstTileProcessor& processor,
                  LProgressScope* progress = nullptr) const;
  void ProcessTiles(const GRect& rect, const ChannelTileProcessor& processor, LProgressScope* progress = nullptr);

  // The smallest rectangle around the pixels asked for, or the zero rectangle when there are none.
  GRect GetNonZeroBounds() const { return FindBoundsAbove(bounds_, 0); }
  GRect FindBoundsAbove(const GRect& rect, uint8_t threshold) const;
  GRect FindBoundsNotEqual(const GRect& rect, uint8_t value) const;

  // The value of all pixels of the rectangle inside the channel, or nothing when they differ; 0 when there are none.
  std::optional<uint8_t> FindUniformValue(const GRect& rect) const;
  // The same from what is known about the tiles, without looking at pixels: a cheap hint.
  std::optional<uint8_t> GetKnownValue(const GRect& rect) const;
  bool IsAllZero(const GRect& rect) const { return FindUniformValue(rect) == 0; }
  bool IsAllFull(const GRect& rect) const { return FindUniformValue(rect) == 255; }

  // Whether both hold the same pixels in the rectangle, counting only those where the mask isn't 0. False when one of
  // them doesn't cover the rectangle.
  bool Equals(const Channel& other, const GRect& rect, const Channel* mask = nullptr) const;
  friend bool operator==(const Channel& a, const Channel& b) {
    return a.bounds_ == b.bounds_ && a.Equals(b, a.bounds_);
  }

 private:
  friend class TileReader;
  friend class TileWriter;

  // 128 x 128 pixels; no page when all of them have one value. Pixels of the last tiles beyond the bounds mean nothing.
  struct Tile {
    std::optional<VMPage> page;
    uint8_t value = 0;
  };

  // The plane with its top-left corner at (0, 0). One tile can stand for all of them.
  struct Body {
    Body() = default;
    Body(const GRect& bounds, uint8_t value);

    bool IsConstant() const { return tiles.size() <= 1 && (tiles.empty() || !tiles[0].page); }
    const Tile& GetTile(int32_t column, int32_t row) const {
      return tiles.size() == 1 ? tiles[0] : tiles[size_t(row) * size_t(columns) + size_t(column)];
    }
    Tile& GetTileForWriting(int32_t column, int32_t row);

    int32_t columns = 0;
    int32_t rows = 0;
    std::vector<Tile> tiles;
  };

  GRect bounds_;
  SharedHandle<Body> body_;
};

}  // namespace Tamarind

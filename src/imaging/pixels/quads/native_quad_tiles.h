#pragma once

#include <span>

#include "imaging/pixels/tiles/image_tile_array.h"

// A picture that is read and written as pixels of four bytes, not premultiplied; older records keep patterns so.
//
// It is kept as four channels, and so promises what they do: copies share their tiles until they are written to, tiles
// of one colour take no memory, writing ignores what lies outside, and queries change nothing.
//
// Components are numbered 0 red, 1 green, 2 blue; any other number means alpha.
class NativeQuadTiles {
 public:
  using EdgeMode = Tamarind::EdgeMode;
  using Channel = Tamarind::Channel;

  NativeQuadTiles() : NativeQuadTiles({}, {}) {}
  NativeQuadTiles(const GRect& bounds, NativeQuad color);

  const GRect& GetBounds() const { return planes_.GetBounds(); }
  bool IsEmpty() const { return GetBounds().IsEmpty(); }
  void SetOrigin(GPoint origin) { planes_.SetOrigin(origin); }
  bool SharesBodyWith(const NativeQuadTiles& other) const;
  bool Equals(const NativeQuadTiles& other) const { return planes_ == other.planes_; }

  NativeQuad GetPixel(GPoint point, EdgeMode edge = EdgeMode::kFail, NativeQuad outside = {}) const;
  void ReadPixels(const GRect& rect, NativeQuad* pixels, ptrdiff_t row_bytes, EdgeMode edge = EdgeMode::kFail,
                  NativeQuad outside = {}) const;
  void ReadComponent(const GRect& rect, uint8_t* destination, int component, ptrdiff_t row_bytes,
                     ptrdiff_t column_bytes = 1, EdgeMode edge = EdgeMode::kFail, uint8_t outside = 0) const;
  const Channel& ExtractChannel(int component) const { return planes_.GetChannel(ToChannel(component)); }

  GRect GetAlphaBounds() const { return planes_.GetContentBounds(); }           // alpha above 0
  GRect GetHighAlphaBounds() const { return planes_.GetSolidContentBounds(); }  // 128 or more
  bool IsTransparent() const { return planes_.IsTransparent(GetBounds()); }
  bool IsTransparentIn(const GRect& rect, uint8_t threshold) const;  // no alpha above it

  void SetPixel(GPoint point, NativeQuad color);
  void FillRect(const GRect& rect, NativeQuad color);
  void WritePixels(const GRect& rect, const NativeQuad* pixels, ptrdiff_t row_bytes);
  void WriteComponent(const GRect& rect, const uint8_t* source, int component, ptrdiff_t row_bytes,
                      ptrdiff_t column_bytes = 1);
  void SetComponentFromChannel(const Channel& channel, int component);  // 0 where the channel doesn't reach

  // Each brings the top-left corner of `source_rect` to `destination`. Indexes beyond the palette are opaque black.
  void CopyFrom(const NativeQuadTiles& source, const GRect& source_rect, GPoint destination,
                LProgressScope* progress = nullptr);
  void WriteIndexedChannel(const Channel& indexes, std::span<const NativeQuad> palette, const GRect& source_rect,
                           GPoint destination, LProgressScope* progress = nullptr);
  void WriteGrayChannel(const Channel& gray, const GRect& source_rect, GPoint destination,
                        LProgressScope* progress = nullptr);

  void TrimToAlpha() { planes_.SetBounds(GetAlphaBounds()); }

  // Walks over the tiles of a rectangle, row by row. A processor that returns false ends the walk.
  void VisitTiles(const GRect& rect, const Tamarind::CNQConstTileProcessor& processor,
                  LProgressScope* progress = nullptr) const;
  void ProcessTiles(const GRect& rect, const Tamarind::CNQTileProcessor& processor, LProgressScope* progress = nullptr);

  // A damaged record throws and leaves the picture as it was.
  void WriteToStream(SWriteStream& stream) const;
  void ReadFromStream(SReadStream& stream);

 private:
  static int ToChannel(int component) { return component >= 0 && component < 3 ? component : Tamarind::kAlphaChannel; }
  Channel& GetPlane(int component) { return planes_.GetChannel(ToChannel(component)); }

  Tamarind::ImageTileArray planes_;
};

#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <vector>

#include "imaging/pixels/tiles/channel.h"
#include "imaging/pixels/tiles/image_tile.h"

class LProgressScope;
class SReadStream;
class SWriteStream;

namespace Tamarind {

// The pixels of a picture or a layer: a channel for each colour and perhaps one for its opacity (alpha), all over the
// same rectangle. Copies share their pixels until they are written to. Several threads may read one array at a time.
//
// Colour channels are numbered from 0 in the order of the colour space, alpha is kAlphaChannel; ask HasAlpha() first.
class ImageTileArray {
 public:
  static constexpr NativeQuad kClearWhite{255, 255, 255, 0};

  explicit ImageTileArray(const ColorSpace* space);  // without pixels, with alpha
  ImageTileArray(const GRect& bounds, const ColorSpace* space, uint8_t color_fill, uint8_t alpha_fill, bool with_alpha);
  ImageTileArray(const GRect& bounds, const ColorSpace* space, const Color& color, uint8_t alpha_fill, bool with_alpha);
  explicit ImageTileArray(const ImageTile& tile);  // with alpha when the tile has a mask

  void Reset(const GRect& bounds, uint8_t color_fill, uint8_t alpha_fill, bool with_alpha);
  void Reset(const GRect& bounds) { Reset(bounds, 255, 0, HasAlpha()); }
  void ResetToColor(const GRect& bounds, const Color& color, uint8_t alpha_fill, bool with_alpha);

  const ColorSpace* GetColorSpace() const { return space_; }
  int GetColorChannelCount() const { return space_->GetChannelCount(); }
  int GetChannelCount() const { return GetColorChannelCount() + (has_alpha_ ? 1 : 0); }
  bool HasAlpha() const { return has_alpha_; }
  const GRect& GetBounds() const { return channels_.front().GetBounds(); }

  bool IsOpaque() const { return !HasAlpha() || GetChannel(kAlphaChannel).IsAllFull(GetBounds()); }
  bool IsTransparent(const GRect& rect) const { return HasAlpha() && GetChannel(kAlphaChannel).IsAllZero(rect); }
  // Where alpha is above 0, and where it is above 127; the bounds without alpha.
  GRect GetContentBounds() const { return HasAlpha() ? GetChannel(kAlphaChannel).GetNonZeroBounds() : GetBounds(); }
  GRect GetSolidContentBounds() const {
    return HasAlpha() ? GetChannel(kAlphaChannel).FindBoundsAbove(GetBounds(), 127) : GetBounds();
  }
  bool Equals(const ImageTileArray& other, const GRect& rect) const;
  friend bool operator==(const ImageTileArray& a, const ImageTileArray& b) {
    return a.GetBounds() == b.GetBounds() && a.Equals(b, a.GetBounds());
  }

  const Channel& GetChannel(int channel) const { return channels_[IndexOf(channel)]; }
  Channel& GetChannel(int channel) { return channels_[IndexOf(channel)]; }
  void SetChannel(const Channel& pixels, int channel) { channels_[IndexOf(channel)] = pixels; }
  const std::vector<Channel>& GetChannels() const { return channels_; }  // alpha is the last
  void SetChannels(std::vector<Channel> channels) { channels_ = std::move(channels); }

  void FillRect(const GRect& rect, uint8_t color_value, uint8_t alpha_value);
  void MakeAlphaOpaque();
  void SetOrigin(GPoint origin);
  void SetBounds(const GRect& bounds);  // keeps the pixels in place; new ones are 0
  void CopyFrom(const ImageTileArray& source, const GRect& source_rect, GPoint destination);
  // A grey picture, shown as this colour space shows grey; alpha stays.
  void FillFromGray(const Channel& gray, const GRect& source_rect, GPoint destination);

  // What lies outside reads as transparent white, or as `edge` says.
  void ReadTile(ImageTile& tile, EdgeMode edge = EdgeMode::kDefault) const;
  void WriteTile(const ImageTile& tile);

  // RGB pixels of four bytes each; opaque when there is no alpha.
  void ReadInterleaved(const GRect& rect, NativeQuad* pixels, ptrdiff_t row_bytes,
                       NativeQuad outside = kClearWhite) const;
  void ReadInterleaved(const GRect& rect, NativeQuad* pixels, ptrdiff_t row_bytes, EdgeMode edge,
                       NativeQuad outside = kClearWhite) const;
  void WriteInterleaved(const GRect& rect, const NativeQuad* pixels, ptrdiff_t row_bytes);

  // Walks over the pixels in tiles of 128 x 128, without copying them. A processor that returns false ends the walk.
  void ProcessTilesConst(const GRect& rect, const ConstImageTileProcessor& processor,
                         LProgressScope* progress = nullptr) const;
  void ProcessTiles(const GRect& rect, const ImageTileProcessor& processor, LProgressScope* progress = nullptr);
  // The reading walk with pixels of four bytes each.
  void ProcessNativeQuadTiles(const GRect& rect, const CNQConstTileProcessor& processor,
                              LProgressScope* progress = nullptr) const;
  // Reads, processes and writes back pieces of the size of `tile`, whose block of memory serves them all. The pieces
  // may reach beyond the bounds.
  void ProcessTilesThroughTile(ImageTile& tile, const GRect& rect, const ImageTileProcessor& processor);

  // Calls `procedure` for each channel with the value that it has where nothing is (255 for colours, 0 for alpha) and
  // its share of the progress. All channels must end up with the same bounds.
  using ChannelProc = std::function<void(Channel& channel, uint8_t edge_value, LProgressScope& progress)>;
  void ProcessChannels(const ChannelProc& procedure, LProgressScope* progress = nullptr);

  // The record of layered files and patterns. Reading takes samples of 8, 16 or 32 bits and keeps the colour space; a
  // damaged record throws and leaves the array as it was.
  void Write(SWriteStream& stream) const;
  void Read(SReadStream& stream);

 private:
  size_t IndexOf(int channel) const { return channel == kAlphaChannel ? channels_.size() - 1 : size_t(channel); }

  const ColorSpace* space_;
  bool has_alpha_ = false;
  std::vector<Channel> channels_;  // never empty: without colours and alpha, a white one keeps the bounds
};

}  // namespace Tamarind

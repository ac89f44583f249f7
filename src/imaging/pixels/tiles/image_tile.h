#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

#include "foundation/regions/grect.h"
#include "foundation/values/native_quad.h"
#include "imaging/pixels/colors/color.h"
#include "imaging/pixels/colors/color_space.h"
#include "imaging/pixels/tiles/channel_bit_set.h"
#include "imaging/pixels/tiles/pixel_exceptions.h"

class LProgressScope;

namespace Tamarind {

class Channel;
class ChannelBuffer;
class PixelImageTile;

// Names the mask of a tile or the alpha channel of an array wherever a colour channel can be named.
inline constexpr int kAlphaChannel = -1;
inline constexpr int kLayerMaskChannel = -2;  // the same for the mask of a layer, where the channels of one are named

// A rectangle of pixels as separate planes: one for each channel of a colour space, and perhaps a mask that says how
// opaque each pixel is. A tile without a mask is opaque. Colours aren't premultiplied.
//
// It is a view: copying it copies no pixels, and whoever provides the memory must outlive it. All planes share one row
// length. A const tile gives its pixels for reading only.
class ImageTile {
 public:
  static constexpr int kMaxChannels = 4;
  using Planes = std::array<uint8_t*, kMaxChannels>;

  // `planes` needs an entry for each channel of the space, `mask` may be null. Without a colour space there are no
  // colour planes.
  ImageTile(const GRect& bounds, const ColorSpace* space, const Planes& planes, uint8_t* mask, ptrdiff_t row_bytes);
  // Planes one behind the other in one block of GetByteSize() bytes, the mask last.
  ImageTile(const GRect& bounds, const ColorSpace* space, bool with_mask, uint8_t* block);

  static size_t GetByteSize(const GRect& bounds, const ColorSpace* space, bool with_mask);

  ImageTile GetPart(const GRect& part) const;  // must lie inside
  ImageTile WithoutMask() const;
  void SetBoundsAndRelayout(const GRect& bounds);  // uses the block for another rectangle; the old pixels are gone
  void SetOrigin(GPoint origin);                   // the same pixels at other coordinates

  const GRect& GetBounds() const { return bounds_; }
  int32_t GetWidth() const { return bounds_.Width(); }
  int32_t GetHeight() const { return bounds_.Height(); }
  bool IsEmpty() const { return bounds_.IsEmpty(); }
  ptrdiff_t GetRowBytes() const { return row_bytes_; }
  const ColorSpace* GetColorSpace() const { return space_; }
  int GetChannelCount() const { return channel_count_; }
  bool HasMask() const { return mask_ != nullptr; }

  // The top-left pixel of a plane; null when the tile has no such plane.
  uint8_t* GetPlane(int channel) { return FindPlane(channel); }
  const uint8_t* GetPlane(int channel) const { return FindPlane(channel); }
  uint8_t* GetMask() { return mask_; }
  const uint8_t* GetMask() const { return mask_; }

  void Fill(uint8_t color_value, uint8_t mask_value);
  void Clear() { Fill(255, 0); }  // transparent white
  void FillChannel(uint8_t value, int channel);
  void FillMask(uint8_t value);
  void SetMaskOpaque() { FillMask(255); }
  bool IsMaskFilledWith(uint8_t value) const;
  void FillFromPixel(const PixelImageTile& pixel);                              // the planes that both have
  void FillFromColor(const Color& color, const ChannelBuffer* mask = nullptr);  // opaque without a mask

  // These do nothing to a tile without a mask.
  void MultiplyMaskByBuffer(const ChannelBuffer& buffer);
  void MultiplyMaskByOpacity(uint8_t opacity);
  void ClearMaskAtOrBelow(uint8_t threshold);

  // Copies between tiles and buffers of the same size. A missing mask reads as 255 and takes nothing.
  void CopyPixelsFrom(const ImageTile& source);
  void CopyChannelFrom(const ImageTile& source, int channel);
  void CopyChannelFromBuffer(const ChannelBuffer& buffer, int channel);
  void CopyChannelToBuffer(ChannelBuffer& buffer, int channel) const;
  void CopyChannelToBufferRotated(ChannelBuffer& buffer, int channel) const;  // a quarter turn clockwise
  void WriteChannelTo(Channel& destination, int channel) const;
  // Takes some colour channels of a tile of the same bounds, and uncovers pixels where only the source has any.
  void CopyChannelsFrom(const ImageTile& source, const ChannelBitSet& channels);
  // A grey picture, shown as this colour space shows grey; the mask stays.
  void FillFromGrayBuffer(const ChannelBuffer& gray);
  void FillFromGrayChannel(const Channel& gray);  // white outside the channel

  void CopyNativeQuadTo(NativeQuad* pixels, ptrdiff_t row_bytes) const;
  void CopyNativeQuadFrom(const NativeQuad* pixels, ptrdiff_t row_bytes);

  // This tile's colours become those of `source`, adjusted by the colour space.
  void ApplyGradientMap(const ImageTile& source, const GradientMapRamps& ramps, bool dither);
  void ApplyLuminosityTable(const ImageTile& source, const uint8_t* table);
  void ApplyBalanceTables(const ImageTile& source, const ColorBalanceTables& tables);
  void ApplySelectiveColor(const ImageTile& source, const SelectiveColorTables& tables);
  void ApplyMixer(const ImageTile& source, const MixerWeights& weights);
  void ApplyLightnessTables(const ImageTile& source, const ColorizeTables& tables);
  void ApplyHueSaturation(const ImageTile& source, const HueSaturationTables& tables);
  void ApplyLuminosityMask(ChannelBuffer& mask, const uint8_t* table, bool weigh_by_tile_mask) const;

  // The colours become those of a tile of the same size, which may be this one, looked up in tables of 256 entries;
  // several tables lie one behind the other, one for each channel. The mask stays.
  void ApplyTable(const ImageTile& source, const uint8_t* table);
  void ApplyTables(const ImageTile& source, const uint8_t* tables);
  // With `luminance_only`, a colour space that keeps its tones in the first channel has only that one mapped.
  void ApplyTableToLuminance(const ImageTile& source, const uint8_t* table, bool luminance_only);
  // The same from one plane of indexes of 8 bits, or of 16 whose second byte counts. Other depths do nothing.
  void MapIndexedThroughTables(const uint8_t* tables, const uint8_t* indexes, int depth, ptrdiff_t index_row_bytes);
  void InvertFrom(const ImageTile& source);
  void InvertWhereMasked(ChannelBuffer& where);  // wherever the buffer isn't 0

  // Lowers `coverage` by what `table` (256 weights) says about each pixel's value in a channel; with
  // `weigh_by_tile_mask` only as far as the pixel is opaque.
  void ModulateMaskByChannel(ChannelBuffer& coverage, int channel, const uint8_t* table, bool weigh_by_tile_mask) const;

  // Puts black, grey or white behind the pixels, or takes it out of their colours again. Both leave the tile opaque.
  void MatteWithMask(MatteKind matte);
  void UnmatteWithMask(MatteKind matte);

  // Adds the pixels that aren't transparent to 256 bins for each channel, and their number to `count`.
  void AccumulateHistogram(std::span<uint32_t> bins, uint32_t& count) const;

  // Blends a tile of the same size into this one. `mask` is how much of each source pixel counts, its own mask
  // included; it is used up: afterwards it holds other values.
  void CompositeTile(const ImageTile& source, ChannelBuffer& mask, BlendMode mode);
  void CompositeColor(const Color& color, ChannelBuffer& mask, BlendMode mode);
  // Makes the tile opaque over squares of two colours; `square_size` is a power of two.
  void CompositeOverCheckerboard(const Color& first, const Color& second, int32_t square_size);

 private:
  uint8_t* FindPlane(int channel) const {
    return channel == kAlphaChannel ? mask_ : channel >= 0 && channel < channel_count_ ? planes_[channel] : nullptr;
  }
  void LayOut(uint8_t* block, bool with_mask);

  GRect bounds_;
  const ColorSpace* space_;
  int channel_count_;
  ptrdiff_t row_bytes_;
  uint8_t* mask_ = nullptr;
  Planes planes_{};
};

// The colours and the mask of one pixel.
struct PixelBytes {
  std::array<uint8_t, ImageTile::kMaxChannels + 1> bytes;
};

// A single pixel that carries its own memory; what a colour looks like in a colour space.
class PixelImageTile : private PixelBytes, public ImageTile {
 public:
  PixelImageTile(const ColorSpace* space, bool with_mask);  // white, opaque
  PixelImageTile(const Color& color, const ColorSpace* space, bool with_mask);
  PixelImageTile(const PixelImageTile&) = delete;
  PixelImageTile& operator=(const PixelImageTile&) = delete;
};

// How a colour space shows a grey picture: calls `fill` with each channel that is alike in black and white and with its
// value, and `copy` with each that runs from 0 to 255 as grey does.
template <class Fill, class Copy>
void SpreadGray(const ColorSpace& space, Fill fill, Copy copy) {
  PixelImageTile black(&space, true), white(&space, true);
  space.GetBlackAndWhite(black, white);
  for (int i = 0; i < space.GetChannelCount(); ++i) {
    const uint8_t low = *black.GetPlane(i), high = *white.GetPlane(i);
    if (low == high) fill(i, low);
    if (low == 0 && high == 255) copy(i);
  }
}

// Where the scaled fills below take their pixels from.
class ImageTileSource {
 public:
  virtual ~ImageTileSource() = default;
  virtual GRect GetBounds() const = 0;
  virtual void FillTile(ImageTile& tile) const = 0;  // over the tile's bounds, which lie inside the source's
};

// Fills a tile with the nearest pixels of a source, for previews. The first maps the corner pixels of `source_rect` to
// those of the tile; the second gives the tile's part of the whole source scaled from (0, 0).
void FillScaledFromRect(ImageTile& tile, const GRect& source_rect, const ImageTileSource& source,
                        LProgressScope* progress = nullptr);
void FillScaled(ImageTile& tile, double scale_x, double scale_y, const ImageTileSource& source,
                LProgressScope* progress = nullptr);

// The first piece, from the top-left corner, of a rectangle cut so that so many planes of a piece fit into one scratch
// block. A rectangle that fits is one piece.
GRect GetTileChunkRect(const GRect& rect, int plane_count);

}  // namespace Tamarind

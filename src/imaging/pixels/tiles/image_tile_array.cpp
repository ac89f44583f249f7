/*
 * Keeps a picture as a list of tiled channels, colours first and alpha last, and moves pixels
 * between them and two other layouts: planar tiles and interleaved buffers of four bytes a pixel.
 * ReadTile and WriteTile are the planar route, and the interleaved calls convert through tiles,
 * either scratch ones or those of a walk over the channels. Colours count as 255 and alpha as 0
 * where there are no pixels, which the fills and the reads beyond the bounds rely on. Channel
 * numbers come from the colour space, so the list has to match it.
 */
#include "imaging/pixels/tiles/image_tile_array.h"

#include <algorithm>
#include <type_traits>

#include "foundation/regions/grect_tile_iterator.h"
#include "framework/core/progress_scope.h"
#include "imaging/pixels/tiles/channel_buffer.h"
#include "imaging/pixels/tiles/scratch_tile.h"
#include "imaging/pixels/tiles/tile_walk.h"

namespace Tamarind {
namespace {

// The pixel at `point` in memory that begins with the top-left pixel of `rect`.
template <class Pixel>
Pixel* PixelAt(Pixel* pixels, const GRect& rect, ptrdiff_t row_bytes, GPoint point) {
  using Byte = std::conditional_t<std::is_const_v<Pixel>, const uint8_t, uint8_t>;
  return reinterpret_cast<Pixel*>(reinterpret_cast<Byte*>(pixels) + (ptrdiff_t{point.y} - rect.top) * row_bytes) +
         (ptrdiff_t{point.x} - rect.left);
}

// One scratch tile serves the whole walk. The rectangle takes the place of the array's bounds in
// WalkTiles, so pieces beyond the picture are visited too and ReadTile can fill them as `edge`
// says.
void ReadThroughTiles(const ImageTileArray& array, const GRect& rect, NativeQuad* pixels, ptrdiff_t row_bytes,
                      EdgeMode edge) {
  StScratchImageTile tile(GRect::FromSize(Channel::kTileSize, Channel::kTileSize), array.GetColorSpace(),
                          array.HasAlpha());
  WalkTiles(rect, rect, [&](const TilePiece& piece) {
    // Pieces at the border can be smaller than a full tile, so the layout is set anew before each
    // read.
    tile.SetBoundsAndRelayout(piece.rect);
    array.ReadTile(tile, edge);
    tile.CopyNativeQuadTo(PixelAt(pixels, rect, row_bytes, piece.rect.Origin()), row_bytes);
    return true;
  });
}

}  // namespace

ImageTileArray::ImageTileArray(const ColorSpace* space) : ImageTileArray(GRect{}, space, 255, 0, true) {}

ImageTileArray::ImageTileArray(const GRect& bounds, const ColorSpace* space, uint8_t color_fill, uint8_t alpha_fill,
                               bool with_alpha)
    : space_(space) {
  Reset(bounds, color_fill, alpha_fill, with_alpha);
}

ImageTileArray::ImageTileArray(const GRect& bounds, const ColorSpace* space, const Color& color, uint8_t alpha_fill,
                               bool with_alpha)
    : space_(space) {
  ResetToColor(bounds, color, alpha_fill, with_alpha);
}

ImageTileArray::ImageTileArray(const ImageTile& tile)
    : ImageTileArray(tile.GetBounds(), tile.GetColorSpace(), 255, 0, tile.HasMask()) {
  WriteTile(tile);
}

void ImageTileArray::Reset(const GRect& bounds, uint8_t color_fill, uint8_t alpha_fill, bool with_alpha) {
  // The list starts as copies of one filled channel; copies share their pixels until one is
  // written to.
  channels_.assign(size_t(GetColorChannelCount()), Channel(bounds, color_fill));
  // Alpha must be appended after the colours, because IndexOf() finds it at the end of the list.
  if (with_alpha) channels_.emplace_back(bounds, alpha_fill);
  // GetBounds() asks the first channel, so a space without colours still needs one here.
  // GetChannelCount() doesn't count it.
  if (channels_.empty()) channels_.emplace_back(bounds, 255);
  has_alpha_ = with_alpha;
}

void ImageTileArray::ResetToColor(const GRect& bounds, const Color& color, uint8_t alpha_fill, bool with_alpha) {
  Reset(bounds, 255, alpha_fill, with_alpha);
  // The one-pixel tile holds the colour in this colour space, with a single byte in the plane of
  // each channel; that byte then fills the whole channel.
  const PixelImageTile pixel(color, space_, true);
  for (int i = 0; i < GetColorChannelCount(); ++i) GetChannel(i).FillRect(bounds, *pixel.GetPlane(i));
}

// Colour spaces are compared by address, not by content. The form of std::equal with both ends
// also compares the number of channels, so lists of different length are unequal and neither is
// read past its end.
bool ImageTileArray::Equals(const ImageTileArray& other, const GRect& rect) const {
  return space_ == other.space_ &&
         std::equal(channels_.begin(), channels_.end(), other.channels_.begin(), other.channels_.end(),
                    [&](const Channel& a, const Channel& b) { return a.Equals(b, rect); });
}

void ImageTileArray::FillRect(const GRect& rect, uint8_t color_value, uint8_t alpha_value) {
  for (int i = 0; i < GetColorChannelCount(); ++i) GetChannel(i).FillRect(rect, color_value);
  if (HasAlpha()) GetChannel(kAlphaChannel).FillRect(rect, alpha_value);
}

void ImageTileArray::MakeAlphaOpaque() {
  if (HasAlpha()) GetChannel(kAlphaChannel).FillRect(GetBounds(), 255);
}

void ImageTileArray::SetOrigin(GPoint origin) {
  // Goes over the list itself rather than up to GetChannelCount(), so that a channel which merely
  // keeps the bounds moves along.
  for (Channel& channel : channels_) channel.SetOrigin(origin);
}

void ImageTileArray::SetBounds(const GRect& bounds) {
  for (Channel& channel : channels_) channel.SetBounds(bounds);
}

// Channels are paired by number, alpha included as the last, so the source needs at least as many
// channels as this array.
void ImageTileArray::CopyFrom(const ImageTileArray& source, const GRect& source_rect, GPoint destination) {
  for (int i = 0; i < GetChannelCount(); ++i) GetChannel(i).CopyFrom(source.GetChannel(i), source_rect, destination);
}

void ImageTileArray::FillFromGray(const Channel& gray, const GRect& source_rect, GPoint destination) {
  // The target has the size of the source rectangle: one from x 10 to 20 with a destination at x 3
  // is moved by -7 and gives 3 to 13.
  const GRect target = source_rect.MovedBy(destination - source_rect.Origin());
  // For a colour channel, SpreadGray asks either for one value over the target or for a copy of
  // the grey pixels.
  SpreadGray(
      *space_, [&](int i, uint8_t value) { GetChannel(i).FillRect(target, value); },
      [&](int i) { GetChannel(i).CopyFrom(gray, source_rect, destination); });
}

void ImageTileArray::ReadTile(ImageTile& tile, EdgeMode edge) const {
  const GRect& rect = tile.GetBounds();
  if (rect.IsEmpty()) return;
  if (tile.GetColorSpace() != space_) {
    // A tile in another colour space gets the first colour channel as its grey picture, or white
    // when there are no colours.
    tile.FillFromGrayChannel(GetColorChannelCount() > 0 ? GetChannel(0) : Channel(rect, 255));
  } else {
    for (int i = 0; i < GetColorChannelCount(); ++i) {
      GetChannel(i).ReadPixels(rect, tile.GetPlane(i), tile.GetRowBytes(), 1, edge, 255);
    }
  }
  if (!tile.HasMask()) return;
  if (HasAlpha()) {
    GetChannel(kAlphaChannel).ReadPixels(rect, tile.GetMask(), tile.GetRowBytes(), 1, edge, 0);
  } else {
    // Without alpha the whole mask becomes opaque, even where the tile reaches beyond the bounds.
    // ReadInterleaved does the same with its outside pixels.
    tile.SetMaskOpaque();
  }
}

// A tile without a mask leaves the array's alpha as it was, and a mask is dropped when the array
// has no alpha.
void ImageTileArray::WriteTile(const ImageTile& tile) {
  if (tile.IsEmpty()) return;
  for (int i = 0; i < GetColorChannelCount(); ++i) tile.WriteChannelTo(GetChannel(i), i);
  if (HasAlpha() && tile.HasMask()) tile.WriteChannelTo(GetChannel(kAlphaChannel), kAlphaChannel);
}

void ImageTileArray::ReadInterleaved(const GRect& rect, NativeQuad* pixels, ptrdiff_t row_bytes,
                                     NativeQuad outside) const {
  if (!HasAlpha()) outside.alpha = 255;
  const GRect inside = GetBounds().Intersection(rect);
  for (int32_t y = rect.top; y < rect.bottom; ++y) {
    // The intersection can be empty and still have rows that match y, so emptiness is tested as
    // well; such a row is filled from end to end.
    const bool has_pixels = inside.top <= y && y < inside.bottom && !inside.IsEmpty();
    const auto fill = [&](int32_t left, int32_t right) {
      std::fill(PixelAt(pixels, rect, row_bytes, {left, y}), PixelAt(pixels, rect, row_bytes, {right, y}), outside);
    };
    // Only the margins are filled here. With a rectangle from 0 to 10 and pixels from 3 to 7, that
    // is 0 to 3 and 7 to 10; the walk below writes the middle.
    fill(rect.left, has_pixels ? inside.left : rect.right);
    if (has_pixels) fill(inside.right, rect.right);
  }
  if (GetChannelCount() == 0 && !inside.IsEmpty()) {  // walks skip such an array
    return ReadThroughTiles(*this, inside, PixelAt(pixels, rect, row_bytes, inside.Origin()), row_bytes,
                            EdgeMode::kDefault);
  }
  ProcessTilesConst(inside, [&](const ImageTile& tile) {
    tile.CopyNativeQuadTo(PixelAt(pixels, rect, row_bytes, tile.GetBounds().Origin()), row_bytes);
    return true;
  });
}

void ImageTileArray::ReadInterleaved(const GRect& rect, NativeQuad* pixels, ptrdiff_t row_bytes, EdgeMode edge,
                                     NativeQuad outside) const {
  // Inside the bounds no edge rule comes into play, so the direct walk serves every mode.
  if (edge == EdgeMode::kDefault || GetBounds().Contains(rect))
    return ReadInterleaved(rect, pixels, row_bytes, outside);
  // The buffer keeps what it held outside the picture, and `outside` isn't used.
  if (edge == EdgeMode::kLeave) {
    const GRect inside = GetBounds().Intersection(rect);
    if (!inside.IsEmpty()) ReadInterleaved(inside, PixelAt(pixels, rect, row_bytes, inside.Origin()), row_bytes);
    return;
  }
  ReadThroughTiles(*this, rect, pixels, row_bytes, edge);
}

void ImageTileArray::WriteInterleaved(const GRect& rect, const NativeQuad* pixels, ptrdiff_t row_bytes) {
  StScratchImageTile tile(GRect::FromSize(Channel::kTileSize, Channel::kTileSize), space_, HasAlpha());
  // The walk is given the array's bounds, since there is no place to store pixels beyond them.
  WalkTiles(GetBounds(), rect, [&](const TilePiece& piece) {
    tile.SetBoundsAndRelayout(piece.rect);
    tile.CopyNativeQuadFrom(PixelAt(pixels, rect, row_bytes, piece.rect.Origin()), row_bytes);
    WriteTile(tile);
    return true;
  });
}

void ImageTileArray::ProcessNativeQuadTiles(const GRect& rect, const CNQConstTileProcessor& processor,
                                            LProgressScope* progress) const {
  // One buffer is used again for each tile, so a processor must not keep the pointer after it
  // returns.
  std::vector<NativeQuad> pixels(kTileBytes);
  const auto pack = [&](const ImageTile& tile) {
    // Rows are packed to the width of the tile at hand: 100 pixels take 400 bytes, whatever the
    // tile's own row step.
    const ptrdiff_t row_bytes = tile.GetWidth() * ptrdiff_t{sizeof(NativeQuad)};
    tile.CopyNativeQuadTo(pixels.data(), row_bytes);
    return processor(tile.GetBounds(), pixels.data(), row_bytes);
  };
  ProcessTilesConst(rect, pack, progress);
}

void ImageTileArray::ProcessTilesThroughTile(ImageTile& tile, const GRect& rect, const ImageTileProcessor& processor) {
  // The iterator steps by the size of the tile, so an empty tile couldn't cover a rectangle that
  // isn't empty.
  NanoTrellis::Require(rect.IsEmpty() || !tile.IsEmpty());
  // The step is read once, before the loop changes the tile's bounds; a smaller piece at the
  // border therefore doesn't alter it.
  for (GRectTileIterator piece(rect, tile.GetWidth(), tile.GetHeight()); piece.More(); piece.Next()) {
    tile.SetBoundsAndRelayout(*piece);
    ReadTile(tile);
    const bool goes_on = processor(tile);
    // Written back before the answer is looked at, so the changes to the last piece are kept when
    // the processor ends the walk.
    WriteTile(tile);
    if (!goes_on) return;
  }
}

void ImageTileArray::ProcessChannels(const ChannelProc& procedure, LProgressScope* progress) {
  // Counts the list itself, so a channel that only keeps the bounds is processed too, with 255 as
  // its edge value.
  const int count = int(channels_.size());
  for (int i = 0; i < count; ++i) {
    // With four channels the steps are given 0.25, 0.5, 0.75 and 1.
    LProgressScope step(progress, double(i + 1) / count);
    const bool is_alpha = HasAlpha() && i == count - 1;
    procedure(GetChannel(i), is_alpha ? 0 : 255, step);
  }
}

}  // namespace Tamarind

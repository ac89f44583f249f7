/*
 * Moves 8-bit pixels between planar tiles and the other forms they take: ChannelBuffer, Channel
 * and four-byte native pixels. A tile is a view of one plane for each colour channel of its
 * ColorSpace, plus an optional mask, all with one row stride; copying or cutting a tile yields
 * another view of the same bytes. A missing mask counts as 255, and copies into it are skipped.
 * The scratch and pixel tiles at the end bring their own memory.
 */
#include "imaging/core/pixels/image_tile.h"

#include <algorithm>

#include "foundation/scratch_memory.h"
#include "imaging/core/pixels/channel.h"
#include "imaging/core/pixels/channel_buffer.h"
#include "imaging/core/pixels/scratch_tile.h"
#include "imaging/suites/blend/blend_suite.h"
#include "imaging/suites/memory/memory_suite.h"

namespace Tamarind {
namespace {

void RequirePlane(const void* plane) {
  if (!plane) throw ImageTileException("Invalid Channel");
}

// Only width and height have to agree; tiles at different origins may be copied into each other.
void RequireSameSize(const GRect& a, const GRect& b) {
  if (a.Width() != b.Width() || a.Height() != b.Height()) throw ImageTileException("Mask doesn't cover rect");
}

using MatteProcedure = BlendSuite::MaskedLoop<uint8_t>*;

MatteProcedure MatteTowards(uint8_t background) {
  switch (background) {
    case 0:
      return BlendSuite::ScaleTowardZero8;
    case 128:
      return BlendSuite::ScaleTowardCentre8;
    default:
      return BlendSuite::ScaleTowardFull8;
  }
}

}  // namespace

ImageTile::ImageTile(const GRect& bounds, const ColorSpace* space, const Planes& planes, uint8_t* mask,
                     ptrdiff_t row_bytes)
    : bounds_(bounds),
      space_(space),
      channel_count_(space ? space->GetChannelCount() : 0),
      row_bytes_(row_bytes),
      mask_(mask) {
  std::copy_n(planes.begin(), channel_count_, planes_.begin());
}

// LayOut runs in the body because it needs the channel count that the first constructor has set.
ImageTile::ImageTile(const GRect& bounds, const ColorSpace* space, bool with_mask, uint8_t* block)
    : ImageTile(bounds, space, Planes{}, nullptr, bounds.Width()) {
  LayOut(block, with_mask);
}

// The planes follow one another without gaps. In a 10 by 4 tile with three channels they start at
// 0, 40 and 80, and the mask at 120; GetByteSize gives the matching 160 bytes. A null block leaves
// the planes and the mask null.
void ImageTile::LayOut(uint8_t* block, bool with_mask) {
  const int64_t area = bounds_.Area();
  for (int i = 0; i < channel_count_; ++i) planes_[i] = block ? block + i * area : nullptr;
  mask_ = block && with_mask ? block + channel_count_ * area : nullptr;
}

size_t ImageTile::GetByteSize(const GRect& bounds, const ColorSpace* space, bool with_mask) {
  return space ? size_t(bounds.Area()) * size_t(space->GetChannelCount() + (with_mask ? 1 : 0)) : 0;
}

// `part` is in the coordinates of the tile's bounds and has to lie within them. With bounds from
// (10, 20), a stride of 100 and a part from (15, 22), each plane moves on by 2 * 100 + 5 = 205
// bytes. The stride stays that of the whole tile.
ImageTile ImageTile::GetPart(const GRect& part) const {
  const ptrdiff_t offset = (ptrdiff_t{part.top} - bounds_.top) * row_bytes_ + (ptrdiff_t{part.left} - bounds_.left);
  ImageTile result = *this;
  result.bounds_ = part;
  for (int i = 0; i < channel_count_; ++i) result.planes_[i] += offset;
  if (result.mask_) result.mask_ += offset;
  return result;
}

ImageTile ImageTile::WithoutMask() const {
  ImageTile result = *this;
  result.mask_ = nullptr;
  return result;
}

// Only for tiles whose planes lie in one block that begins at plane 0 and has room for the new
// size. Pixels aren't moved, so the old ones lose their meaning when plane starts and stride
// change.
void ImageTile::SetBoundsAndRelayout(const GRect& bounds) {
  bounds_ = bounds;
  row_bytes_ = bounds.Width();
  LayOut(planes_[0], HasMask());
}

void ImageTile::SetOrigin(GPoint origin) { bounds_.Offset(origin - bounds_.Origin()); }

void ImageTile::Fill(uint8_t color_value, uint8_t mask_value) {
  for (int i = 0; i < channel_count_; ++i) FillChannel(color_value, i);
  FillMask(mask_value);
}

void ImageTile::FillChannel(uint8_t value, int channel) {
  uint8_t* plane = GetPlane(channel);
  RequirePlane(plane);
  MemorySuite::FillRect(plane, GetHeight(), GetWidth(), row_bytes_, value);
}

void ImageTile::FillMask(uint8_t value) {
  if (mask_) FillChannel(value, kAlphaChannel);
}

bool ImageTile::IsMaskFilledWith(uint8_t value) const {
  return mask_ ? MemorySuite::RectEquals(GetMask(), GetHeight(), GetWidth(), row_bytes_, value) : value == 255;
}

void ImageTile::CopyPixelsFrom(const ImageTile& source) {
  for (int i = kAlphaChannel; i < channel_count_; ++i) CopyChannelFrom(source, i);
}

void ImageTile::CopyChannelFrom(const ImageTile& source, int channel) {
  uint8_t* plane = GetPlane(channel);
  const uint8_t* source_plane = source.GetPlane(channel);
  // A mask missing on either side is no error, and the call ends before sizes are compared. A
  // missing colour plane throws.
  if (channel == kAlphaChannel && (!plane || !source_plane)) return;
  RequireSameSize(bounds_, source.bounds_);
  RequirePlane(plane);
  RequirePlane(source_plane);
  MemorySuite::CopyRect(source_plane, plane, GetHeight(), GetWidth(), source.row_bytes_, row_bytes_);
}

void ImageTile::CopyChannelFromBuffer(const ChannelBuffer& buffer, int channel) {
  if (channel == kAlphaChannel && !mask_) return;
  RequirePlane(GetPlane(channel));
  RequireSameSize(bounds_, buffer.GetBounds());
  ChannelBuffer view(*this, channel);
  view.CopyFrom(buffer);
  view.Materialize();
}

void ImageTile::CopyChannelToBuffer(ChannelBuffer& buffer, int channel) const {
  if (channel == kAlphaChannel && !mask_) return buffer.SetConstant(255);
  buffer.Materialize();
  const uint8_t* plane = GetPlane(channel);
  RequirePlane(plane);
  RequirePlane(buffer.GetBase());
  MemorySuite::CopyRect(plane, buffer.GetBase(), GetHeight(), GetWidth(), row_bytes_, buffer.GetRowBytes());
}

// Here the origin counts: the pixels land at the tile's bounds in the destination.
void ImageTile::WriteChannelTo(Channel& destination, int channel) const {
  if (channel == kAlphaChannel && !mask_) return destination.FillRect(bounds_, 255);
  const uint8_t* plane = GetPlane(channel);
  RequirePlane(plane);
  destination.WritePixels(bounds_, plane, row_bytes_);
}

void ImageTile::CopyChannelsFrom(const ImageTile& source, const ChannelBitSet& channels) {
  if (!mask_ && source.mask_) return;
  if (!mask_ || !source.mask_) {
    for (int i = 0; i < channel_count_; ++i) {
      if (channels.Contains(uint32_t(i))) CopyChannelFrom(source, i);
    }
    return;
  }

  // Where one side has less coverage than both together, its colours fade towards the background by that share.
  const int32_t rows = GetHeight(), columns = GetWidth();
  StScratchBuffer own_share(size_t(bounds_.Area())), source_share(size_t(bounds_.Area()));
  bool own_fades = false, source_fades = false;
  BlendSuite::MaxMergeRatios8(mask_, source.GetMask(), own_share.data(), source_share.data(), rows, columns, row_bytes_,
                              source.row_bytes_, columns, own_fades, source_fades);
  const MatteProcedure matte = MatteTowards(space_->GetBackgroundValue());
  for (int i = 0; i < channel_count_; ++i) {
    uint8_t* plane = planes_[i];
    if (!channels.Contains(uint32_t(i))) {
      // Channels that aren't chosen keep their own colours but still fade, in place; chosen ones
      // come from the source and fade on the way. With only channel 0 chosen out of three,
      // channels 1 and 2 take this branch.
      if (own_fades) matte(plane, plane, own_share.data(), rows, columns, row_bytes_, row_bytes_, columns);
    } else if (source_fades) {
      matte(source.planes_[i], plane, source_share.data(), rows, columns, source.row_bytes_, row_bytes_, columns);
    } else {
      CopyChannelFrom(source, i);
    }
  }
}

void ImageTile::FillFromGrayBuffer(const ChannelBuffer& gray) {
  PixelImageTile black(space_, true), white(space_, true);
  space_->GetBlackAndWhite(black, white);
  for (int i = 0; i < channel_count_; ++i) {
    // One pixel each of black and white shows how a channel depends on brightness. Where both hold
    // 128, say, the channel is filled with 128; where they run from 0 to 255, the gray values fit
    // as they are. The mask stays untouched.
    const uint8_t low = *black.GetPlane(i), high = *white.GetPlane(i);
    if (low == high) FillChannel(low, i);
    if (low == 0 && high == 255) CopyChannelFromBuffer(gray, i);
  }
}

void ImageTile::FillFromGrayChannel(const Channel& gray) {
  StScratchChannelBuffer pixels(bounds_);
  gray.ReadBuffer(pixels, EdgeMode::kDefault, 255);
  FillFromGrayBuffer(pixels);
}

void ImageTile::CopyNativeQuadTo(NativeQuad* pixels, ptrdiff_t row_bytes) const {
  if (!pixels || !space_) throw ImageTileException("CopyNativeQuadTo: Invalid Native Quad Tile");
  space_->PackPixels(*this, pixels, row_bytes);
}

void ImageTile::CopyNativeQuadFrom(const NativeQuad* pixels, ptrdiff_t row_bytes) {
  if (!pixels || !space_) throw ImageTileException("Invalid Native Quad Tile");
  space_->UnpackPixels(pixels, row_bytes, *this);
}

PixelImageTile::PixelImageTile(const ColorSpace* space, bool with_mask)
    : ImageTile(GRect::FromSize(1, 1), space, with_mask, bytes.data()) {
  Fill(255, 255);
}

PixelImageTile::PixelImageTile(const Color& color, const ColorSpace* space, bool with_mask)
    : PixelImageTile(space, with_mask) {
  if (space) space->SetPixelColor(color, *this);
}

// StScratchBuffer has to come before ImageTile among the bases, because data() is read while the
// ImageTile base is being built.
StScratchImageTile::StScratchImageTile(const GRect& bounds, const ColorSpace* space, bool with_mask)
    : StScratchBuffer(GetByteSize(bounds, space, with_mask)), ImageTile(bounds, space, with_mask, data()) {}

// May cover less than `whole`, from its top left corner on, so callers go by the tile's bounds.
// Without a colour space it is empty.
StScratchImageSubTile::StScratchImageSubTile(const GRect& whole, const ColorSpace* space, bool with_mask)
    : StScratchImageTile(space ? GetTileChunkRect(whole, space->GetChannelCount() + (with_mask ? 1 : 0))
                               : GRect{whole.left, whole.top, whole.left, whole.top},
                         space, with_mask) {}

// Cuts a piece of at most kChunkBytes, over all planes, from the top left corner. With four
// planes, 192 columns make 768 bytes a row, and the height is as many such rows as fit. The early
// return for empty rectangles also keeps the divisor from being zero.
GRect GetTileChunkRect(const GRect& rect, int plane_count) {
  constexpr int64_t kChunkBytes = StScratchBuffer::kDefaultSize;
  if (rect.Area() * plane_count <= kChunkBytes) return rect;
  const int32_t width = std::min(rect.Width(), plane_count <= 3 ? 384 : 192);
  const int32_t height = std::min(rect.Height(), int32_t(kChunkBytes / (int64_t{width} * plane_count)));
  return {rect.left, rect.top, rect.left + width, rect.top + height};
}

}  // namespace Tamarind

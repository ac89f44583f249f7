/*
 * Implements a view of pixels in separate planes and the work on whole planes: filling, copying,
 * turning, matting and merging. The plane addresses come from the caller or from LayOut, which
 * divides one block, and parts are made by shifting them. Several operations borrow a
 * ChannelBuffer as a short-lived view of a plane and materialize it before it goes. Channel
 * numbers begin at -1 for the mask, so loops from kAlphaChannel take the mask along. The scratch
 * and single-pixel classes at the end bring their own memory.
 */
#include "imaging/pixels/tiles/image_tile.h"

#include <algorithm>

#include "foundation/memory/scratch_memory.h"
#include "imaging/pixels/tiles/channel.h"
#include "imaging/pixels/tiles/channel_buffer.h"
#include "imaging/pixels/tiles/scratch_tile.h"
#include "imaging/suites/blend/blend_suite.h"
#include "imaging/suites/memory/memory_suite.h"

namespace Tamarind {
namespace {

using MatteProcedure = BlendSuite::MaskedLoop<uint8_t>*;

// The two directions of one matte: `apply` fades colours towards the background by the mask,
// `remove` divides that out again. Both are null where a channel needs no change.
struct MatteProcedures {
  MatteProcedure apply = nullptr;
  MatteProcedure remove = nullptr;
};

MatteProcedures GetProcedures(MatteKind matte) {
  switch (matte) {
    case MatteKind::kBlack:
      return {BlendSuite::ScaleTowardZero8, BlendSuite::DividePlanes8};
    case MatteKind::kMiddle:
      return {BlendSuite::ScaleTowardCentre8, BlendSuite::DivideSigned8};
    case MatteKind::kWhite:
      return {BlendSuite::ScaleTowardFull8, BlendSuite::DivideComplement8};
    default:
      return {};
  }
}

// Serves CopyChannelsFrom, which knows the background as a value: 0 means black, 128 the middle,
// and any other value white.
MatteProcedure MatteTowards(uint8_t background) {
  return GetProcedures(background == 0     ? MatteKind::kBlack
                       : background == 128 ? MatteKind::kMiddle
                                           : MatteKind::kWhite)
      .apply;
}

// The colour space translates the wanted matte for each channel, and `direction` picks the
// procedure from the pair. Planes are changed in place: with black put behind it, 200 under a mask
// of 128 becomes about 100. A tile without a mask is opaque already.
void ChangeMatte(ImageTile& tile, MatteKind matte, MatteProcedure MatteProcedures::*direction) {
  if (!tile.HasMask()) return;
  const ptrdiff_t row_bytes = tile.GetRowBytes();
  for (int i = 0; i < tile.GetChannelCount(); ++i) {
    if (const MatteProcedure change = GetProcedures(tile.GetColorSpace()->GetChannelMatte(i, matte)).*direction) {
      change(tile.GetPlane(i), tile.GetPlane(i), tile.GetMask(), tile.GetHeight(), tile.GetWidth(), row_bytes,
             row_bytes, row_bytes);
    }
  }
  // This has to come last, since the change of each plane needs the old mask.
  tile.SetMaskOpaque();
}

// The plane to copy into the buffer's memory; null for a missing mask, which has made the buffer opaque.
const uint8_t* PrepareCopy(const ImageTile& tile, int channel, ChannelBuffer& buffer) {
  if (channel == kAlphaChannel && !tile.HasMask()) {
    buffer.SetConstant(255);
    return nullptr;
  }
  RequirePlane(tile.GetPlane(channel));
  RequirePlane(buffer.GetBase());
  // Drops a constant or a waiting factor, which would otherwise still apply to the bytes that the
  // caller copies in next.
  buffer.Materialize();
  return tile.GetPlane(channel);
}

}  // namespace

ImageTile::ImageTile(const GRect& bounds, const ColorSpace* space, const Planes& planes, uint8_t* mask,
                     ptrdiff_t row_bytes)
    : bounds_(bounds),
      space_(space),
      channel_count_(space ? space->GetChannelCount() : 0),
      row_bytes_(row_bytes),
      mask_(mask) {
  // Entries beyond the last channel stay null.
  std::copy_n(planes.begin(), channel_count_, planes_.begin());
}

ImageTile::ImageTile(const GRect& bounds, const ColorSpace* space, bool with_mask, uint8_t* block)
    : ImageTile(bounds, space, Planes{}, nullptr, bounds.Width()) {
  LayOut(block, with_mask);
}

void ImageTile::LayOut(uint8_t* block, bool with_mask) {
  const int64_t area = bounds_.Area();
  // For 10 by 10 pixels and three channels the planes start at bytes 0, 100 and 200, and the mask
  // at 300. Without a block, all addresses are null.
  for (int i = 0; i < channel_count_; ++i) planes_[i] = block ? block + i * area : nullptr;
  mask_ = block && with_mask ? block + channel_count_ * area : nullptr;
}

size_t ImageTile::GetByteSize(const GRect& bounds, const ColorSpace* space, bool with_mask) {
  return space ? size_t(bounds.Area()) * size_t(space->GetChannelCount() + (with_mask ? 1 : 0)) : 0;
}

ImageTile ImageTile::GetPart(const GRect& part) const {
  // The part keeps the row length of the whole. With rows of 100 bytes, a part that lies 2 rows
  // down and 5 columns to the right starts at byte 205.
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

void ImageTile::SetBoundsAndRelayout(const GRect& bounds) {
  bounds_ = bounds;
  row_bytes_ = bounds.Width();
  // Takes the first plane, or the mask if there are no colours, as the start of the block. This
  // needs a tile laid out in one block, not a part of another, and a rectangle that the block can
  // hold.
  LayOut(channel_count_ > 0 ? planes_[0] : mask_, HasMask());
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

void ImageTile::FillFromPixel(const PixelImageTile& pixel) {
  for (int i = kAlphaChannel; i < channel_count_; ++i) {
    // A plane that either side lacks is skipped, so a pixel without a mask leaves the tile's mask
    // alone.
    if (GetPlane(i) && pixel.GetPlane(i)) FillChannel(*pixel.GetPlane(i), i);
  }
}

void ImageTile::FillFromColor(const Color& color, const ChannelBuffer* mask) {
  if (mask) CopyChannelFromBuffer(*mask, kAlphaChannel);
  // If a buffer was given, the pixel is made without a mask, so that the coverage just copied
  // isn't overwritten.
  FillFromPixel(PixelImageTile(color, space_, !mask));
}

void ImageTile::MultiplyMaskByBuffer(const ChannelBuffer& buffer) {
  if (!mask_) return;
  RequireSameSize(bounds_, buffer.GetBounds());
  ChannelBuffer view(*this, kAlphaChannel);
  view.Multiply(buffer);
  // A factor that still waits is noted only in the view and would be lost with it.
  view.Materialize();
}

void ImageTile::MultiplyMaskByOpacity(uint8_t opacity) {
  if (mask_ && opacity != 255) BlendSuite::ScaleByConstant8(mask_, GetHeight(), GetWidth(), row_bytes_, opacity);
}

void ImageTile::ClearMaskAtOrBelow(uint8_t threshold) {
  if (!mask_) return;
  for (int32_t y = 0; y < GetHeight(); ++y) {
    uint8_t* row = mask_ + y * row_bytes_;
    // With a threshold of 10, a value of 10 becomes 0 and 11 stays 11.
    std::transform(row, row + GetWidth(), row, [=](uint8_t value) { return value > threshold ? value : uint8_t{0}; });
  }
}

void ImageTile::MatteWithMask(MatteKind matte) { ChangeMatte(*this, matte, &MatteProcedures::apply); }

void ImageTile::UnmatteWithMask(MatteKind matte) { ChangeMatte(*this, matte, &MatteProcedures::remove); }

void ImageTile::CopyPixelsFrom(const ImageTile& source) {
  for (int i = kAlphaChannel; i < channel_count_; ++i) CopyChannelFrom(source, i);
}

void ImageTile::CopyChannelFrom(const ImageTile& source, int channel) {
  uint8_t* plane = GetPlane(channel);
  const uint8_t* source_plane = source.GetPlane(channel);
  // If the source has no mask, this tile's mask keeps its values and isn't made opaque.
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
  // A constant buffer only leaves a note in the view here; Materialize then fills the plane with
  // it.
  view.CopyFrom(buffer);
  view.Materialize();
}

void ImageTile::CopyChannelToBuffer(ChannelBuffer& buffer, int channel) const {
  if (const uint8_t* plane = PrepareCopy(*this, channel, buffer)) {
    MemorySuite::CopyRect(plane, buffer.GetBase(), GetHeight(), GetWidth(), row_bytes_, buffer.GetRowBytes());
  }
}

// The buffer has as many rows as the tile has columns: the rows a b c and d e f become d a, e b
// and f c. An empty tile is left early, since the start address is taken from its last row.
void ImageTile::CopyChannelToBufferRotated(ChannelBuffer& buffer, int channel) const {
  const uint8_t* plane = PrepareCopy(*this, channel, buffer);
  if (!plane || IsEmpty()) return;
  // Each row of the buffer is a column of the tile, read upwards.
  MemorySuite::CopyStrided(plane + (GetHeight() - 1) * row_bytes_, buffer.GetBase(), GetWidth(), GetHeight(), 1,
                           buffer.GetRowBytes(), -row_bytes_, 1);
}

void ImageTile::WriteChannelTo(Channel& destination, int channel) const {
  if (channel == kAlphaChannel && !mask_) return destination.FillRect(bounds_, 255);
  const uint8_t* plane = GetPlane(channel);
  RequirePlane(plane);
  destination.WritePixels(bounds_, plane, row_bytes_);
}

void ImageTile::CopyChannelsFrom(const ImageTile& source, const ChannelBitSet& channels) {
  // Coverage is merged only if both tiles have a mask. An opaque tile takes nothing from a source
  // with a mask; if the source is opaque, the chosen channels are copied and this tile's mask
  // stays.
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
  // This mask becomes the larger of both, and each share is a side's old coverage relative to it.
  // With 64 here and 255 in the source, the own share is 64 and the source's is full. A channel
  // that isn't taken then fades from 200 to about 50 over a background of 0. The shares have rows
  // of `columns` bytes, unlike the tiles.
  BlendSuite::MaxMergeRatios8(mask_, source.GetMask(), own_share.data(), source_share.data(), rows, columns, row_bytes_,
                              source.row_bytes_, columns, own_fades, source_fades);
  const MatteProcedure matte = MatteTowards(space_->GetBackgroundValue());
  for (int i = 0; i < channel_count_; ++i) {
    uint8_t* plane = planes_[i];
    if (!channels.Contains(uint32_t(i))) {
      if (own_fades) matte(plane, plane, own_share.data(), rows, columns, row_bytes_, row_bytes_, columns);
    } else if (source_fades) {
      // Reads from the source and writes the faded colours here in one pass, so no copy is needed
      // first.
      matte(source.planes_[i], plane, source_share.data(), rows, columns, source.row_bytes_, row_bytes_, columns);
    } else {
      CopyChannelFrom(source, i);
    }
  }
}

void ImageTile::FillFromGrayBuffer(const ChannelBuffer& gray) {
  // A channel that is 128 in both black and white is filled with 128, while one that runs from 0
  // to 255 receives the grey pixels.
  SpreadGray(
      *space_, [&](int i, uint8_t value) { FillChannel(value, i); }, [&](int i) { CopyChannelFromBuffer(gray, i); });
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

// PixelBytes is the first base, so its memory exists before ImageTile takes the address. The bytes
// start without values, hence the fill.
PixelImageTile::PixelImageTile(const ColorSpace* space, bool with_mask)
    : ImageTile(GRect::FromSize(1, 1), space, with_mask, bytes.data()) {
  Fill(255, 255);
}

PixelImageTile::PixelImageTile(const Color& color, const ColorSpace* space, bool with_mask)
    : PixelImageTile(space, with_mask) {
  // Without a colour space there are no colours to set, and a mask stays at 255.
  if (space) space->SetPixelColor(color, *this);
}

// The scratch memory is the first base and so is there before the planes are laid out in it.
// GetByteSize is static and can be called before the tile exists.
StScratchImageTile::StScratchImageTile(const GRect& bounds, const ColorSpace* space, bool with_mask)
    : StScratchBuffer(GetByteSize(bounds, space, with_mask)), ImageTile(bounds, space, with_mask, data()) {}

// The mask counts as one more plane when the piece is measured. Without a colour space the tile is
// an empty rectangle at the corner of `whole`.
StScratchImageSubTile::StScratchImageSubTile(const GRect& whole, const ColorSpace* space, bool with_mask)
    : StScratchImageTile(space ? GetTileChunkRect(whole, space->GetChannelCount() + (with_mask ? 1 : 0))
                               : GRect{whole.left, whole.top, whole.left, whole.top},
                         space, with_mask) {}

GRect GetTileChunkRect(const GRect& rect, int plane_count) {
  constexpr int64_t kChunkBytes = StScratchBuffer::kDefaultSize;
  if (rect.Area() * plane_count <= kChunkBytes) return rect;
  // With 147456 bytes in a block, 1000 by 1000 pixels are cut to 384 by 128 for three planes and
  // to 192 by 192 for four.
  const int32_t width = std::min(rect.Width(), plane_count <= 3 ? 384 : 192);
  // Unlike in GetChunkRect, the height is limited to the rectangle, so the piece never reaches
  // beyond it.
  const int32_t height = std::min(rect.Height(), int32_t(kChunkBytes / (int64_t{width} * plane_count)));
  return {rect.left, rect.top, rect.left + width, rect.top + height};
}

}  // namespace Tamarind

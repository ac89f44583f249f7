/*
 * Keeps fills and scalings of a plane as notes and writes them into the memory on demand. `value_`
 * is the constant or the waiting factor, depending on `is_constant_`, and `is_materialized_` tells
 * whether the bytes agree with it. Multiplying and copying combine these notes where they can, and
 * Materialize settles them. A factor that reaches 0 turns the buffer into a constant, so a varying
 * buffer never has the factor 0.
 */
#include "imaging/pixels/tiles/channel_buffer.h"

#include <algorithm>

#include "imaging/pixels/tiles/image_tile.h"
#include "imaging/suites/blend/blend_suite.h"
#include "imaging/suites/memory/memory_suite.h"
#include "imaging/suites/sample_math.h"

namespace Tamarind {

ChannelBuffer::ChannelBuffer(ImageTile& tile, int channel)
    : ChannelBuffer(tile.GetBounds(), tile.GetPlane(channel), tile.GetRowBytes()) {}

void ChannelBuffer::SetConstant(uint8_t value, bool materialized) {
  if (IsConstant(value)) return;
  value_ = value;
  is_constant_ = true;
  is_materialized_ = materialized;
}

bool ChannelBuffer::MultiplyConstant(uint8_t factor) {
  if (factor == 255 || value_ == 0) return value_ != 0;
  value_ = Mul8(value_, factor);
  is_materialized_ = false;
  if (value_ == 0) is_constant_ = true;
  return value_ != 0;
}

bool ChannelBuffer::Multiply(const ChannelBuffer& mask) {
  if (mask.is_constant_) return MultiplyConstant(mask.value_);
  if (is_constant_) {
    // Saved first, since CopyFrom replaces `value_` by that of the mask.
    const uint8_t factor = value_;
    if (factor == 0) return false;
    CopyFrom(mask);
    return MultiplyConstant(factor);
  }
  if (!HasMemory() || !mask.HasMemory()) return value_ != 0;
  BlendSuite::Multiply8(mask.base_, base_, bounds_.Height(), bounds_.Width(), mask.row_bytes_, row_bytes_);
  // The raw bytes are multiplied already; the mask's waiting factor now joins this buffer's own,
  // so that both are applied in one scaling.
  return MultiplyConstant(mask.value_);
}

bool ChannelBuffer::CopyFrom(const ChannelBuffer& source) {
  if (source.is_constant_) {
    SetConstant(source.value_);
    return value_ != 0;
  }
  if (!HasMemory() || !source.HasMemory()) return value_ != 0;
  MemorySuite::CopyRect(source.base_, base_, bounds_.Height(), bounds_.Width(), source.row_bytes_, row_bytes_);
  // The bytes came over unscaled, so the source's waiting factor must come with them.
  CopyState(source);
  return true;
}

bool ChannelBuffer::IsAllValue(uint8_t value) const {
  if (is_constant_) return value_ == value;
  // Scaling can't lift a pixel above the factor: with 128 waiting, none can be 200.
  if (value_ < value || !HasMemory()) return false;
  if (value_ == 255) {
    return MemorySuite::RectEquals(base_, bounds_.Height(), bounds_.Width(), row_bytes_, value);
  }
  for (int32_t y = bounds_.top; y < bounds_.bottom; ++y) {
    const uint8_t* row = GetAddress({bounds_.left, y});
    if (!std::all_of(row, row + bounds_.Width(), [&](uint8_t pixel) { return Mul8(pixel, value_) == value; })) {
      return false;
    }
  }
  return true;
}

void ChannelBuffer::Materialize(bool keep_constant) {
  if (!is_materialized_ && HasMemory()) {
    if (is_constant_) {
      MemorySuite::FillRect(base_, bounds_.Height(), bounds_.Width(), row_bytes_, value_);
    } else {
      ApplyPendingScale();
    }
  }
  is_materialized_ = true;
  // The caller may now write other bytes, which a remembered constant would hide.
  if (is_constant_ && !keep_constant) {
    is_constant_ = false;
    value_ = 255;
  }
}

void ChannelBuffer::ApplyPendingScale() {
  if (value_ != 255) {
    BlendSuite::ScaleByConstant8(base_, bounds_.Height(), bounds_.Width(), row_bytes_, value_);
  }
  value_ = 255;
}

void ChannelBuffer::SetBounds(const GRect& bounds) {
  bounds_ = bounds;
  row_bytes_ = bounds.Width();
  // A constant must be written again over the new rectangle, while a waiting factor belonged to
  // pixels that are gone.
  is_materialized_ = !is_constant_;
  if (!is_constant_) value_ = 255;
}

void ChannelBuffer::CopyState(const ChannelBuffer& other) {
  value_ = other.value_;
  is_constant_ = other.is_constant_;
  is_materialized_ = other.is_materialized_;
}

// The part takes over a waiting factor. Materializing it would scale bytes that the whole buffer
// still counts as unscaled and would scale again.
ChannelBuffer ChannelBuffer::GetPart(const GRect& part) const {
  ChannelBuffer result = *this;
  result.bounds_ = part;
  if (HasMemory()) result.base_ = base_ + OffsetOf(part.Origin());
  return result;
}

ChannelBuffer ChannelBuffer::GetPartForWriting(const GRect& part) {
  // Fills the memory but keeps the constant, so that the part still knows it. The second call
  // makes this buffer forget it, as the part may then write other values.
  Materialize(true);
  ChannelBuffer result = GetPart(part);
  Materialize();
  return result;
}

StScratchChannelBuffer::StScratchChannelBuffer(const GRect& bounds)
    : StScratchBuffer(size_t(bounds.Area())), ChannelBuffer(bounds, data(), bounds.Width()) {}

GRect GetChunkRect(const GRect& rect) {
  constexpr int32_t kSide = 384;
  constexpr int64_t kChunkArea = StScratchBuffer::kDefaultSize;
  static_assert(kChunkArea == kSide * kSide);
  if (rect.Area() < kChunkArea) return rect;
  const int32_t width = std::min(rect.Width(), kSide);
  // 1000 by 1000 pixels give 384 by 384; a strip 100 wide and 5000 high gives 100 by 1474, rounded
  // down.
  const int32_t height = width == kSide ? kSide : int32_t(kChunkArea / width);
  return {rect.left, rect.top, rect.left + width, rect.top + height};
}

}  // namespace Tamarind

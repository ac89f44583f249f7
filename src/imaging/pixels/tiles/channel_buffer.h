#pragma once

#include <cstddef>
#include <cstdint>

#include "foundation/memory/scratch_memory.h"
#include "foundation/regions/grect.h"

namespace Tamarind {

class ImageTile;

// View of one plane of pixels in memory that belongs to the caller. Filling it with one value or scaling it as a whole
// is only noted down at first, since the next step often makes it unnecessary: call Materialize() before you read or
// write the bytes.
//
// It is in one of three states: the memory holds the pixels; the memory waits to be scaled by a factor; or all pixels
// have one value, whatever the memory holds. A buffer without memory can be constant, too.
class ChannelBuffer {
 public:
  ChannelBuffer(const GRect& bounds, uint8_t* base, ptrdiff_t row_bytes)
      : bounds_(bounds), base_(base), row_bytes_(row_bytes) {}
  ChannelBuffer(ImageTile& tile, int channel);  // a plane of the tile, -1 standing for its mask

  const GRect& GetBounds() const { return bounds_; }
  ptrdiff_t GetRowBytes() const { return row_bytes_; }
  bool HasMemory() const { return base_ != nullptr; }
  uint8_t* GetBase() { return base_; }
  const uint8_t* GetBase() const { return base_; }
  uint8_t* GetAddress(GPoint point) { return base_ + OffsetOf(point); }
  const uint8_t* GetAddress(GPoint point) const { return base_ + OffsetOf(point); }

  bool IsConstant() const { return is_constant_; }
  bool IsConstant(uint8_t value) const { return is_constant_ && value_ == value; }
  uint8_t GetValue() const { return value_; }  // of all pixels when constant, else the factor that waits, 255 for none

  // Every pixel becomes `value`; `materialized` says that the memory holds it already.
  void SetConstant(uint8_t value, bool materialized = false);

  // These answer whether anything but zeros can remain.
  bool MultiplyConstant(uint8_t factor);
  bool Multiply(const ChannelBuffer& mask);    // pixel by pixel, from the top-left corner of both
  bool CopyFrom(const ChannelBuffer& source);  // likewise

  bool IsAllValue(uint8_t value) const;

  // Brings the memory up to date. Afterwards the buffer isn't constant any more, unless `keep_constant` is set.
  void Materialize(bool keep_constant = false);

  // Uses the memory for another rectangle, its rows one behind the other; the old pixels are gone, but a constant
  // stays. The memory must be large enough.
  void SetBounds(const GRect& bounds);
  void SetRect(const GRect& bounds) { bounds_ = bounds; }  // the same pixels at other coordinates
  void CopyState(const ChannelBuffer& other);              // for a second view of the same memory

  // A part of this buffer for reading. While it is in use, don't write to this one.
  ChannelBuffer GetPart(const GRect& part) const;
  // A part for writing; brings this buffer up to date first, so that both can go on independently.
  ChannelBuffer GetPartForWriting(const GRect& part);

 private:
  ptrdiff_t OffsetOf(GPoint point) const {
    return (ptrdiff_t{point.y} - bounds_.top) * row_bytes_ + (ptrdiff_t{point.x} - bounds_.left);
  }
  void ApplyPendingScale();

  GRect bounds_;
  uint8_t* base_;
  ptrdiff_t row_bytes_;
  uint8_t value_ = 255;
  bool is_constant_ = false;
  bool is_materialized_ = true;
};

// A channel buffer with memory of its own, taken from the scratch pool for as long as the object lives.
class StScratchChannelBuffer : private StScratchBuffer, public ChannelBuffer {
 public:
  explicit StScratchChannelBuffer(const GRect& bounds);
};

// The first piece of a large rectangle that fits into one scratch block. Its size is the tile size for walking the
// rest, so it may be taller than the rectangle.
GRect GetChunkRect(const GRect& rect);

}  // namespace Tamarind

// Moves rectangles between planes and plain memory, changing the depth and turning rows into columns on the way.
#pragma once

#include <cstddef>
#include <cstdint>

#include "imaging/pixels/planes/pixel_plane.h"
#include "imaging/pixels/tiles/channel_buffer.h"

// Rows of samples that somebody else owns.
struct AreaView {
  VRect bounds;
  uint8_t* base = nullptr;
  ptrdiff_t row_bytes = 0;
  int depth = 8;  // 1, a set bit being black; 8; 16; or 32 for floats

  uint8_t* PixelAddress(int32_t v, int32_t h, int32_t multiplier = 1) const {
    return base + (ptrdiff_t{v} - bounds.top) * row_bytes + ((ptrdiff_t{h} - bounds.left) * depth >> 3) * multiplier;
  }
  int32_t BitOffset(int32_t h) const { return int32_t((int64_t{h} - bounds.left) * depth & 7); }
};

// How a plane lies in a view.
struct AreaLayout {
  int32_t step = 1;        // samples from one pixel to the next
  bool transpose = false;  // the view's rows are the plane's columns, also in its bounds
};

// What the part of a view beside the plane gets: a level from 0 to 255, or one of these.
using AreaEdge = int16_t;
inline constexpr AreaEdge kLeaveEdge = -2;
inline constexpr AreaEdge kRepeatEdge = -1;

// Both work chunk by chunk, each a step of the current progress scope.
//
// A view wholly beside the plane gets the plane's nearest line in its own nearest one, even when the edges are left.
// Bits can be read neither transposed nor with edges.
void ReadAreaFromPlane(const PixelPlane& plane, const AreaView& view, AreaEdge edge = kLeaveEdge,
                       const AreaLayout& layout = {}, bool updates_progress = true);
void WriteAreaToPlane(const AreaView& view, PixelPlane& plane, const AreaLayout& layout = {},
                      bool updates_progress = true);

// A copy of a rectangle of a plane, its rows without gaps; 0 beside the plane.
class CVMAccessor {
 public:
  CVMAccessor(const PixelPlane& plane, const VRect& rect);

  Tamarind::ChannelBuffer& GetBuffer() { return buffer_; }  // may be constant
  uint8_t* GetMemory();
  ptrdiff_t GetRowBytes() const { return buffer_.GetRowBytes(); }

 private:
  Tamarind::StScratchChannelBuffer buffer_;
};

// The same for changing it. Without `WriteBack`, which can fail, the plane stays as it was.
class CVMDirtyPtr : public CVMAccessor {
 public:
  CVMDirtyPtr(PixelPlane& plane, const VRect& rect) : CVMAccessor(plane, rect), plane_(plane) {}

  void WriteBack() { WritePlane(plane_, GetBuffer()); }

 private:
  PixelPlane& plane_;
};

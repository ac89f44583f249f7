// Masks of one bit a pixel, into which outlines and handles are drawn before they are shown. Rectangles and points are
// in the image's coordinates, and whatever lies outside a mask is left out.
#pragma once

#include <cstdint>
#include <span>

#include "imaging/geometry/rect_mapping.h"
#include "imaging/suites/pix_map.h"

class SpanBuffer;

// A view of bits that belong to the caller. Rows are whole 32-bit words; the highest bit of a byte is its first pixel.
class PathMask {
 public:
  PathMask() = default;
  PathMask(const VRect& bounds, const RectMapping& mapping, uint8_t* bits, int32_t client_value = 0);

  VRect GetBounds() const { return ToVRect(map_.bounds).Offsetted(origin_); }
  const PixMap& GetPixMap() const { return map_; }
  const RectMapping& GetMapping() const { return mapping_; }  // from paths to pixels
  const RectMapping& GetSubpixelMapping() const { return subpixel_mapping_; }
  int32_t GetClientValue() const { return client_value_; }

  bool GetPixel(VPoint point) const;
  void PutPixel(VPoint point, bool is_set);
  void SetRect(const VRect& rect);
  uint8_t* GetByte(VPoint point) const { return map_.Row(point.v - origin_.v) + (point.h - origin_.h) / 8; }  // inside

 private:
  bool Holds(VPoint point) const;

  VPoint origin_;
  int32_t client_value_ = 0;
  PixMap map_;
  RectMapping mapping_;
  RectMapping subpixel_mapping_;
};

// Planning a mask.
void AlignMaskBoundsToWords(VRect& bounds);
void OutsetMaskBounds(VRect& bounds);                // room for handles, then aligned
int64_t MaskBufferSize(const VRect& bounds);         // of aligned bounds
int64_t MaskBufferSizeBound(VPoint size);            // enough for any bounds of this size after `OutsetMaskBounds`
int32_t LimitBandRows(VRect& band, int32_t budget);  // cuts it to so many bytes; answers the rows that they would hold
VRect MapRectToMaskPixels(const PathMask& mask, const VRect& subpixel_rect);

void ClearPathMaskRect(PathMask& mask, VRect& rect);  // whole bytes; `rect` becomes what was cleared

// Whole words, so both masks must be aligned.
void XorPathMasks(PathMask& destination, const PathMask& source, const VRect& rect);
void OrPathMasks(PathMask& destination, const PathMask& source, const VRect& rect);
void ClearPathMaskBits(PathMask& destination, const PathMask& source, const VRect& rect);

// `position` is the bitmap's pixel under the top-left corner of `rect`. Beyond its bounds the bitmap counts as clear.
void AndPathMaskWithBitMap(PathMask& mask, const VRect& rect, const PixMap& bitmap, CPoint position);
void AndPathMaskPattern(PathMask& mask, const VRect& rect, const uint8_t pattern[8]);  // row v takes byte v & 7

// Pictures of 7 x 7 and 15 x 15 pixels around a point of a path, in 1/32 pixels. Their rows are one and two bytes, the
// highest bit unused. `shape` is cleared in the mask, then `data` is set.
void DrawSmallHandle(PathMask& mask, VPoint center, const uint8_t data[7], const uint8_t shape[7]);
void DrawLargeHandle(PathMask& mask, VPoint center, const uint8_t data[30], const uint8_t shape[30]);

void FillSpanBufferIntoMask(PathMask& mask, const VRect& rect, const SpanBuffer& buffer);  // of one sample a pixel

// Flips the highest bit, or all bits, of the colours of 32-bit pixels. The top-left corners of both rectangles meet.
void InvertPixelsUnderMask(const PathMask& mask, const VRect& rect, const PixMap& target, const CRect& target_rect,
                           bool completely);

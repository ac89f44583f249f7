/*
 * Edits one-bit masks in memory that belongs to the caller and must outlive the mask. Work on
 * rectangles runs through `ForEachByte`, which clips to the mask and tells a callback which bits
 * of a byte are meant; merging two masks goes through `CombineMasks`, which first widens the area
 * to words. Handles are set pixel by pixel. A caller plans the bounds, sizes the buffer from them
 * and then builds the mask, because merging demands word-aligned left edges.
 */
#include "imaging/geometry/paths/path_mask.h"

#include <algorithm>
#include <functional>

#include "foundation/exceptions.h"
#include "foundation/rounding.h"
#include "imaging/geometry/paths/span_buffer.h"
#include "imaging/suites/bit_rows.h"

using NanoTrellis::Require;

namespace {

constexpr int32_t kWordPixels = 32;

// Widens to multiples of `step` counted from `origin`: with step 32 and origin 0, columns 5 to 40
// become 0 to 64.
VRect AlignColumns(VRect rect, int32_t origin, int32_t step) {
  rect.left = GridFloor(rect.left, origin, step);
  rect.right = GridCeil(rect.right, origin, step);
  return rect;
}

// Calls `change(byte, first, covered)` for each byte of the mask that `rect` meets, with the byte's first pixel and
// those of its bits that lie in `rect`.
template <class Change>
void ForEachByte(const PathMask& mask, const VRect& rect, Change change) {
  const VRect area = rect.Intersection(mask.GetBounds());
  if (area.IsEmpty()) return;
  const VRect bytes = AlignColumns(area, mask.GetBounds().left, 8);
  for (int32_t v = area.top; v < area.bottom; ++v) {
    uint8_t* byte = mask.GetByte({v, bytes.left});
    for (int64_t h = bytes.left; h < area.right; h += 8) {
      // With the mask's left edge at 0, columns 3 to 10 give 0x1F for the first byte (before is 3)
      // and 0xC0 for the second (behind is 6).
      const auto before = std::max<int64_t>(area.left - h, 0), behind = std::max<int64_t>(h + 8 - area.right, 0);
      change(*byte++, VPoint{v, int32_t(h)}, uint8_t(0xFF >> before & 0xFF << behind));
    }
  }
}

template <class Operation>
void CombineMasks(PathMask& destination, const PathMask& source, const VRect& rect, Operation operation) {
  // Aligned left edges make the bytes of both masks cover the same columns and keep the widened
  // area inside the source's rows, which are padded to words. Pixels beside `rect` in the same
  // word are merged too.
  Require(destination.GetBounds().left % kWordPixels == 0 && source.GetBounds().left % kWordPixels == 0);
  const VRect common = rect.Intersection(destination.GetBounds()).Intersection(source.GetBounds());
  if (common.IsEmpty()) return;
  ForEachByte(destination, AlignColumns(common, 0, kWordPixels),
              [&](uint8_t& byte, VPoint first, uint8_t) { byte = uint8_t(operation(byte, *source.GetByte(first))); });
}

void DrawHandle(PathMask& mask, VPoint center, int32_t row_bytes, const uint8_t* data, const uint8_t* shape) {
  const int32_t size = 8 * row_bytes - 1;
  const VPoint corner = CellOf(MapSubpixel(center, mask.GetSubpixelMapping())) - VPoint{size / 2, size / 2};
  for (int32_t v = 0; v < size; ++v) {
    for (int32_t h = 0; h < size; ++h) {
      // Skips the unused bit that starts a row: in a small handle, row 2 and column 3 read bit 8 *
      // 2 + 3 + 1 = 20.
      const ptrdiff_t bit = 8 * row_bytes * v + h + 1;
      if (GetBit(shape, bit) || GetBit(data, bit)) mask.PutPixel(corner + VPoint{v, h}, GetBit(data, bit));
    }
  }
}

}  // namespace

PathMask::PathMask(const VRect& bounds, const RectMapping& mapping, uint8_t* bits, int32_t client_value)
    : origin_(bounds.TopLeft()),
      client_value_(client_value),
      mapping_(mapping),
      subpixel_mapping_(ToSubpixelMapping(mapping)) {
  const int64_t row_bytes = DivideUp<int64_t>(std::max(bounds.Width(), 0), kWordPixels) * 4;
  Require(row_bytes <= INT16_MAX);
  map_.base = bits;
  map_.row_bytes = uint16_t(row_bytes);
  map_.bounds = CRect::FromCorners({}, bounds.GetSize().ToShort());
}

bool PathMask::Holds(VPoint point) const { return origin_ <= point && point < GetBounds().BottomRight(); }

bool PathMask::GetPixel(VPoint point) const {
  // `Holds` must come first, since `GetByte` checks nothing and the remainder would be negative
  // left of the mask.
  return Holds(point) && GetBit(GetByte(point), (point.h - origin_.h) % 8);
}

void PathMask::PutPixel(VPoint point, bool is_set) {
  if (Holds(point)) PutBit(GetByte(point), (point.h - origin_.h) % 8, is_set);
}

void PathMask::SetRect(const VRect& rect) {
  ForEachByte(*this, rect, [](uint8_t& byte, VPoint, uint8_t covered) { byte |= covered; });
}

void AlignMaskBoundsToWords(VRect& bounds) { bounds = AlignColumns(bounds, 0, kWordPixels); }

void OutsetMaskBounds(VRect& bounds) {
  const VRect rows = OutsetRect(bounds, 8), columns = OutsetRect(bounds, 16);
  // Rows 10 to 20 grow to 2 to 28 and snap to 0 to 32; columns 10 to 50 grow to -6 to 66 and snap
  // to -32 to 96. A large handle reaches 7 pixels from its centre, so it fits.
  bounds = {GridFloor(rows.top, 0, 16), columns.left, GridCeil(rows.bottom, 0, 16), columns.right};
  AlignMaskBoundsToWords(bounds);
}

int64_t MaskBufferSize(const VRect& bounds) { return int64_t{bounds.Width() >> 3} * bounds.Height(); }

// 94 is 2 * 16 for the outset plus 2 * 31 for snapping to words, and 46 is 2 * 8 plus 2 * 15. A
// size of 40 by 10 gives 4 words and 48 rows, 768 bytes.
int64_t MaskBufferSizeBound(VPoint size) { return ((int64_t{size.h} + 94) >> 5) * 4 * ((int64_t{size.v} + 46) & ~15); }

int32_t LimitBandRows(VRect& band, int32_t budget) {
  Require(band.Width() >= 8);
  // At width 64 a budget of 100 holds 12 rows of 8 bytes; a band of 5 rows then stays as it is,
  // yet the answer is 12. A budget below one row empties the band.
  const int32_t rows = budget / (band.Width() / 8);
  if (rows < band.Height()) band.bottom = band.top + rows;
  return rows;
}

VRect MapRectToMaskPixels(const PathMask& mask, const VRect& subpixel_rect) {
  return ScaleRectByLevel(kSubpixelBits, mask.GetSubpixelMapping().MapRect(subpixel_rect, RectRounding::kOuter), 0);
}

void ClearPathMaskRect(PathMask& mask, VRect& rect) {
  const VRect area = rect.Intersection(mask.GetBounds());
  rect = area.IsEmpty() ? VRect{} : AlignColumns(area, mask.GetBounds().left, 8);
  ForEachByte(mask, area, [](uint8_t& byte, VPoint, uint8_t) { byte = 0; });
}

void XorPathMasks(PathMask& destination, const PathMask& source, const VRect& rect) {
  CombineMasks(destination, source, rect, std::bit_xor());
}

void OrPathMasks(PathMask& destination, const PathMask& source, const VRect& rect) {
  CombineMasks(destination, source, rect, std::bit_or());
}

void ClearPathMaskBits(PathMask& destination, const PathMask& source, const VRect& rect) {
  CombineMasks(destination, source, rect, [](uint8_t ours, uint8_t theirs) { return ours & ~theirs; });
}

void AndPathMaskWithBitMap(PathMask& mask, const VRect& rect, const PixMap& bitmap, CPoint position) {
  const VRect bounds = ToVRect(bitmap.bounds);
  ForEachByte(mask, rect, [&](uint8_t& byte, VPoint first, uint8_t covered) {
    // The byte may begin left of `rect`, so `source` can start before `position`; `covered` keeps
    // those bits as they were.
    VPoint source = first - rect.TopLeft() + VPoint{position.v, position.h};
    for (int bit = 0; bit < 8; ++bit, ++source.h) {
      const bool is_inside = bounds.TopLeft() <= source && source < bounds.BottomRight();
      if (!is_inside || !GetBit(bitmap.Row(source.v), source.h - bounds.left))
        byte &= uint8_t(~(BitMask(bit) & covered));
    }
  });
}

void AndPathMaskPattern(PathMask& mask, const VRect& rect, const uint8_t pattern[8]) {
  // Setting the uncovered bits in the operand leaves the neighbours unchanged. The row's low three
  // bits work for negative rows too: row -1 takes byte 7.
  ForEachByte(mask, rect,
              [=](uint8_t& byte, VPoint first, uint8_t covered) { byte &= uint8_t(pattern[first.v & 7] | ~covered); });
}

void DrawSmallHandle(PathMask& mask, VPoint center, const uint8_t data[7], const uint8_t shape[7]) {
  DrawHandle(mask, center, 1, data, shape);
}

void DrawLargeHandle(PathMask& mask, VPoint center, const uint8_t data[30], const uint8_t shape[30]) {
  DrawHandle(mask, center, 2, data, shape);
}

void FillSpanBufferIntoMask(PathMask& mask, const VRect& rect, const SpanBuffer& buffer) {
  const VRect band = buffer.GetBand(), area = rect.Intersection(band);
  if (area.IsEmpty()) return;
  for (int32_t v = area.top; v < area.bottom; ++v) {
    const std::span<const int32_t> spans = buffer.GetSpans(v);
    // Entries pair up as start and end, counted from the band's left edge: at left 10, entries 2
    // and 5 set columns 12 to 14.
    for (size_t i = 0; i + 1 < spans.size(); i += 2)
      mask.SetRect(area.Intersection({v, band.left + spans[i], v + 1, band.left + spans[i + 1]}));
  }
}

void InvertPixelsUnderMask(const PathMask& mask, const VRect& rect, const PixMap& target, const CRect& target_rect,
                           bool completely) {
  if (target.pixel_size != 32) return;
  const VPoint to_mask = rect.TopLeft() - ToVRect(target_rect).TopLeft();
  // `rect` gives just its corner here; the extent comes from `target_rect`, clipped to the target
  // and then to the mask.
  const VRect area = ToVRect(target_rect.Intersection(target.bounds)).Offsetted(to_mask);
  ForEachByte(mask, area, [&](uint8_t byte, VPoint first, uint8_t covered) {
    byte &= covered;
    const VPoint place = first - to_mask;
    for (int bit = 0; byte != 0; ++bit, byte <<= 1) {
      if (!GetBit(&byte, 0)) continue;
      uint8_t* pixel = target.Row(place.v) + 4 * (place.h + bit - target.bounds.left);
      // Byte 0 of the pixel stays as it is. A value of 0x20 becomes 0xA0 or 0xDF, and the same
      // call made again restores it.
      for (int colour = 1; colour < 4; ++colour) pixel[colour] ^= completely ? 0xFF : 0x80;
    }
  });
}

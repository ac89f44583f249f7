#pragma once

#include <memory>
#include <span>
#include <vector>

#include "foundation/regions/grect.h"

// A set of pixels: the part of a picture that an operation concerns. Mostly a rectangle, which costs no memory. Copies
// share their rectangles. Equal sets compare equal however they were made.
class GRegion {
 public:
  GRegion() = default;
  GRegion(const GRect& rect) : bounds_(rect.IsEmpty() ? GRect{} : rect) {}

  // The smallest rectangle around the region; all zero when it is empty.
  const GRect& GetBounds() const { return bounds_; }
  bool IsEmpty() const { return bounds_.IsEmpty(); }
  bool IsRect() const { return !rects_; }
  bool HasBounds(const GRect& rect) const { return bounds_ == rect; }  // where == compares the pixels

  // The region cut into rectangles: from the top, and from the left within equal rows. Valid as long as the region is.
  std::span<const GRect> GetRects() const;

  bool Contains(GPoint point) const { return Contains(GRect{point.x, point.y, point.x + 1, point.y + 1}); }
  bool Contains(const GRect& rect) const;
  bool Intersects(const GRegion& other) const;

  GRegion MovedBy(GPoint offset) const;

  // Enlarging multiplies every edge and rounds it; reducing keeps each pixel of `target` that any part of the region
  // falls into. A rectangle becomes `target`, at least one pixel each way. No factor above 0: the empty region.
  enum class Rounding { kDown, kNearest, kUp };
  GRegion ScaleBy(double factor, Rounding rounding, const GRect& target) const;

  GRegion MakeFrame(int32_t width) const;  // the pixels along the inside of its edges

  GRegion& operator&=(const GRegion& other) { return *this = *this & other; }
  GRegion& operator|=(const GRegion& other) { return *this = *this | other; }
  GRegion& operator^=(const GRegion& other) { return *this = *this ^ other; }
  GRegion& operator-=(const GRegion& other) { return *this = *this - other; }
  friend GRegion operator&(const GRegion& a, const GRegion& b);  // in both
  friend GRegion operator|(const GRegion& a, const GRegion& b);  // in either
  friend GRegion operator^(const GRegion& a, const GRegion& b);  // in one alone
  friend GRegion operator-(const GRegion& a, const GRegion& b);  // in a and not in b

  friend bool operator==(const GRegion& a, const GRegion& b);
  friend bool operator<(const GRegion& a, const GRegion& b);  // any order that is always the same, for keys

 private:
  friend class GRegionBuilder;

  GRect bounds_;
  // The rectangles of GetRects(), or null when the region is its bounds. Rectangles of one row of them share top and
  // bottom, never touch sideways, and differ from those of the next row if that touches: one list for each set.
  std::shared_ptr<const std::vector<GRect>> rects_;
};

// Consecutive rows of a region that hold the same pixels: the columns left <= x < right of each run.
struct GRegionBand {
  int32_t top = 0;
  int32_t bottom = 0;
  std::span<const GRect> runs;
};

// Walks a region from top to bottom; rows without pixels are left out.
//
//   for (GRegionRowIterator rows(region); rows.Next();) { … rows.Band().runs … }
class GRegionRowIterator {
 public:
  explicit GRegionRowIterator(const GRegion& region) : region_(region), rest_(region_.GetRects()) {}
  GRegionRowIterator(const GRegionRowIterator&) = delete;
  GRegionRowIterator& operator=(const GRegionRowIterator&) = delete;

  bool Next();
  const GRegionBand& Band() const { return band_; }

 private:
  GRegion region_;
  std::span<const GRect> rest_;
  GRegionBand band_;
};

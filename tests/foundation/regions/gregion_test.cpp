/*
 * Tests regions, which are sets of pixels kept as lists of rectangles. Fixed cases pin the exact
 * lists; then random operations run on a region and on a bitmap side by side, with Paint turning
 * regions into bitmaps and Rebuild turning bitmaps back into regions. The last test compares
 * scaling and framing with their definitions pixel by pixel.
 */
#include "foundation/regions/gregion.h"

#include <gtest/gtest.h>

#include <bitset>
#include <random>

#include "foundation/regions/gregion_builder.h"

void PrintTo(const GRect& rect, std::ostream* out) {
  *out << "(" << rect.left << ", " << rect.top << ", " << rect.right << ", " << rect.bottom << ")";
}

namespace {

using Rects = std::vector<GRect>;

Rects RectsOf(const GRegion& region) { return {region.GetRects().begin(), region.GetRects().end()}; }

TEST(GRegionTest, KeepsOneListForEachSet) {
  const GRegion square = GRect{0, 0, 10, 10};
  EXPECT_EQ(RectsOf(square | GRect{20, 0, 30, 10}), (Rects{{0, 0, 10, 10}, {20, 0, 30, 10}}));
  EXPECT_EQ(RectsOf(square | GRect{0, 10, 10, 20}), (Rects{{0, 0, 10, 20}}));
  EXPECT_EQ(RectsOf(square - GRect{0, 0, 5, 10}), (Rects{{5, 0, 10, 10}}));
  // A hole splits the square into bands from top to bottom: the full rows above, the pieces left
  // and right of the hole, then the full rows below.
  EXPECT_EQ(RectsOf(square - GRect{3, 3, 6, 6}), (Rects{{0, 0, 10, 3}, {0, 3, 3, 6}, {6, 3, 10, 6}, {0, 6, 10, 10}}));
  EXPECT_TRUE((square & GRect{10, 0, 20, 10}).IsEmpty());
  EXPECT_EQ((square & GRect{10, 0, 20, 10}).GetBounds(), GRect{});
  EXPECT_TRUE((square - GRect{3, 3, 6, 6}).HasBounds({0, 0, 10, 10}));
}

// The same set as a plain bitmap, which judges the regions.
constexpr int kSide = 24;
using Bitmap = std::bitset<kSide * kSide>;

Bitmap Paint(const GRegion& region) {
  Bitmap bitmap;
  for (GRegionRowIterator rows(region); rows.Next();) {
    for (int y = rows.Band().top; y < rows.Band().bottom; ++y) {
      for (const GRect& run : rows.Band().runs) {
        for (int x = run.left; x < run.right; ++x) bitmap.set(y * kSide + x);
      }
    }
  }
  return bitmap;
}

GRegion Rebuild(const Bitmap& bitmap) {
  GRegionBuilder builder;
  for (int y = 0; y < kSide; ++y) {
    // Runs of one pixel and bands of one row are fed in, so the builder has to join neighbours for
    // its result to equal a region made by operations.
    for (int x = 0; x < kSide; ++x) {
      if (bitmap[y * kSide + x]) builder.AddRun(x, x + 1);
    }
    builder.EndRows(y, y + 1);
  }
  return builder.Finish();
}

TEST(GRegionTest, AgreesWithABitmap) {
  std::mt19937 random(7);
  const auto draw = [&](int below) { return int(random() % below); };
  const auto random_rect = [&] {
    const int left = draw(kSide), top = draw(kSide);
    // The far edges reach at most kSide and may equal the near ones, so empty rectangles are drawn
    // too.
    return GRect{left, top, left + draw(kSide - left + 1), top + draw(kSide - top + 1)};
  };
  GRegion region;
  Bitmap expected;
  for (int i = 0; i < 5000; ++i) {
    GRegion other = random_rect();
    // Half the time a second rectangle is mixed in, which gives shapes with several bands or runs.
    if (draw(2)) other ^= random_rect();
    const Bitmap other_bitmap = Paint(other);
    EXPECT_EQ(region.Intersects(other), (expected & other_bitmap).any());
    switch (draw(4)) {
      case 0:
        region |= other, expected |= other_bitmap;
        break;
      case 1:
        region -= other, expected &= ~other_bitmap;
        break;
      case 2:
        region ^= other, expected ^= other_bitmap;
        break;
      case 3:
        // Taken in only about one round of twelve, since intersecting with a small shape leaves
        // little of the region for the next rounds.
        if (draw(3) == 0) region &= other, expected &= other_bitmap;
        break;
    }
    ASSERT_EQ(Paint(region), expected);
    const GRegion rebuilt = Rebuild(expected);
    // Equality is judged against a region built afresh from the pixels, so it holds only if the
    // list depends on the set and not on the operations that led to it.
    ASSERT_EQ(region, rebuilt);
    ASSERT_FALSE(region < rebuilt || rebuilt < region);
    const GRect rect = random_rect();
    // The rectangle is inside if none of its pixels are missing from the bitmap; an empty one
    // therefore counts as inside.
    ASSERT_EQ(region.Contains(rect), (Paint(rect) & ~expected).none());
    ASSERT_EQ(region.MovedBy({5, -3}).MovedBy({-5, 3}), region);
  }
}

}  // namespace

TEST(GRegion, ScalesAndFramesLikeABitmap) {
  // The shape has negative coordinates, a hole and a separate piece one pixel wide.
  const GRegion shape = (GRegion({-3, 0, 9, 8}) - GRegion({2, 3, 4, 5})) | GRegion({11, 7, 12, 12});
  const GRect all{-20, -20, 40, 40};
  const GRegion doubled = shape.ScaleBy(2, GRegion::Rounding::kDown, all), frame = shape.MakeFrame(1);
  const GRegion halved = shape.ScaleBy(0.5, GRegion::Rounding::kDown, all);
  for (int y = all.top; y < all.bottom; ++y) {
    for (int x = all.left; x < all.right; ++x) {
      const auto has = [&](int dx, int dy) { return shape.Contains(GPoint{x + dx, y + dy}); };
      // The shift rounds down below zero as well: -1 >> 1 is -1, where -1 / 2 would be 0.
      ASSERT_EQ(doubled.Contains(GPoint{x, y}), shape.Contains(GPoint{x >> 1, y >> 1}));
      // A halved pixel is set if any of the four pixels it stands for was set.
      ASSERT_EQ(halved.Contains(GPoint{x, y}), shape.Intersects(GRect{2 * x, 2 * y, 2 * x + 2, 2 * y + 2}));
      // A pixel of the shape belongs to the frame unless all four of its diagonal neighbours are
      // in the shape too.
      ASSERT_EQ(frame.Contains(GPoint{x, y}), has(0, 0) && !(has(-1, -1) && has(1, -1) && has(-1, 1) && has(1, 1)));
    }
  }
}

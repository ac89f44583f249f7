/*
 * Scales pictures into a tile by picking one source pixel for each tile pixel, without averaging.
 * The source column of each tile column and the source row of each tile row are worked out first,
 * and then the pixels are fetched and copied. A general source is asked for one row at a time,
 * while an array is walked tile by tile in its own memory. Both ways end in FillFromPart, whose
 * binary searches need positions that don't decrease.
 */
#include <algorithm>
#include <cmath>
#include <cstring>
#include <vector>

#include "framework/core/progress_scope.h"
#include "imaging/pixels/tiles/scaled_tile.h"
#include "imaging/pixels/tiles/scratch_tile.h"

namespace Tamarind {
namespace {

// Where the pixels of a tile lie in a source. They don't decrease.
struct SourcePositions {
  // Indexed by the column within the tile, counted from 0; the values are columns in the source's
  // coordinates. The rows work alike.
  std::vector<int32_t> columns;
  std::vector<int32_t> rows;

  // Needs at least one column and one row, so callers turn away empty tiles first.
  GRect GetBounds() const { return {columns.front(), rows.front(), columns.back() + 1, rows.back() + 1}; }
};

// Copies those pixels that lie in a part of the source.
void FillFromPart(const ImageTile& part, const SourcePositions& positions, ImageTile& tile) {
  // The prefetch loop asks once for each 64 bytes of a row.
  constexpr ptrdiff_t kCacheLine = 64;
  const auto find = [](const std::vector<int32_t>& all, int32_t position) {
    return std::ranges::lower_bound(all, position) - all.begin();
  };
  const GRect& bounds = part.GetBounds();
  // Finds the tile columns that this part serves. With columns 0, 2, 4, 6 and a part from 2 to 6,
  // left is 1 and width is 2.
  const ptrdiff_t left = find(positions.columns, bounds.left), width = find(positions.columns, bounds.right) - left;
  const ptrdiff_t top = find(positions.rows, bounds.top), bottom = find(positions.rows, bounds.bottom);
  const int32_t* const columns = positions.columns.data() + left;
  const int32_t* const rows = positions.rows.data();
  // Starts at the alpha channel, so the mask and the colours share one loop.
  for (int channel = kAlphaChannel; channel < tile.GetChannelCount(); ++channel) {
    if (!tile.GetPlane(channel) || !part.GetPlane(channel)) continue;
    const auto row_at = [&](ptrdiff_t y) {
      return part.GetPlane(channel) + (rows[y] - bounds.top) * part.GetRowBytes();
    };
    // Few pixels of a large picture lie far apart: the memory is asked for all of them at once, not one by one.
    for (ptrdiff_t y = top; y < bottom; ++y)
      for (ptrdiff_t x = 0; x < bounds.Width(); x += kCacheLine) __builtin_prefetch(row_at(y) + x);
    for (ptrdiff_t y = top; y < bottom; ++y) {
      uint8_t* const target = tile.GetPlane(channel) + y * tile.GetRowBytes() + left;
      // Enlarging shows a source row several times, and the finished row above is then copied. The
      // test against top also keeps y - 1 from falling before the first row.
      if (y > top && rows[y] == rows[y - 1]) {
        std::memcpy(target, target - tile.GetRowBytes(), size_t(width));
      } else {
        // Shifted back by the part's left edge, so that source columns can be used as indexes
        // directly.
        const uint8_t* const pixels = row_at(y) - bounds.left;
        for (ptrdiff_t x = 0; x < width; ++x) target[x] = pixels[columns[x]];
      }
    }
  }
}

void FillFromPositions(ImageTile& tile, const SourcePositions& positions, const ImageTileSource& source,
                       LProgressScope* progress) {
  const GRect bounds = positions.GetBounds();
  StScratchImageTile line({bounds.left, 0, bounds.right, 1}, tile.GetColorSpace(), tile.HasMask());
  const std::vector<int32_t>& rows = positions.rows;
  // Jumps to the next different row, as FillFromPart fills the repeats at once. Rows 5, 5, 5, 6
  // ask the source twice and report 0.25 and then 1.
  for (auto row = rows.begin(); row != rows.end(); row = std::upper_bound(row, rows.end(), *row)) {
    line.SetOrigin({bounds.left, *row});
    source.FillTile(line);
    FillFromPart(line, positions, tile);
    if (progress) progress->SetProgress(double(row - rows.begin() + 1) / double(rows.size()));
  }
}

// The pixels from `start` on that `count` pixels show when the first and last of both match.
std::vector<int32_t> AlignedPositions(int32_t count, int32_t start, int32_t source_count) {
  // Five pixels over a source of three give a step of 0.5 and, rounded, the positions 0, 1, 1, 2,
  // 2. A single pixel shows the first one, which also avoids dividing by zero.
  const double step = count > 1 ? (source_count - 1.0) / (count - 1.0) : 0;
  std::vector<int32_t> positions(static_cast<size_t>(count));
  for (int32_t i = 0; i < count; ++i) positions[size_t(i)] = start + int32_t(i * step + 0.5);
  return positions;
}

SourcePositions ScaledPositions(const GRect& rect, double scale_x, double scale_y) {
  const auto scale = [](int32_t start, int32_t end, double factor) {
    std::vector<int32_t> positions;
    // Rounds down rather than towards zero, so that pixels left of the origin are spaced like the
    // others: at factor 2, -1 gives -1 while 0 and 1 give 0. The factor must be above 0, or the
    // positions would decrease.
    for (int32_t i = start; i < end; ++i) positions.push_back(int32_t(std::floor(i / factor)));
    return positions;
  };
  return {scale(rect.left, rect.right, scale_x), scale(rect.top, rect.bottom, scale_y)};
}

}  // namespace

void FillScaledFromRect(ImageTile& tile, const GRect& source_rect, const ImageTileSource& source,
                        LProgressScope* progress) {
  if (tile.IsEmpty()) return;
  if (source_rect.IsEmpty() || source.GetBounds().IsEmpty()) return tile.Clear();
  if (tile.GetWidth() == source_rect.Width() && tile.GetHeight() == source_rect.Height()) {
    // Equal sizes need no scaling. The copy is a second view of the tile's memory, placed where
    // the source pixels lie, so the tile itself keeps its origin.
    ImageTile moved = tile;
    moved.SetOrigin(source_rect.Origin());
    return source.FillTile(moved);
  }
  FillFromPositions(tile,
                    {AlignedPositions(tile.GetWidth(), source_rect.left, source_rect.Width()),
                     AlignedPositions(tile.GetHeight(), source_rect.top, source_rect.Height())},
                    source, progress);
}

void FillScaled(ImageTile& tile, double scale_x, double scale_y, const ImageTileSource& source,
                LProgressScope* progress) {
  // With an empty source the tile keeps its contents, whereas FillScaledFromRect clears it.
  if (tile.IsEmpty() || source.GetBounds().IsEmpty()) return;
  if (scale_x == 1 && scale_y == 1) return source.FillTile(tile);
  FillFromPositions(tile, ScaledPositions(tile.GetBounds(), scale_x, scale_y), source, progress);
}

void FillScaled(ImageTile& tile, double scale, const ImageTileArray& source) {
  if (tile.IsEmpty()) return;
  const SourcePositions positions = ScaledPositions(tile.GetBounds(), scale, scale);
  // Parts can come in any order, as each fills just the tile pixels it serves. Those that no part
  // covers keep what they held.
  source.ProcessTilesConst(positions.GetBounds(), [&](const ImageTile& part) {
    FillFromPart(part, positions, tile);
    return true;
  });
}

}  // namespace Tamarind

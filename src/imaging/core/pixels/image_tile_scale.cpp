/*
 * Fills tiles with enlarged or reduced pictures by showing one source pixel for each tile pixel.
 * The entry points turn their scaling rule into lists of source columns and rows;
 * FillFromPositions then draws the needed source rows one at a time and picks from them. Scalings
 * that change no size go straight to the source.
 */
#include <cmath>
#include <cstring>
#include <vector>

#include "framework/core/progress_scope.h"
#include "imaging/core/pixels/scratch_tile.h"

namespace Tamarind {
namespace {

// Fills a tile from the source's pixels in `columns` and `rows`, which don't decrease.
void FillFromPositions(ImageTile& tile, const std::vector<int32_t>& columns, const std::vector<int32_t>& rows,
                       const ImageTileSource& source, LProgressScope* progress) {
  const int32_t first = columns.front();
  // Holds one source row, just wide enough: as positions don't decrease, the first and last bound
  // the others. Both lists must have entries, which the callers ensure by returning early for
  // empty tiles.
  StScratchImageTile line({first, 0, columns.back() + 1, 1}, tile.GetColorSpace(), tile.HasMask());
  for (size_t j = 0; j < rows.size(); ++j) {
    const bool repeats = j > 0 && rows[j] == rows[j - 1];
    if (!repeats) {
      line.SetOrigin({first, rows[j]});
      source.FillTile(line);
    }
    for (int channel = kAlphaChannel; channel < tile.GetChannelCount(); ++channel) {
      if (!tile.GetPlane(channel)) continue;
      uint8_t* target = tile.GetPlane(channel) + ptrdiff_t(j) * tile.GetRowBytes();
      // For rows 5, 5, 6 the source is asked twice; the second tile row is a copy of the first.
      if (repeats) {
        std::memcpy(target, target - tile.GetRowBytes(), columns.size());
      } else {
        const uint8_t* pixels = line.GetPlane(channel) - first;
        for (size_t i = 0; i < columns.size(); ++i) target[i] = pixels[columns[i]];
      }
    }
    if (progress) progress->SetProgress(double(j + 1) / double(rows.size()));
  }
}

// The pixels from `start` on that `count` pixels show when the first and last of both match.
std::vector<int32_t> AlignedPositions(int32_t count, int32_t start, int32_t source_count) {
  // Four pixels over eight from 10 on have the step 7 / 3 and show 10, 12, 15 and 17. A single
  // pixel shows the first.
  const double step = count > 1 ? (source_count - 1.0) / (count - 1.0) : 0;
  std::vector<int32_t> positions(static_cast<size_t>(count));
  for (int32_t i = 0; i < count; ++i) positions[size_t(i)] = start + int32_t(i * step + 0.5);
  return positions;
}

std::vector<int32_t> ScaledPositions(int32_t start, int32_t end, double scale) {
  std::vector<int32_t> positions;
  // Rounding down, not towards zero, keeps the steps even below zero: at scale 2, pixels -2 to 1
  // show -1, -1, 0, 0.
  for (int32_t i = start; i < end; ++i) positions.push_back(int32_t(std::floor(i / scale)));
  return positions;
}

}  // namespace

void FillScaledFromRect(ImageTile& tile, const GRect& source_rect, const ImageTileSource& source,
                        LProgressScope* progress) {
  if (tile.IsEmpty()) return;
  if (source_rect.IsEmpty() || source.GetBounds().IsEmpty()) return tile.Clear();
  if (tile.GetWidth() == source_rect.Width() && tile.GetHeight() == source_rect.Height()) {
    // A second view of the same memory at the source's place, so the pixels land in `tile` itself.
    ImageTile moved = tile;
    moved.SetOrigin(source_rect.Origin());
    return source.FillTile(moved);
  }
  FillFromPositions(tile, AlignedPositions(tile.GetWidth(), source_rect.left, source_rect.Width()),
                    AlignedPositions(tile.GetHeight(), source_rect.top, source_rect.Height()), source, progress);
}

void FillScaled(ImageTile& tile, double scale_x, double scale_y, const ImageTileSource& source,
                LProgressScope* progress) {
  if (tile.IsEmpty() || source.GetBounds().IsEmpty()) return;
  if (scale_x == 1 && scale_y == 1) return source.FillTile(tile);
  const GRect& bounds = tile.GetBounds();
  FillFromPositions(tile, ScaledPositions(bounds.left, bounds.right, scale_x),
                    ScaledPositions(bounds.top, bounds.bottom, scale_y), source, progress);
}

}  // namespace Tamarind

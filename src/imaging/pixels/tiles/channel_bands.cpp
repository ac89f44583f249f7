/*
 * Moves whole planes between a channel and plain memory in bands of one tile's height, reporting
 * progress as it goes. Making a channel computes the bands of a group in parallel into one buffer,
 * then writes the group to the channel in one call before the buffer is used again. Reading goes
 * band by band into a buffer for the whole rectangle. In both, rows follow each other without
 * gaps.
 */
#include "imaging/pixels/tiles/channel_bands.h"

#include <algorithm>
#include <memory>

#include "foundation/parallel.h"
#include "framework/core/progress_scope.h"

namespace Tamarind {

Channel MakeChannelInBands(const GRect& bounds, const BandProcedure& compute, LProgressScope* progress) {
  Channel channel(bounds);
  if (bounds.IsEmpty()) return channel;
  // So many bands are in memory at a time; between two groups the user can cancel.
  constexpr int64_t kGroupRows = 16 * Channel::kTileSize;
  const int64_t group_rows = std::min<int64_t>(kGroupRows, bounds.Height());
  const size_t width = size_t(bounds.Width());
  // The memory isn't cleared, so `compute` has to set every pixel of its band. It runs for several
  // bands at once, each with its own part of the buffer.
  const auto pixels = std::make_unique_for_overwrite<uint8_t[]>(size_t(group_rows) * width);

  for (int64_t top = bounds.top; top < bounds.bottom; top += group_rows) {
    // For 5000 rows the groups have 2048, 2048 and 904. The last makes 8 bands, the eighth of 8
    // rows. Bands start on the channel's tile rows, so WritePixels() gets whole tiles and can
    // notice those of one value.
    const GRect group{bounds.left, int32_t(top), bounds.right,
                      int32_t(std::min<int64_t>(top + group_rows, bounds.bottom))};
    const int64_t bands = (int64_t{group.Height()} + Channel::kTileSize - 1) / Channel::kTileSize;
    ParallelFor(bands, [&](int64_t i) {
      GRect band = group;
      band.top += int32_t(i) * Channel::kTileSize;
      band.bottom = std::min(group.bottom, band.top + Channel::kTileSize);
      compute(band, pixels.get() + size_t(band.top - group.top) * width);
    });
    channel.WritePixels(group, pixels.get(), ptrdiff_t(width));
    if (progress) progress->SetProgress(double(group.bottom - bounds.top) / bounds.Height());
  }
  return channel;
}

std::unique_ptr<uint8_t[]> ReadChannelInBands(const Channel& channel, const GRect& rect, EdgeMode edge,
                                              LProgressScope& progress) {
  auto pixels = std::make_unique_for_overwrite<uint8_t[]>(size_t(rect.Area()));
  for (GRect band = rect; band.top < rect.bottom; band.top = band.bottom) {
    // Taking the smaller of the rows left and a tile's height never forms a coordinate beyond the
    // bottom.
    band.bottom = band.top + std::min(rect.bottom - band.top, Channel::kTileSize);
    channel.ReadPixels(band, pixels.get() + ptrdiff_t{band.top - rect.top} * rect.Width(), rect.Width(), 1, edge);
    progress.SetProgress(double(band.bottom - rect.top) / rect.Height());
  }
  return pixels;
}

}  // namespace Tamarind

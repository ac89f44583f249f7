/*
 * The channel is read in strips, tallied and marked line by line, and written back, once for
 * columns and once for rows. Both passes add to one tally, from which MeasureEdgeLevel takes the
 * mean.
 */
#include "imaging/effects/edge_level.h"

#include <vector>

#include "foundation/regions/grect_tile_iterator.h"

using Tamarind::Channel;

namespace {

constexpr uint8_t kInside = 128;

struct EdgeTally {
  int64_t count = 0;
  int64_t sum = 0;
};

// Levels 200, 40, 10, 130 become 200, 168, 138, 130, adding 2 to the count and 50 to the sum.
// Since `follows_inside` keeps the level from before marking, the raised 40 doesn't make 10 count
// twice. Only levels below 128 are raised, so a byte can't overflow.
void CountAndMarkLine(uint8_t* pixel, int32_t length, ptrdiff_t step, EdgeTally& tally) {
  bool follows_inside = false;  // as the line was before it was marked
  for (ptrdiff_t i = 0; i < length; ++i) {
    uint8_t& level = pixel[i * step];
    const int neighbours = int{follows_inside} + int{i + 1 < length && pixel[(i + 1) * step] >= kInside};
    follows_inside = level >= kInside;
    if (follows_inside || neighbours == 0) continue;
    tally.count += neighbours;
    tally.sum += neighbours * level;
    level += kInside;
  }
}

void CountAndMark(Channel& channel, const GRect& area, bool along_rows, EdgeTally& tally) {
  // Strips run the full length of the lines, so no neighbour along a line is cut off.
  GRectTileIterator strip(area, along_rows ? area.Width() : Channel::kTileSize,
                          along_rows ? Channel::kTileSize : area.Height());
  std::vector<uint8_t> pixels(static_cast<size_t>((*strip).Area()));
  for (; strip.More(); strip.Next()) {
    const int32_t width = (*strip).Width(), height = (*strip).Height();
    channel.ReadPixels(*strip, pixels.data(), width);
    if (along_rows) {
      for (ptrdiff_t y = 0; y < height; ++y) CountAndMarkLine(pixels.data() + y * width, width, 1, tally);
    } else {
      for (ptrdiff_t x = 0; x < width; ++x) CountAndMarkLine(pixels.data() + x, height, width, tally);
    }
    channel.WritePixels(*strip, pixels.data(), width);
  }
}

}  // namespace

int32_t MeasureEdgeLevel(Channel& channel, const GRect& rect) {
  EdgeTally tally;
  if (const GRect area = rect.Intersection(channel.GetBounds()); !area.IsEmpty()) {
    for (const bool along_rows : {false, true}) CountAndMark(channel, area, along_rows, tally);
  }
  // Adding half the count rounds to the nearest level: 51 over 2 gives 26.
  return tally.count == 0 ? kInside / 2 : static_cast<int32_t>((tally.sum + tally.count / 2) / tally.count);
}

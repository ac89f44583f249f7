#include "imaging/core/scaling/color_spread.h"

#include <algorithm>
#include <vector>

#include "foundation/parallel.h"

using Tamarind::Channel;
using Tamarind::ImageTileArray;
using Tamarind::kAlphaChannel;

namespace {

std::vector<uint8_t> Read(const Channel& channel) {
  const GRect& bounds = channel.GetBounds();
  std::vector<uint8_t> pixels(size_t(bounds.Area()));
  channel.ReadPixels(bounds, pixels.data(), bounds.Width());
  return pixels;
}

// A line of pixels in one of the four directions.
struct Line {
  ptrdiff_t first;
  ptrdiff_t step;
  int32_t count;

  Line Reversed() const { return {first + (count - 1) * step, -step, count}; }
};

// Carries colours along a line. Opaque pixels have the strength 255; a colour loses 1 with each pixel it is carried,
// and gives way to a stronger one. Pixels before the first opaque one keep theirs until a sweep comes from the other
// side.
void Sweep(const Line& line, uint8_t* strengths, const std::vector<uint8_t*>& planes) {
  ptrdiff_t source = line.first;
  uint8_t strength = strengths[source];
  for (int32_t i = 1; i < line.count; ++i) {
    const ptrdiff_t here = line.first + i * line.step;
    if (strength > 1) --strength;
    if (strength == 0 || strengths[here] > strength) {
      source = here;
      strength = strengths[here];
    } else {
      for (uint8_t* plane : planes) plane[here] = plane[source];
      strengths[here] = strength;
    }
  }
}

}  // namespace

void SpreadColors(ImageTileArray& image) {
  const GRect bounds = image.GetBounds();
  if (bounds.IsEmpty() || image.IsOpaque() || image.IsTransparent(bounds)) return;
  std::vector<uint8_t> strengths = Read(image.GetChannel(kAlphaChannel));
  for (uint8_t& strength : strengths) strength = strength != 0 ? 255 : 0;
  std::vector<std::vector<uint8_t>> colors;
  std::vector<uint8_t*> planes;
  for (int i = 0; i < image.GetColorChannelCount(); ++i) colors.push_back(Read(image.GetChannel(i)));
  for (auto& color : colors) planes.push_back(color.data());

  // All rows both ways, then all columns.
  const int32_t width = bounds.Width(), height = bounds.Height();
  const auto sweep_both_ways = [&](const Line& line) {
    Sweep(line, strengths.data(), planes);
    Sweep(line.Reversed(), strengths.data(), planes);
  };
  ParallelFor(height, [&](int64_t y) { sweep_both_ways({y * width, 1, width}); });
  ParallelFor(width, [&](int64_t x) { sweep_both_ways({x, width, height}); });
  for (int i = 0; i < image.GetColorChannelCount(); ++i) {
    image.GetChannel(i).WritePixels(bounds, planes[size_t(i)], width);
  }
}

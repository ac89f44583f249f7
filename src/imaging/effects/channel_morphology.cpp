#include "imaging/effects/channel_morphology.h"

#include <algorithm>
#include <functional>
#include <vector>

#include "foundation/regions/grect_tile_iterator.h"
#include "framework/core/progress_scope.h"
#include "imaging/effects/window_extreme.h"

using Tamarind::Channel;

namespace {

GRect Grow(const GRect& rect, int32_t margin) {
  return {rect.left - margin, rect.top - margin, rect.right + margin, rect.bottom + margin};
}

}  // namespace

void SpreadChannel(Channel& channel, int32_t radius, LProgressScope* progress) {
  if (radius < 1) return;
  const GRect content = channel.GetNonZeroBounds();
  // A square larger than the channel does no more than one of its size.
  const GRect& bounds = channel.GetBounds();
  radius = std::min(radius, std::max(bounds.Width(), bounds.Height()));

  Channel result(content.IsEmpty() ? GRect{} : Grow(content, radius).Intersection(bounds));
  const GRect area = result.GetBounds();
  constexpr int32_t kBandRows = 4 * Channel::kTileSize;
  std::vector<uint8_t> pixels;
  for (GRectTileIterator band(area, std::max(1, area.Width()), kBandRows); band.More(); band.Next()) {
    const GRect around = Grow(*band, radius);
    pixels.resize(static_cast<size_t>(around.Area()));
    channel.ReadPixels(around, pixels.data(), around.Width(), 1, Tamarind::EdgeMode::kDefault, 0);
    TakeWindowExtreme(std::span(pixels), 1, 2 * ptrdiff_t{radius} + 1, std::less());
    TakeWindowExtreme(std::span(pixels), around.Width(), 2 * ptrdiff_t{radius} + 1, std::less());
    result.WritePixels(*band, pixels.data(), around.Width());
    if (progress != nullptr) progress->SetProgress(double((*band).bottom - area.top) / area.Height());
  }
  channel = result;
}

#include "imaging/effects/channel_morphology.h"

#include <algorithm>
#include <vector>

#include "foundation/regions/grect_tile_iterator.h"
#include "framework/core/progress_scope.h"

using Tamarind::Channel;

namespace {

// Each sample becomes the maximum of `window` samples from itself on, `step` apart. The window doubles with every pass.
// The last (window - 1) * step samples have no full window and are left undefined.
void TakeWindowMaximum(std::vector<uint8_t>& samples, ptrdiff_t step, ptrdiff_t window) {
  auto count = static_cast<ptrdiff_t>(samples.size());
  uint8_t* const data = samples.data();
  for (ptrdiff_t reached = 1; reached < window;) {
    const ptrdiff_t more = std::min(reached, window - reached);
    const ptrdiff_t ahead = more * step;
    count -= ahead;
#pragma GCC ivdep  // reads ahead of what it writes
    for (ptrdiff_t i = 0; i < count; ++i) data[i] = std::max(data[i], data[i + ahead]);
    reached += more;
  }
}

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
    TakeWindowMaximum(pixels, 1, 2 * ptrdiff_t{radius} + 1);
    TakeWindowMaximum(pixels, around.Width(), 2 * ptrdiff_t{radius} + 1);
    result.WritePixels(*band, pixels.data(), around.Width());
    if (progress != nullptr) progress->SetProgress(double((*band).bottom - area.top) / area.Height());
  }
  channel = result;
}

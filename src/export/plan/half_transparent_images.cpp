#include "export/plan/half_transparent_images.h"

#include <algorithm>
#include <span>
#include <vector>

#include "imaging/core/image/image.h"
#include "optimise/targets/target_manager.h"
#include "target_settings/settings_comparison.h"
#include "webdoc/image_doc_data.h"

using Tamarind::Channel;

namespace {

// Images overlap to the right and downwards, by less than a pixel of theirs. One without neighbours there has no need
// to, so that all of it counts.
std::vector<GRect> ListOverlaps(const GRect& cell, const GRect& page) {
  std::vector<GRect> overlaps;
  if (cell.right < page.right) overlaps.push_back({cell.right - 1, cell.top, cell.right, cell.bottom});
  if (cell.bottom < page.bottom) overlaps.push_back({cell.left, cell.bottom - 1, cell.right, cell.bottom});
  return overlaps.empty() ? std::vector{cell} : overlaps;
}

// How many more pixels are half-transparent than opaque. The first would add up to a line where images overlap, and the
// ground shines through between the others where they don't.
int64_t WeighHalfTransparentPixels(const Channel& opacity, const std::vector<GRect>& overlaps) {
  int64_t surplus = 0;
  for (const GRect& overlap : overlaps)
    opacity.VisitTiles(overlap, [&](const GRect& piece, const uint8_t* pixels, ptrdiff_t row_bytes) {
      for (int32_t y = 0; y < piece.Height(); ++y)
        for (const uint8_t value : std::span(pixels + y * row_bytes, size_t(piece.Width())))
          surplus += value == 255 ? -1 : value != 0;
      return true;
    });
  return surplus;
}

}  // namespace

bool HalfTransparentImages::Contain(const OutputFileKey& key) {
  const SliceGroupID group = key.slice.GetGroupID();
  const TargetSettings settings = ReduceToFormat(document_.GetTargetSettings(group));
  if (!settings.transparency || IsIndexed(settings)) return false;
  const GRect& bounds = key.slice.GetBounds();
  const std::vector<GRect> overlaps = ListOverlaps(bounds, document_.GetImage().GetBounds());
  return std::ranges::any_of(
      manager_.ListFrames(document_.GetOptimizationSettings(), {group, bounds, key.frame_set}),
      [&](const TargetFrame& frame) { return WeighHalfTransparentPixels(GetOpacity(frame), overlaps) > 0; });
}

const Channel& HalfTransparentImages::GetOpacity(const TargetFrame& frame) {
  const auto known = opacities_.find(frame);
  if (known != opacities_.end()) return known->second;
  const Tamarind::ImageTileArray pixels =
      manager_.MakeMattedSource(document_.GetOptimizationSettings(), frame, nullptr);
  return opacities_.emplace(frame, pixels.HasAlpha() ? pixels.GetChannel(Tamarind::kAlphaChannel) : Channel())
      .first->second;
}

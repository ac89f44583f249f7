/*
 * Tells which frame sets and which area a request depends on, and gives requests an order in which
 * equal ones count as the same key.
 */
#include "optimise/targets/target_request.h"

#include <algorithm>
#include <tuple>

#include "target_settings/settings_comparison.h"

SourceDependence TargetRequest::GetDependence() const {
  std::vector<FrameSetID> frame_sets = palette_sets;
  frame_sets.push_back(frame_set);
  // Error diffusion runs through whole rectangles, and so through the slices of others inside the region.
  return {std::move(frame_sets), IsIndexed(settings) ? GRegion(region.GetBounds()) : region,
          std::ranges::any_of(settings.zones.zones, &ZonedInfo::HasEmphasis)};
}

bool operator<(const TargetRequest& a, const TargetRequest& b) {
  const auto order = [](const TargetRequest& request) {
    return std::tie(request.frame_set, request.frame, request.browser_dither, request.region, request.settings,
                    request.disposals, request.trail, request.palette_sets);
  };
  // The cells come last and are compared by content. Requests that share one list are settled by
  // the pointers alone, while equal lists at different addresses still count as equal, as do a
  // null pointer and an empty list.
  if (const auto comparison = order(a) <=> order(b); comparison != 0) return comparison < 0;
  const auto corners = [](const GRect& rect) { return std::tuple(rect.top, rect.left, rect.bottom, rect.right); };
  return a.cells != b.cells && std::ranges::lexicographical_compare(a.GetCells(), b.GetCells(), {}, corners, corners);
}

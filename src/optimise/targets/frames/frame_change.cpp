#include "optimise/targets/frames/frame_change.h"

#include <algorithm>

#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"

GRect FrameChange::GetChangedFrameArea(FrameSetID frame_set, int32_t frame) const {
  return Tamarind::GetAnimation(image_).GetChangedFrameArea(frame, frame_set_, rect_, frame_set);
}

const GRegion& FrameChange::GetChangedFrameSetRegion(FrameSetID frame_set) {
  if (const auto known = regions_.find(frame_set); known != regions_.end()) return known->second;
  const Tamarind::Animation& animation = Tamarind::GetAnimation(image_);
  if (!animation.HasFrameSet(frame_set)) return regions_[frame_set] = image_.GetBounds();
  GRegion region;
  for (int32_t frame = 0; frame < animation.GetFrameCount(frame_set); ++frame)
    region |= GetChangedFrameArea(frame_set, frame);
  return regions_[frame_set] = region;
}

bool FrameChange::Touches(const SourceDependence& source) {
  const auto is_touched = [&](FrameSetID set) { return GetChangedFrameSetRegion(set).Intersects(source.region); };
  return source.has_emphasis || std::ranges::any_of(source.frame_sets, is_touched);
}

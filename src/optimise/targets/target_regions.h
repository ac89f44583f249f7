#pragma once

#include <cstdint>
#include <map>
#include <span>

#include "foundation/regions/gregion.h"
#include "imaging/core/image_ids.h"
#include "target_settings/slice_id.h"

class CImageDocData;

// One optimised picture: what a frame shows in the slices of a group. The frame set is never kCurrentFrameSet.
struct TargetFrame {
  SliceGroupID group;
  FrameSetID frame_set = kDocumentFrameSet;
  int32_t frame = 0;

  friend auto operator<=>(const TargetFrame&, const TargetFrame&) = default;
};

// Stands for the frame that is current in its set.
inline constexpr int32_t kCurrentFrame = -1;

// What one image file shows: a slice of a group, or one of its pieces.
struct TargetSlice {
  SliceGroupID group;
  GRect bounds;
  FrameSetID frame_set = kDocumentFrameSet;
  int32_t frame = kCurrentFrame;  // for formats that hold only one
};

// A moment of the page: the frame of a rollover state in the slices that take part in it, and in the others the frame
// of a second set, such as that of a selected state.
struct TargetView {
  FrameSetID state = kDocumentFrameSet;
  int32_t state_frame = 0;
  FrameSetID frame_set = kDocumentFrameSet;
  int32_t frame = kCurrentFrame;
};

// Which picture is seen where.
using TargetRegions = std::map<TargetFrame, GRegion>;
TargetRegions CollectTargetRegions(const CImageDocData& document, const TargetView& view);

// Whether a slice looks different in the rollover state that has this frame set.
bool SliceTakesPartInState(SliceID slice, FrameSetID frame_set, const CImageDocData& document);

// The pixels that the slices of each group show.
std::map<SliceGroupID, GRegion> CollectGroupRegions(const CImageDocData& document);

// The same pixels, quickly also for thousands of rectangles.
GRegion UniteRects(std::span<const GRect> rects);

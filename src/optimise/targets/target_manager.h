#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <span>
#include <vector>

#include "formats/format_helper.h"
#include "foundation/purgeable.h"
#include "foundation/regions/grect.h"
#include "imaging/core/image_ids.h"
#include "imaging/core/pixels/image_tile_array.h"
#include "optimise/targets/indexed_target_maker.h"
#include "optimise/targets/source_buffer_cache.h"
#include "optimise/targets/target_file.h"
#include "optimise/targets/zone_channel.h"
#include "target_settings/color_table.h"
#include "target_settings/optimization_settings.h"
#include "target_settings/slice_id.h"

class CImageDocData;
class LProgressScope;

// One optimised picture: what a frame shows in the slices of a group. The frame set is never kCurrentFrameSet.
struct TargetFrame {
  SliceGroupID group;
  FrameSetID frame_set = kDocumentFrameSet;
  int32_t frame = 0;

  friend auto operator<=>(const TargetFrame&, const TargetFrame&) = default;
};

// What one image file shows: a slice of a group, or one of its pieces.
struct TargetSlice {
  SliceGroupID group;
  GRect bounds;
  FrameSetID frame_set = kDocumentFrameSet;
};

// Answers every request for optimised pictures of a document: their pixels, palettes and file sizes. What it worked out
// it keeps, so that the same request is answered at once until the document changes.
//
// A save has a manager of its own; the dialog keeps one and tells it of changes. Calls belong to the thread that owns
// the document. They spread their work over the cores; a cancel comes through their progress.
class CTargetManager : public CTossable {
 public:
  explicit CTargetManager(CImageDocData& document);  // which must outlive the manager

  // Frames. Frame sets match when they show the same pixels in the rectangle for the same time.
  bool FrameSetsMatch(FrameSetID a, FrameSetID b, const GRect& rect);
  // All frames of the set, or 1 when none of them differs in the slices of the group.
  int32_t CountDistinctFrames(FrameSetID frame_set, SliceGroupID group);

  // The frames that go into the file of a slice: all of them when the format can hold an animation, else the document's
  // current one.
  std::vector<TargetFrame> ListFrames(const COptimizationSettings& settings, const TargetSlice& slice);

  // Works out many pictures side by side, which the next calls then find ready. Nobody has to call it.
  void Prepare(const COptimizationSettings& settings, std::span<const TargetFrame> frames, LProgressScope* progress);

  // For GIF (also with loss), PNG-8 and WBMP: the picture as entries of its final palette, in image coordinates and
  // over the bounds of the group.
  Tamarind::Channel MakeColorIndexChannel(const COptimizationSettings& settings, const TargetFrame& frame,
                                          LProgressScope* progress);

  // The file of a slice as the settings want it, with the texts of `metadata` and the records of `resources`.
  TargetFile MakeTargetFile(const COptimizationSettings& settings, const TargetSlice& slice,
                            const FormatMetadata& metadata, const ImageResources& resources, LProgressScope* progress);

  // The palettes of a group, the same for all its frames; empty for formats without one. The final one stands in files,
  // the generated one is what it was before the user's edits.
  ColorTable GetFinalColorTable(const TargetSettings& settings, FrameSetID frame_set, SliceGroupID group);
  ColorTable GetGeneratedColorTable(const TargetSettings& settings, FrameSetID frame_set, SliceGroupID group);

  // To be called after every change of the document's pixels, slices or profile.
  void ClearCaches();
  void Toss() override { ClearCaches(); }

 private:
  GRegion GetRegion(SliceGroupID group);  // empty when there is no such group
  TargetRequest MakeRequest(const TargetSettings& settings, const TargetFrame& frame);
  Tamarind::ImageTileArray MakeMattedSource(const TargetSettings& settings, const TargetFrame& frame,
                                            const GRegion& region, LProgressScope* progress);
  std::unique_ptr<CFileFormat> MakeFormat(const TargetSettings& settings, const TargetSlice& slice,
                                          const FormatMetadata& metadata, const ImageResources& resources,
                                          const ColorTable& colors);

  CImageDocData& document_;
  std::map<SliceGroupID, GRegion> regions_;  // none until somebody asks
  CSrcBufferCache source_;
  ZoneChannelCache zones_;
  IndexedTargetMaker indexed_;
};

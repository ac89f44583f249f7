#pragma once

#include <cstdint>
#include <tuple>
#include <utility>

#include "foundation/regions/gregion.h"
#include "imaging/core/image_ids.h"
#include "imaging/pixels/tiles/image_tile_array.h"
#include "optimise/keyed_cache.h"
#include "optimise/targets/frames/frame_change.h"
#include "platform/colors/color_engine.h"

class CImageDocData;
class LProgressScope;
class TargetSettings;

namespace Tamarind {
class Animation;
}

// The pixels that a document's targets are made from: its frames, flattened, in RGB, and in sRGB when the user wants
// that. Also knows which frames and frame sets show the same, so that the same picture is optimised once.
class CSrcBufferCache {
 public:
  explicit CSrcBufferCache(CImageDocData& document);

  // Several threads may ask for what was asked for before.
  Tamarind::ImageTileArray GetFrame(FrameSetID frame_set, int32_t frame, LProgressScope* progress = nullptr);

  // The pixels of a region of it as a full-colour format encodes them.
  Tamarind::ImageTileArray GetMattedFrame(FrameSetID frame_set, int32_t frame, const GRegion& region,
                                          const TargetSettings& settings, LProgressScope* progress);

  // These compare frames. `progress` stays where it is, but lets the user cancel.
  // All frames of the set, or 1 when none of them differs in the region.
  int32_t CountDistinctFrames(FrameSetID frame_set, const GRegion& region, LProgressScope* progress = nullptr);
  // Whether both show the same in the region, for the same time.
  bool FrameSetsMatch(FrameSetID a, FrameSetID b, const GRegion& region, LProgressScope* progress = nullptr);

  // The same from the answers given before; what was never compared differs. Stale answers lead to stale pictures.
  int32_t PeekDistinctFrames(FrameSetID frame_set, const GRegion& region, Age age) const;
  bool PeekFrameSetsMatch(FrameSetID a, FrameSetID b, const GRegion& region, Age age) const;

  void InvalidateFrameArea(FrameChange& change);
  void InvalidateTiming() { matches_.MakeStale(); }
  void Clear();  // after any other change of the document, or of the wish for sRGB
  void Trim();

 private:
  using Frame = std::pair<FrameSetID, int32_t>;

  bool TimingMatches(FrameSetID a, FrameSetID b) const;
  bool FramesMatch(Frame a, Frame b, const GRegion& region, LProgressScope* progress);

  const CImageDocData& document_;
  Tamarind::Animation& animation_;
  platform::SRGBTransform to_srgb_;
  KeyedCache<Frame, Tamarind::ImageTileArray> converted_;
  KeyedCache<std::pair<FrameSetID, GRegion>, int32_t> distinct_frames_;
  KeyedCache<std::tuple<FrameSetID, FrameSetID, GRegion>, bool> matches_;
};

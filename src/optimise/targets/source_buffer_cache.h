#pragma once

#include <cstdint>
#include <tuple>
#include <utility>

#include "foundation/regions/gregion.h"
#include "imaging/core/image_ids.h"
#include "imaging/core/pixels/image_tile_array.h"
#include "optimise/keyed_cache.h"
#include "platform/color_engine.h"

class CImageDocData;
class LProgressScope;

namespace Tamarind {
class Animation;
}

// The pixels that a document's targets are made from: its frames, flattened, and in sRGB when the user wants that. Also
// knows which frames and frame sets show the same, so that the same picture is optimised once.
class CSrcBufferCache {
 public:
  explicit CSrcBufferCache(CImageDocData& document);

  // Several threads may ask for what was asked for before.
  Tamarind::ImageTileArray GetFrame(FrameSetID frame_set, int32_t frame, LProgressScope* progress = nullptr);

  // All frames of the set, or 1 when none of them differs in the region.
  int32_t CountDistinctFrames(FrameSetID frame_set, const GRegion& region);
  // Whether both show the same in the region, for the same time.
  bool FrameSetsMatch(FrameSetID a, FrameSetID b, const GRegion& region);

  void Clear();  // after any change of the document

 private:
  bool TimingMatches(FrameSetID a, FrameSetID b) const;
  bool FramesMatch(FrameSetID set_a, int32_t a, FrameSetID set_b, int32_t b, const GRegion& region);

  const CImageDocData& document_;
  Tamarind::Animation& animation_;
  platform::SRGBTransform to_srgb_;
  KeyedCache<std::pair<FrameSetID, int32_t>, Tamarind::ImageTileArray> converted_;
  KeyedCache<std::pair<FrameSetID, GRegion>, int32_t> distinct_frames_;
  KeyedCache<std::tuple<FrameSetID, FrameSetID, GRegion>, bool> matches_;
};

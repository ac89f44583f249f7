#pragma once

#include <cstdint>

#include "imaging/core/image_ids.h"
#include "imaging/pixels/tiles/image_tile_array.h"

class LProgressScope;

namespace Tamarind {

// Provides the flattened pixels of frames from outside, for documents whose layers aren't all here.
class FrameRenderer {
 public:
  virtual ~FrameRenderer() = default;

  // The picture of the size of the image; `frame_set` is never kCurrentFrameSet.
  virtual ImageTileArray RenderFrame(int32_t frame, FrameSetID frame_set, LProgressScope* progress) = 0;
};

}  // namespace Tamarind

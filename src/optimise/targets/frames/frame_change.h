#pragma once

#include <cstdint>
#include <map>

#include "foundation/regions/gregion.h"
#include "imaging/core/image_ids.h"
#include "optimise/source_dependence.h"

class CImage;

// Where one change of a document's pixels shows, in each frame and frame set. All caches ask the same object, which
// works out each frame set once.
class FrameChange {
 public:
  FrameChange(const CImage& image, FrameSetID frame_set, const GRect& rect)
      : image_(image), frame_set_(frame_set), rect_(rect) {}

  GRect GetChangedFrameArea(FrameSetID frame_set, int32_t frame) const;
  // The change in any frame of the set; the whole image when there is no such set any more.
  const GRegion& GetChangedFrameSetRegion(FrameSetID frame_set);

  bool Touches(const SourceDependence& source);

 private:
  const CImage& image_;
  FrameSetID frame_set_;
  GRect rect_;
  std::map<FrameSetID, GRegion> regions_;
};

#pragma once

#include <functional>
#include <vector>

#include "foundation/regions/gregion.h"
#include "imaging/core/image_ids.h"

// The pixels of a document that something in a cache was made of.
struct SourceDependence {
  std::vector<FrameSetID> frame_sets;  // any of their frames
  GRegion region;
  bool has_emphasis = false;  // it is steered by texts and vectors, which may reach in from outside of the region
};

// Whether a change of the document concerns them.
using ChangeTest = std::function<bool(const SourceDependence&)>;

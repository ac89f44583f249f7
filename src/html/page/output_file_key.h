#pragma once

#include <compare>
#include <tuple>

#include "imaging/core/image_ids.h"
#include "webdoc/slices/slice.h"

// Names one image file of a save: the piece of the page that it shows, in one of its looks. Keys stand in the reading
// order of the page.
struct OutputFileKey {
  Vireo::Slice slice;  // a cell: a slice that others partly hide has several, with an image each
  FrameSetID frame_set = kDocumentFrameSet;

  friend std::strong_ordering operator<=>(const OutputFileKey& a, const OutputFileKey& b) {
    auto compared = [](const OutputFileKey& key) {
      return std::tuple(key.slice.GetBounds().top, key.slice.GetBounds().left, key.slice.GetSliceID(), key.frame_set);
    };
    return compared(a) <=> compared(b);
  }
  friend bool operator==(const OutputFileKey& a, const OutputFileKey& b) { return a <=> b == 0; }
};

// These two files belong to no slice. They come before all others.
inline OutputFileKey SpacerFileKey() { return {}; }
inline OutputFileKey BackgroundFileKey() { return {.slice = {}, .frame_set = FrameSetID(1)}; }

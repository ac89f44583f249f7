#include "optimise/targets/source_buffer_cache.h"

#include <algorithm>

#include "framework/core/progress_scope.h"
#include "imaging/colour/srgb_converter.h"
#include "imaging/core/animation/animation.h"
#include "optimise/targets/output_profile.h"
#include "webdoc/image_doc_data.h"

using Tamarind::ImageTileArray;

CSrcBufferCache::CSrcBufferCache(CImageDocData& document)
    : document_(document), animation_(document.GetAnimation()), to_srgb_(MakeOutputTransform(document)) {}

ImageTileArray CSrcBufferCache::GetFrame(FrameSetID frame_set, int32_t frame, LProgressScope* progress) {
  if (!to_srgb_.ChangesColors()) return animation_.GetFramePixels(frame, progress, frame_set);
  return converted_.GetOrMake({frame_set, frame}, [&] {
    LProgressScope flattening(progress, 0.5);
    ImageTileArray pixels = animation_.GetFramePixels(frame, &flattening, frame_set);
    LProgressScope converting(progress);
    ConvertToSRGB(pixels, to_srgb_, &converting);
    return pixels;
  });
}

int32_t CSrcBufferCache::CountDistinctFrames(FrameSetID frame_set, const GRegion& region) {
  return distinct_frames_.GetOrMake({frame_set, region}, [&] {
    const int32_t count = animation_.GetFrameCount(frame_set);
    for (int32_t frame = 1; frame < count; ++frame)
      if (!FramesMatch(frame_set, 0, frame_set, frame, region)) return count;
    return 1;
  });
}

bool CSrcBufferCache::FrameSetsMatch(FrameSetID a, FrameSetID b, const GRegion& region) {
  if (a == b) return true;
  return matches_.GetOrMake({a, b, region}, [&] {
    const int32_t count = CountDistinctFrames(a, region);
    if (CountDistinctFrames(b, region) != count || (count > 1 && !TimingMatches(a, b))) return false;
    for (int32_t frame = 0; frame < count; ++frame)
      if (!FramesMatch(a, frame, b, frame, region)) return false;
    return true;
  });
}

bool CSrcBufferCache::TimingMatches(FrameSetID a, FrameSetID b) const {
  if (animation_.GetLoopCount(a) != animation_.GetLoopCount(b)) return false;
  for (int32_t frame = 0; frame < animation_.GetFrameCount(a); ++frame)
    if (animation_.GetFrameDelay(frame, a) != animation_.GetFrameDelay(frame, b) ||
        animation_.GetFrameDisposal(frame, a) != animation_.GetFrameDisposal(frame, b))
      return false;
  return true;
}

bool CSrcBufferCache::FramesMatch(FrameSetID set_a, int32_t a, FrameSetID set_b, int32_t b, const GRegion& region) {
  // The document's own pixels: what they are converted to can't differ more.
  const ImageTileArray pixels_a = animation_.GetFramePixels(a, nullptr, set_a);
  const ImageTileArray pixels_b = animation_.GetFramePixels(b, nullptr, set_b);
  return std::ranges::all_of(region.GetRects(), [&](const GRect& rect) { return pixels_a.Equals(pixels_b, rect); });
}

void CSrcBufferCache::Clear() {
  to_srgb_ = MakeOutputTransform(document_);
  converted_.Clear();
  distinct_frames_.Clear();
  matches_.Clear();
}

/*
 * Supplies flattened frames and remembers which of them look alike. Frames that need no conversion
 * come straight from the animation; the others are converted once and kept in converted_. The
 * comparisons work on unconverted pixels and keep their answers by frame set and region, and the
 * Peek methods read those answers without comparing. A change of pixels drops converted frames but
 * marks answers as stale, so that they can still be found by age.
 */
#include "optimise/targets/sources/source_buffer_cache.h"

#include <algorithm>

#include "framework/core/progress_scope.h"
#include "imaging/colors/srgb_converter.h"
#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"
#include "imaging/pixels/colors/rgb_color_space.h"
#include "optimise/targets/sources/matted_source.h"
#include "optimise/targets/sources/output_profile.h"
#include "target_settings/settings_comparison.h"
#include "webdoc/image_doc_data.h"

using Tamarind::ImageTileArray;

CSrcBufferCache::CSrcBufferCache(CImageDocData& document)
    : document_(document), animation_(document.GetAnimation()), to_srgb_(MakeOutputTransform(document)) {}

ImageTileArray CSrcBufferCache::GetFrame(FrameSetID frame_set, int32_t frame, LProgressScope* progress) {
  const bool is_rgb = document_.GetImage().GetColorSpace() == Tamarind::RGBColorSpace::Instance();
  // Bypasses the cache when neither the colour mode nor the profile calls for work.
  if (is_rgb && !to_srgb_.ChangesColors()) return animation_.GetFramePixels(frame, progress, frame_set);
  return converted_.GetOrMake({frame_set, frame}, [&] {
    LProgressScope flattening(progress, 0.5);
    // RGB has to come first, because the sRGB transform works on red, green and blue.
    ImageTileArray pixels = ConvertToRGB(animation_.GetFramePixels(frame, &flattening, frame_set));
    LProgressScope converting(progress);
    ConvertToSRGB(pixels, to_srgb_, &converting);
    return pixels;
  });
}

ImageTileArray CSrcBufferCache::GetMattedFrame(FrameSetID frame_set, int32_t frame, const GRegion& region,
                                               const TargetSettings& settings, LProgressScope* progress) {
  LProgressScope rendering(progress, 0.5);
  const ImageTileArray source = GetFrame(frame_set, frame, &rendering);
  LProgressScope matting(progress);
  TargetSettings fitted = settings;
  // The matte is a page colour in sRGB. If the file embeds a profile, the colour is first brought
  // into that profile, so that it still looks like the page around the picture.
  if (EmbedsICCProfile(settings)) fitted.matte_color = FitPageColor(settings.matte_color, document_);
  return MakeMattedSource(source, region, fitted, &matting);
}

int32_t CSrcBufferCache::CountDistinctFrames(FrameSetID frame_set, const GRegion& region, LProgressScope* progress) {
  const int32_t count = animation_.GetFrameCount(frame_set);
  // Sets with no frame or a single one count as 1 without a comparison.
  if (count < 2) return 1;
  return distinct_frames_.GetOrMake({frame_set, region}, [&] {
    // Comparing each frame with frame 0 is enough, since equality carries over. The answer is all
    // or one: of 5 frames where just the last differs, the result is 5, not 2.
    for (int32_t frame = 1; frame < count; ++frame)
      if (!FramesMatch({frame_set, 0}, {frame_set, frame}, region, progress)) return count;
    return 1;
  });
}

bool CSrcBufferCache::FrameSetsMatch(FrameSetID a, FrameSetID b, const GRegion& region, LProgressScope* progress) {
  if (a == b) return true;
  // The key keeps the order of the two sets, so (a, b) and (b, a) are separate answers, here and
  // when peeking.
  return matches_.GetOrMake({a, b, region}, [&] {
    const int32_t count = CountDistinctFrames(a, region, progress);
    // Timing matters just for sets that really animate; with a count of 1 a single still picture
    // is left, whatever its delays.
    if (CountDistinctFrames(b, region, progress) != count || (count > 1 && !TimingMatches(a, b))) return false;
    for (int32_t frame = 0; frame < count; ++frame)
      if (!FramesMatch({a, frame}, {b, frame}, region, progress)) return false;
    return true;
  });
}

int32_t CSrcBufferCache::PeekDistinctFrames(FrameSetID frame_set, const GRegion& region, Age age) const {
  const int32_t* known = distinct_frames_.Find({frame_set, region}, age);
  // Without a known 1 it assumes that all frames differ, and an empty set still yields 1.
  return known && *known == 1 ? 1 : std::max(1, animation_.GetFrameCount(frame_set));
}

bool CSrcBufferCache::PeekFrameSetsMatch(FrameSetID a, FrameSetID b, const GRegion& region, Age age) const {
  if (a == b) return true;
  const bool* known = matches_.Find({a, b, region}, age);
  return known && *known;
}

bool CSrcBufferCache::TimingMatches(FrameSetID a, FrameSetID b) const {
  if (animation_.GetLoopCount(a) != animation_.GetLoopCount(b)) return false;
  // Running over the frames of a alone is enough, since FrameSetsMatch has found equal counts
  // above 1, which are the full frame counts of both sets.
  for (int32_t frame = 0; frame < animation_.GetFrameCount(a); ++frame)
    if (animation_.GetFrameDelay(frame, a) != animation_.GetFrameDelay(frame, b) ||
        animation_.GetFrameDisposal(frame, a) != animation_.GetFrameDisposal(frame, b))
      return false;
  return true;
}

// The document's own pixels: what they are converted to can't differ more.
bool CSrcBufferCache::FramesMatch(Frame a, Frame b, const GRegion& region, LProgressScope* progress) {
  const auto get_pixels = [&](Frame frame) {
    // The scope ends where progress already stands, so fetching pixels doesn't move it.
    LProgressScope standing(progress, progress ? progress->GetProgress() : 0);
    return animation_.GetFramePixels(frame.second, &standing, frame.first);
  };
  const ImageTileArray pixels_a = get_pixels(a), pixels_b = get_pixels(b);
  return std::ranges::all_of(region.GetRects(), [&](const GRect& rect) { return pixels_a.Equals(pixels_b, rect); });
}

void CSrcBufferCache::InvalidateFrameArea(FrameChange& change) {
  // A converted frame goes when any part of it changed, because it is stored whole.
  converted_.EraseIf([&](Frame frame) { return !change.GetChangedFrameArea(frame.first, frame.second).IsEmpty(); });
  distinct_frames_.MakeStaleIf([&](const auto& key) { return change.Touches({{key.first}, key.second}); });
  matches_.MakeStaleIf([&](const auto& key) {
    const auto& [a, b, region] = key;
    return change.Touches({{a, b}, region});
  });
}

void CSrcBufferCache::Clear() {
  converted_.Clear();
  distinct_frames_.MakeStale();
  matches_.MakeStale();
  // The transform was built from the profile and the switch as they were, so it has to be rebuilt
  // with the emptied cache.
  to_srgb_ = MakeOutputTransform(document_);
}

void CSrcBufferCache::Trim() {
  constexpr int64_t kConvertedPixels = 1 << 27;
  constexpr size_t kAnswersToKeep = 16384;
  const int64_t frame_pixels = std::max<int64_t>(1, document_.GetImage().GetBounds().Area());
  // The limit is in pixels, so the number of frames depends on the image: at 4000 by 3000,
  // 134217728 / 12000000 leaves 11 frames. At least one stays, however large the image.
  converted_.Trim(size_t(std::max<int64_t>(1, kConvertedPixels / frame_pixels)));
  distinct_frames_.Trim(kAnswersToKeep);
  matches_.Trim(kAnswersToKeep);
}

// Frame sets made from others, for pages where two rollovers show at once.
#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"

namespace Tamarind {

// Takes a layer from `b` unless it looks different in `a` than in the document's first frame.
CFrameInfo Animation::MergeFrames(const CFrameInfo& base, const CFrameInfo& a, const CFrameInfo& b) const {
  CFrameInfo merged = a;
  for (const auto& [id, settings] : b.GetLayers()) {
    const CLayer* layer = image_.FindLayerByID(id);
    if (!layer) continue;
    const auto is_as_in_base = [&, id = id] {
      return base.HasLayer(id) &&
             GetEffectiveLayerSettings(a, id).RenderEquivalent(GetEffectiveLayerSettings(base, id),
                                                               layer->HasLayerMask(), layer->HasVectorMask());
    };
    if (!a.HasLayer(id) || is_as_in_base()) merged.SetLayerSettings(id, settings);
  }
  return merged;
}

FrameSetID Animation::SynthesizeFrameSet(FrameSetID a, FrameSetID b) {
  StoreCurrentFrame();
  if (!HasFrameSet(a)) return AddFrameSet();
  const int32_t a_count = GetFrameCount(a), b_count = GetFrameCount(b);
  // Two animations can only run side by side when they keep the same time; else the second one stands still.
  const bool a_animates = a_count >= 2;
  bool in_step = a_count == b_count;
  for (int32_t frame = 0; in_step && frame < a_count; ++frame)
    in_step = GetFrame(frame, a).HasTimingAndLightOf(GetFrame(frame, b));

  CFrameSet frame_set;
  frame_set.loop_count = GetLoopCount(a_animates ? a : b);
  for (int32_t frame = 0; frame < (a_animates ? a_count : b_count); ++frame) {
    const CFrameInfo& from_a = GetFrame(a_animates ? frame : 0, a);
    const CFrameInfo& from_b = GetFrame(a_animates && !in_step ? 0 : frame, b);
    CFrameInfo merged = MergeFrames(GetFrame(0, kDocumentFrameSet), from_a, from_b);
    merged.TakeTimingAndLight(a_animates ? from_a : from_b);
    merged.SetID(NewFrameID());
    frame_set.frames.push_back(merged.GetID());
    frames_[merged.GetID()] = std::move(merged);
  }
  return AddFrameSet(frame_set);
}

}  // namespace Tamarind

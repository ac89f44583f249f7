// Frames that lead from one frame to another.
#include <algorithm>

#include "imaging/core/animation/animation.h"
#include "imaging/core/image/layer_id_list.h"
#include "imaging/core/styles/tweening/effects_tween.h"
#include "imaging/core/value_lerp.h"

namespace Tamarind {
namespace {

// One of the frames between two others.
struct Step {
  const CFrameInfo& from;
  const CFrameInfo& to;
  int32_t number;  // from 1
  int32_t count;

  // The two ends count as steps too, so the new frames never repeat them: with a count of 3 the
  // fractions are 0.25, 0.5 and 0.75.
  double GetFraction() const { return number / (count + 1.0); }
  // The distance is rounded, so that a way and the way back are alike.
  int32_t Between(int32_t a, int32_t b) const { return a + RoundToLong(GetFraction() * (double(b) - a)); }
  GPoint Between(GPoint a, GPoint b) const { return {Between(a.x, b.x), Between(a.y, b.y)}; }
};

// The settings come in holding the start and leave holding the step. Origins are moved by a
// distance, so the start is taken off again: halfway from 10 to 20 is 15, a move of 5. The mask
// offsets are set outright.
void TweenPosition(CLayerSettings& settings, const CLayerSettings& to, const Step& step) {
  settings.OffsetOrigins(step.Between(settings.Origin(), to.Origin()) - settings.Origin());
  settings.SetLayerMaskOffset(step.Between(settings.LayerMaskOffset(), to.LayerMaskOffset()));
  settings.SetVectorMaskOffset(step.Between(settings.VectorMaskOffset(), to.VectorMaskOffset()));
}

// A hidden end counts as opacity 0, which makes a change of visibility a fade: from 200 to hidden,
// three frames get 150, 100 and 50.
void TweenOpacity(CLayerSettings& settings, const CLayerSettings& to, const Step& step) {
  // Without this, a layer hidden at both ends would have its stored opacity overwritten with 0.
  if (!settings.GetVisible() && !to.GetVisible()) return;
  const auto shown = [](const CLayerSettings& end) { return end.GetVisible() ? end.GetOpacity() : 0; };
  settings.SetOpacity(uint8_t(step.Between(shown(settings), shown(to))));
  // A layer that starts hidden has to be switched on to fade in, but not before its rounded
  // opacity reaches 1. Nothing is switched off here, so one that starts visible stays so.
  if (settings.GetOpacity() > 0) settings.SetVisible(true);
}

void TweenStyle(CLayerSettings& settings, const CLayerSettings& to, const Step& step) {
  const double t = step.GetFraction();
  if (settings.GetEffects().Differs(to.GetEffects())) {
    settings.SetEffects(TweenLayerFX(settings.GetEffects(), to.GetEffects(), t, step.from.GetGlobalAngle(),
                                     step.to.GetGlobalAngle(), step.from.GetGlobalAltitude(),
                                     step.to.GetGlobalAltitude()));
  }
  const LayerSpecificSettings *first = settings.GetLayerSpecificSettings(), *last = to.GetLayerSpecificSettings();
  if (first || last) {
    // Either end may lack content. The clone of the one that has it provides an object of the
    // right kind to interpolate into, and the missing end is passed as null.
    const std::unique_ptr<LayerSpecificSettings> content = (first ? first : last)->Clone();
    // The total includes both ends, so three new frames are numbers 1 to 3 of 5.
    content->Interpolate(first, last, step.number, step.count + 2);
    settings.SetLayerSpecificSettings(*content);
  }
  settings.SetFillOpacity(uint8_t(step.Between(settings.GetFillOpacity(), to.GetFillOpacity())));
  settings.SetBlendRanges(BlendRanges::Interpolate(settings.GetBlendRanges(), to.GetBlendRanges(), t));
}

// A layer that the last frame doesn't know fades out where it is.
CLayerSettings MakeFadedOut(CLayerSettings settings) {
  // Hiding is enough for the fade, as TweenOpacity() reads a hidden end as 0. Offsets and effects
  // stay equal to the start, so the layer neither moves nor changes its effects.
  settings.SetVisible(false);
  settings.ClearLayerSpecificSettings();
  return settings;
}

// Walks the layers of the first frame only; one that just the last frame knows gets no entry here.
// Timing comes from the first frame, while the global light turns along with the step.
void FillFrame(CFrameInfo& frame, const Step& step, const TweenOptions& options, const Animation& animation) {
  frame.TakeTimingAndLight(step.from);
  frame.SetGlobalAngle(int32_t(AngleLerp(step.from.GetGlobalAngle(), step.to.GetGlobalAngle(), step.GetFraction())));
  frame.SetGlobalAltitude(
      int32_t(AngleLerp(step.from.GetGlobalAltitude(), step.to.GetGlobalAltitude(), step.GetFraction())));
  for (const auto& [id, first] : step.from.GetLayers()) {
    if (options.only_layers && !options.only_layers->Contains(id)) continue;
    const CLayerSettings last =
        step.to.HasLayer(id) ? animation.GetEffectiveLayerSettings(step.to, id) : MakeFadedOut(first);
    CLayerSettings settings = first;
    if (options.position) TweenPosition(settings, last, step);
    if (options.opacity) TweenOpacity(settings, last, step);
    if (options.style) TweenStyle(settings, last, step);
    frame.SetLayerSettings(id, settings);
  }
}

}  // namespace

bool Animation::CanTweenFrames(const TweenOptions& options, FrameSetID set) const {
  return options.new_frames >= 0 && (options.position || options.opacity || options.style) && GetFrameCount(set) > 1;
}

void Animation::TweenFrames(int32_t from, int32_t to, const TweenOptions& options, FrameSetID set) {
  set = Resolve(set);
  const int32_t last_frame = GetFrameCount(set) - 1;
  // From the last frame the way leads back to the first one, and `to` is ignored.
  const bool wraps = from == last_frame;
  if (options.new_frames < 0 || from < 0 || from > last_frame || (!wraps && (to < 0 || to > last_frame))) return;
  // Has to come before the ends are read, so that they include what the layers show now.
  StoreCurrentFrame();
  // Copies, because the loop inserts and rewrites frames of this same set.
  const CFrameInfo first = GetFrame(from, set), last = GetFrame(wraps ? 0 : to, set);

  // Neighbors get new frames between them. Otherwise the frames in between are rewritten and
  // `new_frames` doesn't count: from 2 to 6, these are frames 3, 4 and 5.
  const bool inserts = wraps || to == from + 1;
  const int32_t count = inserts ? options.new_frames : std::max(to - from - 1, 0);
  // Keeps the same frame current: with three frames inserted after frame 2, a current 3 becomes 6.
  if (int32_t& current = current_frames_[set]; inserts && current > from) current += count;
  for (int32_t number = 1; number <= count; ++number) {
    if (inserts) InsertEmptyFrame(from + number, set);
    CFrameInfo& frame = FrameForWriting(from + number, set);
    if (!options.only_layers || options.only_layers->IsEmpty()) frame.ClearLayers();
    FillFrame(frame, {first, last, number, count}, options, *this);
  }
  // The layers would else be stored over a frame that they showed before it was made anew.
  if (set == current_set_ && GetCurrentFrame() > from && GetCurrentFrame() <= from + count) ApplyCurrentFrame();
  Broadcast(kFramesTweenedMessage, set);
  Broadcast(kFrameListChangedMessage, set);
}

}  // namespace Tamarind

#include "optimise/targets/frames/frame_trail.h"

#include "formats/gif/gif_animation.h"
#include "formats/gif/gif_format.h"
#include "framework/core/progress_scope.h"
#include "target_settings/color_tables/color_table_search.h"

namespace {

// The picture of one file in a viewer.
class Screen {
 public:
  Screen(const GRect& cell, uint8_t transparent) : transparent_(transparent), shown_(cell, transparent) {}

  const Tamarind::Channel& GetShown() const { return shown_; }

  void Draw(GifFramePlanner::Plan plan) {
    shown_.FillRect(to_clear_, transparent_);
    const GRect rect = plan.frame.rect.MovedBy(shown_.GetOrigin());
    std::vector<uint8_t> below(plan.indexes.size());
    shown_.ReadPixels(rect, below.data(), rect.Width());
    for (size_t i = 0; i < below.size(); ++i)
      if (plan.indexes[i] == transparent_) plan.indexes[i] = below[i];
    shown_.WritePixels(rect, plan.indexes.data(), rect.Width());
    to_clear_ = plan.frame.disposal == GifDisposal::kRestoreBackground ? rect : GRect();
  }

 private:
  const uint8_t transparent_;
  Tamarind::Channel shown_;
  GRect to_clear_;
};

AnimationFrame CutFrame(const TargetRequest& played, size_t cell, const TargetResult& frame, size_t index) {
  const GRect rect = played.GetCells()[cell];
  AnimationFrame cut{.indexes = std::vector<uint8_t>(size_t(rect.Area())), .disposal = played.trail[index]};
  frame.indexes.ReadPixels(rect, cut.indexes.data(), rect.Width());
  if (cell < frame.areas.size()) cut.area = frame.areas[cell].rect.MovedBy(GPoint() - rect.Origin());
  return cut;
}

}  // namespace

std::vector<TargetResult> PlayFrames(const TargetRequest& played, std::span<const TargetResultRef> frames,
                                     LProgressScope& progress) {
  std::vector<TargetResult> shown;
  for (const TargetResultRef& frame : frames) shown.push_back({frame->indexes, frame->colors});
  const int transparent = FindTransparentColorIndex(frames.front()->colors);
  if (transparent == kNoColorIndex) return shown;

  const std::span<const GRect> cells = played.GetCells();
  for (size_t cell = 0; cell < cells.size(); ++cell) {
    const GRect rect = cells[cell];
    GifFramePlanner planner(
        rect.Width(), rect.Height(),
        {.crop_to_changes = CropsFramesToChanges(), .thin_out_repetition = false, .transparent_index = transparent});
    Screen screen(rect, uint8_t(transparent));
    AnimationFrame frame = CutFrame(played, cell, *frames[0], 0);
    for (size_t i = 0; i < frames.size(); ++i) {
      const bool is_last = i + 1 == frames.size();
      AnimationFrame next = is_last ? AnimationFrame() : CutFrame(played, cell, *frames[i + 1], i + 1);
      screen.Draw(planner.AddFrame(frame, is_last ? nullptr : &next));
      shown[i].indexes.CopyFrom(screen.GetShown(), rect, rect.Origin());
      frame = std::move(next);
      progress.SetProgress(double(cell * frames.size() + i + 1) / double(cells.size() * frames.size()));
    }
  }
  return shown;
}

#include "formats/gif/gif_animation.h"

#include <algorithm>

#include "foundation/exceptions.h"
#include "foundation/parallel.h"

GifFramePlanner::GifFramePlanner(int32_t width, int32_t height, const GifAnimationOptions& options)
    : width_(width), height_(height), options_(options), canvas_(size_t(width) * size_t(height), kUnknown) {}

GifFramePlanner::Plan GifFramePlanner::AddFrame(const AnimationFrame& frame, const AnimationFrame* next) {
  if (frame.indexes.size() != canvas_.size() || (next && next->indexes.size() != canvas_.size())) {
    NanoTrellis::ThrowOperationFailedText(
        "$$$/Err/DifferenceMask/DifferentSizedFrames=The frames were of different sizes.");
  }
  const bool transparent = options_.transparent_index.has_value();
  const bool look_ahead = next && transparent && frame.disposal != FrameDisposal::kLeave;
  const Difference difference = Compare(frame, look_ahead ? next : nullptr);

  Plan plan;
  plan.frame.rect = GRect::FromSize(width_, height_);
  if (options_.crop_to_changes && !first_) plan.frame.rect = difference.rect.Union(frame.area);
  if (plan.frame.rect.IsEmpty()) plan.frame.rect = {0, 0, 1, 1};  // the format has no empty frames
  const bool restore = frame.disposal == FrameDisposal::kRestoreBackground ||
                       (frame.disposal == FrameDisposal::kAutomatic && difference.needs_background);
  plan.frame.disposal = restore ? GifDisposal::kRestoreBackground : GifDisposal::kLeave;
  plan.frame.delay = frame.delay;
  plan.frame.transparent_index = options_.transparent_index;
  plan.frame.interlaced = options_.interlaced;
  plan.indexes = Crop(frame.indexes, plan.frame.rect);
  if (options_.thin_out_repetition && transparent && !first_) plan.thinned = ThinOut(frame.indexes, plan.frame.rect);

  Dispose(frame, plan.frame.rect, plan.frame.disposal);
  first_ = false;
  return plan;
}

GifFramePlanner::Difference GifFramePlanner::Compare(const AnimationFrame& frame, const AnimationFrame* next) const {
  Difference difference;
  const uint8_t transparent = options_.transparent_index.value_or(0);
  // Through transparent parts of a frame that stays, one sees the frame before for good.
  const bool shows_through = options_.transparent_index && frame.disposal == FrameDisposal::kLeave;
  for (int32_t y = 0; y < height_; ++y) {
    const size_t start = size_t(y) * size_t(width_);
    const uint8_t* row = frame.indexes.data() + start;
    const uint8_t* next_row = next ? next->indexes.data() + start : nullptr;
    const int16_t* shown = canvas_.data() + start;
    int32_t left = width_, right = 0;
    for (int32_t x = 0; x < width_; ++x) {
      const bool vanishes = next_row && next_row[x] == transparent && row[x] != transparent;
      difference.needs_background |= vanishes;
      const bool stays = row[x] == shown[x] || (shows_through && row[x] == transparent);
      if (stays && !vanishes) continue;
      left = std::min(left, x);
      right = x + 1;
    }
    if (left < right) difference.rect.UnionWith({left, y, right, y + 1});
  }
  return difference;
}

std::vector<uint8_t> GifFramePlanner::Crop(const std::vector<uint8_t>& indexes, const GRect& rect) const {
  std::vector<uint8_t> cropped(size_t(rect.Area()));
  for (int32_t y = 0; y < rect.Height(); ++y)
    std::copy_n(indexes.data() + size_t(rect.top + y) * size_t(width_) + size_t(rect.left), rect.Width(),
                cropped.data() + size_t(y) * size_t(rect.Width()));
  return cropped;
}

std::vector<uint8_t> GifFramePlanner::ThinOut(const std::vector<uint8_t>& indexes, const GRect& rect) const {
  std::vector<uint8_t> thinned = Crop(indexes, rect);
  size_t at = 0;
  for (int32_t y = rect.top; y < rect.bottom; ++y) {
    const int16_t* shown = canvas_.data() + size_t(y) * size_t(width_);
    for (int32_t x = rect.left; x < rect.right; ++x, ++at)
      if (thinned[at] == shown[x]) thinned[at] = *options_.transparent_index;
  }
  return thinned;
}

void GifFramePlanner::Dispose(const AnimationFrame& frame, const GRect& rect, GifDisposal disposal) {
  const bool clears = disposal == GifDisposal::kRestoreBackground;
  const int16_t transparent = options_.transparent_index ? *options_.transparent_index : kUnknown;
  for (int32_t y = rect.top; y < rect.bottom; ++y) {
    const uint8_t* row = frame.indexes.data() + size_t(y) * size_t(width_);
    int16_t* shown = canvas_.data() + size_t(y) * size_t(width_);
    for (int32_t x = rect.left; x < rect.right; ++x) {
      if (clears) {
        shown[x] = transparent;
      } else if (row[x] != transparent || shown[x] == kUnknown) {  // a transparent pixel lets the old one show through
        shown[x] = row[x];
      }
    }
  }
}

namespace {

std::vector<uint8_t> EncodePlan(const GifFramePlanner::Plan& plan, int color_bits) {
  const auto encode = [&](const std::vector<uint8_t>& indexes) {
    return EncodeGifFrame(plan.frame, {indexes.data(), plan.frame.rect.Width()}, color_bits);
  };
  std::vector<uint8_t> whole = encode(plan.indexes);
  if (plan.thinned.empty()) return whole;
  EndPieceIfGivenUp();
  // Holes can also break up runs that the full frame would have.
  std::vector<uint8_t> thinned = encode(plan.thinned);
  if (thinned.size() > whole.size()) return whole;
  return thinned;
}

}  // namespace

void WriteGifFrames(SWriteStream& out, int32_t width, int32_t height, int32_t count, const GifAnimationOptions& options,
                    const std::function<AnimationFrame(int32_t)>& get_frame, LProgressScope& progress) {
  constexpr int32_t kBatch = 16;  // frames that are encoded side by side
  GifFramePlanner planner(width, height, options);
  AnimationFrame frame = get_frame(0);
  for (int32_t first = 0; first < count; first += kBatch) {
    const int32_t end = std::min(first + kBatch, count);
    LProgressScope planning(&progress, (first + end) / 2.0 / count);
    std::vector<GifFramePlanner::Plan> plans;
    int64_t pixels = 0;
    for (int32_t i = first; i < end; ++i) {
      const bool last = i + 1 == count;
      AnimationFrame next = last ? AnimationFrame() : get_frame(i + 1);
      plans.push_back(planner.AddFrame(frame, last ? nullptr : &next));
      pixels += plans.back().frame.rect.Area();
      frame = std::move(next);
      planning.SetProgress(double(i + 1 - first) / (end - first));
    }
    LProgressScope encoding(&progress, double(end) / count);
    std::vector<std::vector<uint8_t>> encoded(plans.size());
    ParallelForWatched(
        int64_t(plans.size()),
        [&](int64_t i) { encoded[size_t(i)] = EncodePlan(plans[size_t(i)], options.color_bits); },
        [&](double done) { encoding.SetProgress(done); }, pixels);
    for (const std::vector<uint8_t>& bytes : encoded) out.WriteBytes(bytes);
    encoding.SetProgress(1);
  }
}

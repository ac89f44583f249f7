#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

#include "formats/gif/gif_writer.h"
#include "imaging/core/animation/frame_info.h"

// What makes the frames of an animation small.
struct GifAnimationOptions {
  bool crop_to_changes = true;      // a frame covers only what differs from the picture before it
  bool thin_out_repetition = true;  // pixels that don't change become transparent
  bool interlaced = false;
  std::optional<uint8_t> transparent_index;
  int color_bits = 8;
};

// A frame of the animation in full: its indexes row by row, and what the document says of it.
struct AnimationFrame {
  std::vector<uint8_t> indexes;
  int32_t delay = 0;
  FrameDisposal disposal = FrameDisposal::kAutomatic;
  GRect area = {};  // to be drawn even where nothing changes: the indexes were chosen for runs within it
};

// Decides for each frame of an animation which part of it has to be drawn and what is left of it for the next one, so
// that a viewer shows exactly the frames. Frames are added in order, each together with the one after it.
class GifFramePlanner {
 public:
  struct Plan {
    GifFrame frame;
    std::vector<uint8_t> indexes;  // of the frame's rectangle
    std::vector<uint8_t> thinned;  // the same with unchanged pixels made transparent; empty when there is no use for it
  };

  GifFramePlanner(int32_t width, int32_t height, const GifAnimationOptions& options);

  Plan AddFrame(const AnimationFrame& frame, const AnimationFrame* next);

 private:
  struct Difference {
    GRect rect;                     // around all pixels that the frame has to draw
    bool needs_background = false;  // the next frame is transparent where this one isn't
  };

  Difference Compare(const AnimationFrame& frame, const AnimationFrame* next) const;
  void Dispose(const AnimationFrame& frame, const GRect& rect, GifDisposal disposal);
  std::vector<uint8_t> Crop(const std::vector<uint8_t>& indexes, const GRect& rect) const;
  std::vector<uint8_t> ThinOut(const std::vector<uint8_t>& indexes, const GRect& rect) const;

  static constexpr int16_t kUnknown = -1;

  const int32_t width_;
  const int32_t height_;
  const GifAnimationOptions options_;
  std::vector<int16_t> canvas_;  // what a viewer shows when the next frame comes: an index, or kUnknown
  bool first_ = true;
};

// Writes the frames `get_frame(0)` to `get_frame(count - 1)`; they are asked for once each, in order.
void WriteGifFrames(SWriteStream& out, int32_t width, int32_t height, int32_t count, const GifAnimationOptions& options,
                    const std::function<AnimationFrame(int32_t)>& get_frame, LProgressScope& progress);

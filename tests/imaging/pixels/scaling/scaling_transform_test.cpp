#include <gtest/gtest.h>

#include <cmath>

#include "foundation/exceptions.h"
#include "framework/core/progress_scope.h"
#include "imaging/pixels/scaling/transform_handles.h"

using Tamarind::Channel;

namespace {

// A smooth picture; tiles of one value would be scaled without looking at them.
Channel MakeWaves(int32_t width, int32_t height) {
  Channel channel(GRect::FromSize(width, height));
  channel.ProcessTiles(channel.GetBounds(), [&](const GRect& piece, uint8_t* pixels, ptrdiff_t row_bytes) {
    for (int32_t y = piece.top; y < piece.bottom; ++y, pixels += row_bytes) {
      for (int32_t x = piece.left; x < piece.right; ++x) {
        pixels[x - piece.left] = uint8_t(128 + 60 * std::sin(x * 0.04) + 60 * std::cos(y * 0.03));
      }
    }
    return true;
  });
  return channel;
}

void Scale(Channel& channel, const GRect& to, int32_t interpolation, LProgressScope* progress = nullptr) {
  Tamarind::ScalingTransform(channel.GetBounds(), to).TransformPixels(channel, interpolation, true, 0, progress);
}

TEST(ScalingTransform, KeepsPlainEdgesAndPlaces) {
  for (const int32_t code : {0, 1, 2, 3, 4, 7}) {
    for (const double scale : {0.1, 0.3, 0.5, 1.7}) {
      const GRect from = GRect::FromSize(300, 200);
      const GRect to = GRect::FromSize(int32_t(300 * scale), int32_t(200 * scale));
      Channel white(from);
      const std::vector<uint8_t> pixels(300 * 200, 255);
      white.WritePixels(from, pixels.data(), 300);
      white.ProcessTiles(from, [](const GRect&, uint8_t*, ptrdiff_t) { return true; });
      Scale(white, to, code);
      EXPECT_TRUE(white == Channel(to, 255)) << code << " " << scale;

      // A new pixel shows the place that it covers. The nearest one may lie half a pixel off.
      Channel waves = MakeWaves(300, 200);
      Scale(waves, to, code);
      double error = 0;
      for (int32_t y = 0; y < to.bottom; ++y) {
        for (int32_t x = 0; x < to.right; ++x) {
          const double source_x = (x + 0.5) * 300 / to.right - 0.5, source_y = (y + 0.5) * 200 / to.bottom - 0.5;
          const double expected = 128 + 60 * std::sin(source_x * 0.04) + 60 * std::cos(source_y * 0.03);
          error += std::abs(waves.GetPixel({x, y}) - expected);
        }
      }
      EXPECT_LT(error / double(to.Area()), code == 0 ? 4 : 2) << code << " " << scale;
    }
  }
}

TEST(ScalingTransform, ScalesEachDirectionByItself) {
  const GRect low = GRect::FromSize(300, 50), both = GRect::FromSize(100, 50);
  Channel at_once = MakeWaves(300, 200), in_steps = at_once;
  Scale(at_once, both, 2);
  Scale(in_steps, low, 2);
  Scale(in_steps, both, 2);
  EXPECT_TRUE(at_once == in_steps);
}

TEST(ScalingTransform, LeavesAChannelAloneWhenCancelled) {
  class Cancel : public SListener {
   public:
    void ListenToMessage(MessageId, void*) override { throw CancelException(); }
  } cancel;
  LProgressScope progress;
  progress.AddListener(&cancel);
  Channel channel = MakeWaves(200, 200);
  const Channel before = channel;
  EXPECT_THROW(Scale(channel, GRect::FromSize(90, 70), 2, &progress), CancelException);
  EXPECT_TRUE(channel == before);
}

}  // namespace

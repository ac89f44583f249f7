#include "imaging/pixels/shapes/shape_channel.h"

#include <gtest/gtest.h>

#include "tests/imaging/geometry/test_paths.h"

using Tamarind::Channel;

namespace {

constexpr VRect kArea{-9, 3, 300, 290};

std::vector<uint8_t> PixelsOf(const Channel& channel) {
  std::vector<uint8_t> pixels(size_t(kArea.Area()));
  channel.ReadPixels(ToGRect(kArea), pixels.data(), kArea.Width());
  return pixels;
}

TEST(ShapeChannel, HoldsWhatABufferGets) {
  const VDPath hole({{{StarOutline({150, 150}, 120)}, false, PathOperation::kSubtract}});
  Channel whole(ToGRect(kArea), 9), banded = whole;
  RenderShapeIntoChannel(hole, whole, true);
  EXPECT_TRUE(PixelsOf(whole) == RenderMask(hole, kArea));

  const uint8_t table[256] = {0, 255};
  RenderPolygonIntoChannelBanded(hole, banded, kArea, {1, 1}, table);
  EXPECT_TRUE(PixelsOf(banded) == RenderMask(hole, kArea, false));

  const VDPath tangle = FilledPath(std::vector(5000, StarOutline({150, 150}, 120)));
  EXPECT_EQ(FailureOf([&] {
              RenderPolygonIntoChannelBanded(tangle, banded, kArea, {1, 1}, table);
            }),
            "The path is too complex.");
}

}  // namespace

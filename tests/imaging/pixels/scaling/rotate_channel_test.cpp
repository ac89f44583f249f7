#include "imaging/pixels/scaling/rotate_channel.h"

#include <gtest/gtest.h>

using Tamarind::Channel;

namespace {

std::vector<uint8_t> Read(const Channel& channel) {
  std::vector<uint8_t> pixels(size_t(channel.GetBounds().Area()));
  channel.ReadPixels(channel.GetBounds(), pixels.data(), channel.GetBounds().Width());
  return pixels;
}

TEST(RotateChannel, TurnsByQuartersExactly) {
  Channel channel({0, 0, 3, 2});
  const uint8_t pixels[] = {1, 2, 3, 4, 5, 6};
  channel.WritePixels(channel.GetBounds(), pixels, 3);
  const struct {
    double angle;
    GRect bounds;
    std::vector<uint8_t> pixels;
  } cases[] = {{90, {-2, 0, 0, 3}, {4, 1, 5, 2, 6, 3}},
               {180, {-3, -2, 0, 0}, {6, 5, 4, 3, 2, 1}},
               {-90, {0, -3, 2, 0}, {3, 6, 2, 5, 1, 4}},
               {720, {0, 0, 3, 2}, {1, 2, 3, 4, 5, 6}}};
  for (const auto& c : cases) {
    const Channel turned = RotateChannel(channel, {0, 0}, c.angle, true, 0);
    EXPECT_EQ(turned.GetBounds(), c.bounds) << c.angle;
    EXPECT_EQ(Read(turned), c.pixels) << c.angle;
  }
}

TEST(RotateChannel, AQuarterTurnGoesRoundItsCentre) {
  const Channel channel({14, 9, 18, 11});  // at the right of the centre
  EXPECT_EQ(RotateChannel(channel, {10, 10}, 90, true, 0).GetBounds(), (GRect{9, 14, 11, 18}));
  EXPECT_EQ(RotateChannel(channel, {10, 10}, 180, true, 0).GetBounds(), (GRect{2, 9, 6, 11}));
}

TEST(RotateChannel, TurnsAboutItsCentre) {
  // A disc about the centre stays in place at every angle, and a spot goes round it.
  Channel channel({0, 0, 200, 200});
  for (int32_t y = 0; y < 200; ++y) {
    for (int32_t x = 0; x < 200; ++x) {
      if (std::hypot(x + 0.5 - 100, y + 0.5 - 100) < 80) channel.SetPixel({x, y}, 100);
    }
  }
  channel.FillRect({155, 95, 165, 105}, 255);  // at the right
  for (const bool interpolate : {true, false}) {
    for (const double angle : {30.0, 45.0, 45.2, 100.0, 300.0}) {
      const Channel turned = RotateChannel(channel, {100, 100}, angle, interpolate, 0);
      const double radians = angle * 3.14159265 / 180;
      const GPoint spot{int32_t(100 + 60 * std::cos(radians)), int32_t(100 + 60 * std::sin(radians))};
      EXPECT_EQ(turned.GetPixel(spot), 255) << angle;
      for (const GRect& edge : {GRect{18, 100, 22, 101}, GRect{100, 18, 101, 22}, GRect{178, 100, 182, 101}}) {
        EXPECT_EQ(turned.GetPixel({edge.left, edge.top}) > 50, edge.left == 178) << angle;
        EXPECT_EQ(turned.GetPixel({edge.right, edge.bottom}) > 50, edge.left != 178) << angle;
      }
    }
  }
}

}  // namespace

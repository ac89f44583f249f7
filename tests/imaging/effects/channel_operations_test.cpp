#include <gtest/gtest.h>

#include "imaging/effects/channel_morphology.h"
#include "imaging/effects/combine_channels.h"

namespace {

using Tamarind::Channel;
using Tamarind::EdgeMode;

TEST(CombineChannels, WorksWhereTheSourceHasPixels) {
  constexpr GRect kBounds{0, 0, 300, 200};
  constexpr GRect kPart{100, 50, 400, 150};
  constexpr GPoint kInside{200, 100};
  constexpr GPoint kOutside{10, 10};
  const struct {
    ChannelCombineMode mode;
    int source, inside, outside;
  } cases[] = {
      {ChannelCombineMode::kReplace, 90, 90, 100},  {ChannelCombineMode::kAdd, 200, 255, 100},
      {ChannelCombineMode::kSubtract, 30, 70, 100}, {ChannelCombineMode::kSubtract, 200, 0, 100},
      {ChannelCombineMode::kIntersect, 90, 90, 0},  {ChannelCombineMode::kIntersect, 200, 100, 0},
      {ChannelCombineMode{9}, 200, 100, 100},
  };
  for (const auto& [mode, value, inside, outside] : cases) {
    for (const bool uniform : {true, false}) {
      Channel destination(kBounds, 100);
      Channel source(kPart, value);
      if (!uniform) source.SetPixel({201, 100}, 1);
      CombineChannels(source, destination, mode);
      EXPECT_EQ(destination.GetBounds(), kBounds);
      EXPECT_EQ(destination.GetPixel(kInside), inside) << static_cast<int>(mode) << " " << value;
      EXPECT_EQ(destination.GetPixel(kOutside), outside) << static_cast<int>(mode) << " " << value;
    }
  }
}

TEST(SpreadChannel, WidensToASquareInsideTheBounds) {
  Channel channel({0, 0, 1000, 1000});
  channel.SetPixel({1, 600}, 200);
  channel.SetPixel({500, 500}, 80);
  SpreadChannel(channel, 5);
  EXPECT_EQ(channel.GetBounds(), (GRect{0, 495, 506, 606}));
  EXPECT_EQ(channel.FindBoundsAbove(channel.GetBounds(), 100), (GRect{0, 595, 7, 606}));
  EXPECT_EQ(channel.FindUniformValue({495, 495, 506, 506}), 80);
  EXPECT_EQ(channel.FindUniformValue({7, 506, 506, 606}), 0);
}

TEST(InvertChannel, TurnsEveryPixelRound) {
  Channel channel({-5, 0, 295, 10}, 40);
  InvertChannel(channel);
  EXPECT_EQ(channel.GetKnownValue(channel.GetBounds()), 215);  // a file may name a huge mask without pixels
  channel.SetPixel({0, 0}, 1);
  InvertChannel(channel);
  EXPECT_EQ(channel.GetPixel({0, 0}), 254);
  EXPECT_EQ(channel.FindUniformValue({1, 0, 295, 10}), 40);
}

}  // namespace

#include "imaging/pixels/scaling/resample_channel.h"

#include <gtest/gtest.h>

#include <cmath>
#include <random>

#include "imaging/pixels/colors/rgb_color_space.h"
#include "imaging/pixels/scaling/color_spread.h"

using Tamarind::Channel;
using Tamarind::ImageTileArray;
using Tamarind::kAlphaChannel;

namespace {

const Tamarind::ColorSpace* const kRGB = Tamarind::RGBColorSpace::Instance();

std::vector<uint8_t> Read(const Channel& channel) {
  std::vector<uint8_t> pixels(size_t(channel.GetBounds().Area()));
  channel.ReadPixels(channel.GetBounds(), pixels.data(), channel.GetBounds().Width());
  return pixels;
}

Channel MakeChannel(const GRect& bounds, const std::vector<uint8_t>& pixels) {
  Channel channel(bounds);
  channel.WritePixels(bounds, pixels.data(), bounds.Width());
  return channel;
}

Channel MakeNoise(const GRect& bounds) {
  std::mt19937 random(1);
  std::vector<uint8_t> pixels(size_t(bounds.Area()));
  for (uint8_t& pixel : pixels) pixel = uint8_t(random());
  return MakeChannel(bounds, pixels);
}

Channel Mirror(const Channel& channel) {
  std::vector<uint8_t> pixels = Read(channel);
  std::reverse(pixels.begin(), pixels.end());  // both directions at once
  return MakeChannel(channel.GetBounds(), pixels);
}

constexpr ResampleMethod kSmoothMethods[] = {ResampleMethod::kBilinear, ResampleMethod::kBicubic};

TEST(ResampleChannel, KeepsAPictureOfTheSameSize) {
  const Channel source = MakeNoise({3, 4, 203, 154});
  for (const ResampleMethod method : {ResampleMethod::kNearest, ResampleMethod::kBilinear, ResampleMethod::kBicubic}) {
    EXPECT_EQ(Read(ResampleChannel(source, source.GetBounds(), GRect::FromSize(200, 150), method)), Read(source));
  }
}

TEST(ResampleChannel, GivesTheMirroredResultForAMirroredPicture) {
  const Channel source = MakeNoise(GRect::FromSize(200, 300));
  for (const ResampleMethod method : kSmoothMethods) {
    for (const int percent : {200, 95, 90, 50, 13}) {
      const GRect size = GRect::FromSize(2 * percent, 3 * percent);
      EXPECT_EQ(Read(ResampleChannel(Mirror(source), source.GetBounds(), size, method)),
                Read(Mirror(ResampleChannel(source, source.GetBounds(), size, method))))
          << percent;
    }
  }
}

TEST(ResampleChannel, NeitherShiftsNorChangesPlainAreas) {
  const Channel ramp = MakeChannel(GRect::FromSize(12, 1), {0, 10, 20, 30, 40, 50, 60, 70, 80, 90, 100, 110});
  for (const ResampleMethod method : kSmoothMethods) {
    const std::vector<uint8_t> half = Read(ResampleChannel(ramp, ramp.GetBounds(), GRect::FromSize(6, 1), method));
    EXPECT_EQ(half[2], 45);
    EXPECT_EQ(half[3], 65);
    // Not known to be plain, so that it is really computed.
    Channel plain(GRect::FromSize(900, 700), 201);
    plain.ProcessTiles(plain.GetBounds(), [](const GRect&, uint8_t*, ptrdiff_t) { return true; });
    for (const GRect size : {GRect::FromSize(9, 7), GRect::FromSize(333, 222), GRect::FromSize(1000, 800)}) {
      EXPECT_TRUE(ResampleChannel(plain, plain.GetBounds(), size, method) == Channel(size, 201));
    }
  }
}

TEST(ResampleChannel, TakesNearestPixels) {
  const Channel source = MakeChannel({5, 5, 8, 7}, {1, 2, 3, 4, 5, 6});
  EXPECT_EQ(Read(ResampleChannel(source, source.GetBounds(), GRect::FromSize(6, 2), ResampleMethod::kNearest)),
            (std::vector<uint8_t>{1, 1, 2, 2, 3, 3, 4, 4, 5, 5, 6, 6}));
  EXPECT_EQ(Read(ResampleChannel(source, source.GetBounds(), GRect::FromSize(2, 1), ResampleMethod::kNearest)),
            (std::vector<uint8_t>{1, 2}));
}

TEST(ResampleImage, KeepsUnseenColoursOutOfTheEdges) {
  // A red disc on transparent black.
  ImageTileArray disc(GRect::FromSize(100, 100), kRGB, 0, 0, true);
  for (int32_t y = 0; y < 100; ++y) {
    for (int32_t x = 0; x < 100; ++x) {
      if (std::hypot(x - 50, y - 50) > 30) continue;
      disc.GetChannel(0).SetPixel({x, y}, 200);
      disc.GetChannel(kAlphaChannel).SetPixel({x, y}, 255);
    }
  }
  const GRect half = GRect::FromSize(50, 50);
  ResampleImage(disc, disc.GetBounds(), half, ResampleMethod::kBicubic);
  EXPECT_EQ(disc.GetChannel(kAlphaChannel).GetPixel({25, 25}), 255);
  EXPECT_EQ(disc.GetChannel(0).FindUniformValue(half), 200);
}

TEST(ResampleImage, MixesColoursByTheirAlpha) {
  // Opaque noise at the top, and a white corner on a faint black shadow at the bottom.
  const GRect bounds = GRect::FromSize(30, 30), scaled = GRect::FromSize(10, 10);
  const Channel noise = MakeNoise(bounds);
  ImageTileArray image(bounds, kRGB, 0, 10, true);
  image.GetChannel(0) = noise;
  image.GetChannel(0).FillRect({0, 16, 30, 30}, 0);
  image.GetChannel(0).FillRect({0, 16, 16, 25}, 255);
  image.GetChannel(kAlphaChannel).FillRect({0, 0, 30, 16}, 255);
  image.GetChannel(kAlphaChannel).FillRect({0, 16, 16, 25}, 255);
  ResampleImage(image, bounds, scaled, ResampleMethod::kBicubic);
  EXPECT_GT(image.GetChannel(0).GetPixel({5, 8}), 150);
  const Channel opaque = ResampleChannel(noise, bounds, scaled, ResampleMethod::kBicubic);
  EXPECT_TRUE(image.GetChannel(0).Equals(opaque, {0, 0, 10, 4}));
}

TEST(SpreadColors, TakesTheNearestColour) {
  const uint8_t red[] = {9, 10, 9, 9, 9, 50, 9}, alpha[] = {0, 255, 0, 0, 0, 255, 0};
  ImageTileArray image(GRect::FromSize(7, 1), kRGB, 0, 0, true);
  image.GetChannel(0).WritePixels(image.GetBounds(), red, 7);
  image.GetChannel(kAlphaChannel).WritePixels(image.GetBounds(), alpha, 7);
  SpreadColors(image);
  uint8_t result[7];
  image.GetChannel(0).ReadPixels(image.GetBounds(), result, 7);
  // In the middle the sweep from the right comes later.
  EXPECT_EQ(std::vector<uint8_t>(result, result + 7), (std::vector<uint8_t>{10, 10, 10, 50, 50, 50, 50}));
}

}  // namespace

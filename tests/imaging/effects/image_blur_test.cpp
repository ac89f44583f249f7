/*
 * Blurs a black picture with one white dot and checks where the colours spread, with alpha
 * expected to stay as it was. A second test blurs a flat picture, where a badly joined piece of
 * the work would show as a changed level. Both compare the returned picture with the one passed
 * in, since a blur of nothing visible, or of sigma 0, must give back an equal picture.
 */
#include "imaging/effects/image_blur.h"

#include <gtest/gtest.h>

#include "imaging/pixels/colors/rgb_color_space.h"

namespace {

using Tamarind::Channel;
using Tamarind::ImageTileArray;
using Tamarind::kAlphaChannel;

constexpr GRect kBounds{0, 0, 300, 200};
constexpr GPoint kDot{150, 100};

ImageTileArray MakePicture() {
  ImageTileArray picture(kBounds, Tamarind::RGBColorSpace::Instance(), 0, 77, true);
  for (const int channel : {0, 1, 2, kAlphaChannel}) picture.GetChannel(channel).SetPixel(kDot, 255);
  return picture;
}

TEST(ImageBlur, BlursTheColorsInsideTheRectangle) {
  const ImageTileArray picture = MakePicture();
  for (const float sigma : {1.0f, 6.0f}) {
    const ImageTileArray blurred = BlurImageTileArray(picture, sigma, kBounds);
    const Channel& red = blurred.GetChannel(0);
    EXPECT_LT(red.GetPixel(kDot), 60);
    EXPECT_GT(red.GetPixel({151, 101}), 0);
    // These two pixels lie opposite each other about the dot, so unequal levels would mean a
    // shifted blur.
    EXPECT_EQ(red.GetPixel({151, 101}), red.GetPixel({149, 99}));
    EXPECT_EQ(blurred.GetChannel(kAlphaChannel), picture.GetChannel(kAlphaChannel));

    // Beside the dot there is nothing to blur, and outside the rectangle nothing changes.
    EXPECT_EQ(BlurImageTileArray(picture, sigma, {0, 0, 100, 200}), picture);
    const auto part = BlurImageTileArray(picture, sigma, {150, 0, 300, 200});
    // The rectangle begins at the dot's own column, 150, so columns up to 149 must stay at 0.
    EXPECT_EQ(part.GetChannel(0).FindUniformValue({0, 0, 150, 200}), 0);
    EXPECT_LT(part.GetChannel(0).GetPixel(kDot), 255);
  }
  EXPECT_EQ(BlurImageTileArray(picture, 0, kBounds), picture);
}

// A narrow blur of large pictures is cut into pieces and strips; they must fit together.
TEST(ImageBlur, KeepsAFlatPicture) {
  const ImageTileArray picture({-3, -3, 1400, 1000}, Tamarind::RGBColorSpace::Instance(), 200, 255, false);
  for (const float sigma : {1.5f, 6.0f}) {
    EXPECT_EQ(BlurImageTileArray(picture, sigma, picture.GetBounds()), picture);
  }
}

}  // namespace
